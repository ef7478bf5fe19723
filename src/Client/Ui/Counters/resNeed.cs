using Toybox.Client;

namespace Main;

/// <summary>A cost line: the owned and the required count of an item.</summary>
public partial class resNeed
{
    public void Show(int item, long needed)
    {
        long owned = NetworkMgr.inst.getItemCount(item);
        m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        string color = owned < needed ? "#FF0000" : "#00FF00";
        m_title.text = $"[color={color}]{UsefulStuff.ToUnit(owned)}[/color]/{UsefulStuff.ToUnit(needed)}";
    }
}
