using Toybox.UiKit.Drawing;

namespace Toybox.Client;

public static class ListRows
{
    /// <summary>The row that shows an entry of the list; null when it isn't displayed.</summary>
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

/// <summary>Helpers for tables that need the UI.</summary>
public static class ScreenHelpers
{
    extension(UsefulStuff)
    {
        /// <summary>The URL of a picture or component in the package "Main". Logs an error and returns an empty string when there is none.</summary>
        public static string toKitUrl(string? url) =>
            string.IsNullOrEmpty(url) || url == "?" || !IsKnown("kit://Main/" + url) ? "" : "kit://Main/" + url;

        /// <summary>Whether a feature is unlocked. If not, the player is told why.</summary>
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
