using Toybox.Client;

namespace Main;

/// <summary>A cost line: the owned and the required count of an item.</summary>
public partial class resNeed
{
    public void Show(int item, long needed)
    {
        long held = NetworkMgr.inst.getItemCount(item);
        m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        m_title.text = $"[color={(held < needed ? "#FF0000" : "#00FF00")}]{UsefulStuff.ToUnit(held)}[/color]/{UsefulStuff.ToUnit(needed)}";
    }
}
