using Main;

namespace Toybox.Client;

// Toasts: short lines in the middle of the screen. A new one pushes the others up.
public sealed partial class UIMgr
{
    // Drawn above the loading screen, the story's speakers and the connection error window.
    private const int ToastOrder = 130_000;

    /// <summary>The unused lines, and the visible ones, oldest first.</summary>
    public readonly List<NoticeLine> noticePool = [], noticeShow = [];

    public NoticeLine showToast(string msg)
    {
        var line = getNotice();
        line.m_noticeState.SelectedPage = "text";
        line.m_msg.text = msg;
        line.Fit();
        return line;
    }

    /// <summary>Shows why something is locked. The tapped button shakes.</summary>
    public void RefuseTap(string reason)
    {
        UiStage.Current.ShakeRefused();
        showToast(reason);
    }

    /// <summary>Shows an increased stat.</summary>
    public NoticeLine showToast(E_PropID pt, int value)
    {
        var stat = UsefulStuff.toPropCfg((int)pt);
        var line = getNotice();
        line.m_noticeState.SelectedPage = "stat";
        line.m_proName.text = stat.name;
        line.m_proIcon.Url = UsefulStuff.toKitUrl(stat.icon);
        line.m_proValue.text = $"+{value}{UsefulStuff.isPerProp((int)pt)}";
        line.Fit();
        Log.Info($"{pt}:+{value}");
        return line;
    }

    public void showToast(E_PropID[] pts, int[] values)
    {
        for (int i = 0; i < pts.Length; i++) showToast(pts[i], values[i]);
    }

    /// <summary>Shows a won item.</summary>
    public NoticeLine showToast(int itemID, long count)
    {
        var item = UsefulStuff.toItemCfg(itemID);
        var line = getNotice();
        line.m_noticeState.SelectedPage = "item";
        line.m_itemCount.text = item.name + UsefulStuff.ToUnit(count);
        ItemLook.Of(itemID, count).ShowIcon(line.m_itemIcon);
        line.Fit();
        return line;
    }

    /// <summary>Shows a won item (道具). Rewards of other kinds get no toast.</summary>
    public void showToast(HttpResultItem reward)
    {
        if (reward.itemType == (int)rewardItem.RewardType.道具1) showToast(reward.itemTypeId, reward.count);
    }

    public void showToast(List<HttpResultItem> rewards)
    {
        foreach (var reward in rewards.Where(static reward => reward.count > 0)) showToast(reward);
    }

    /// <summary>A new line on the screen; the caller fills it.</summary>
    public NoticeLine getNotice()
    {
        var line = noticePool.Count > 0 ? noticePool[0] : NoticeLine.CreateInstance();
        noticePool.Remove(line);
        line.DrawOrder = ToastOrder;
        UiRoot.Ins.AddChild(line);
        line.Center();
        foreach (var olderLine in noticeShow) olderLine.upLine();
        noticeShow.Add(line);
        line.playHide();
        return line;
    }

    public void HideToast(NoticeLine line)
    {
        if (!noticeShow.Remove(line)) return;
        noticePool.Add(line);
        line.RemoveFromParent();
    }
}
