using Toybox.Client;

namespace Main;

/// <summary>A cost line: how much of an item is held, and how much is needed.</summary>
public partial class resNeed
{
    public void Show(int item, long needed)
    {
        long held = NetworkMgr.inst.getItemCount(item);
        m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        m_title.text = $"[color={(held < needed ? "#FF0000" : "#00FF00")}]{UsefulStuff.ToUnit(held)}[/color]/{UsefulStuff.ToUnit(needed)}";
    }
}
