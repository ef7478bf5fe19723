using Toybox.UiKit.Drawing;

namespace Toybox.Client;

public static class ListRows
{
    /// <summary>The row that shows an entry of the list, while there is one.</summary>
    public static UiObject? RowOrNull(this UiList list, int index) =>
        index >= 0 && list.ChildIndexOfItem(index) is >= 0 and var child && child < list.ChildCount ? list.ChildAt(child) : null;
}

public static class ViewTimers
{
    /// <summary>Repeats an action, a countdown for example, until the owner is closed, opened again or disposed.</summary>
    public static void Every(this UiObject owner, int ms, Handler action)
    {
        TimerManager.instance.doLoop(ms, action);
        owner.Subscriptions.Add(action, () => TimerManager.instance.clearTimer(action));
    }
}

/// <summary>Helpers of the tables that need a screen.</summary>
public static class ScreenHelpers
{
    extension(UsefulStuff)
    {
        /// <summary>
        /// The address of a picture or component of the package "Main"; an empty text, and an error in the log, when there is none.
        /// </summary>
        public static string toKitUrl(string? url) =>
            string.IsNullOrEmpty(url) || url == "?" || !IsKnown("kit://Main/" + url) ? "" : "kit://Main/" + url;

        /// <summary>Whether a feature is open. If not, the player reads why.</summary>
        public static bool tryOpen(int type)
        {
            if (UsefulStuff.checkOpen(type)) return true;
            UIMgr.Ins.RefuseTap(UsefulStuff.toSystemCfg(type).openDesc is { Length: > 0 } reason ? reason : "还没有开放");
            return false;
        }

        public static void scaleGroup(UiGroup group) => group.SetScale(.5f, .5f);
    }

    private static bool IsKnown(string address) => UiFactory.Current.Has(address) || Pictures.Check(address);
}
