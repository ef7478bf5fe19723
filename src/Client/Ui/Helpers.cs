using Toybox.UiKit.Drawing;

namespace Toybox.Client;

/// <summary>Finds the rows of lists.</summary>
public static class ListRows
{
    /// <summary>The row that shows an entry of the list; null when it isn't displayed.</summary>
    public static UiObject? RowOrNull(this UiList list, int index)
    {
        if (index < 0) return null;
        int child = list.ChildIndexOfItem(index);
        return child >= 0 && child < list.ChildCount ? list.ChildAt(child) : null;
    }
}

/// <summary>Repeated actions of screens and widgets.</summary>
public static class ViewTimers
{
    /// <summary>Repeats an action, a countdown for example, until the owner is closed, opened again or disposed.</summary>
    public static void Every(this UiObject owner, int ms, Handler action)
    {
        TimerManager.instance.doLoop(ms, action);
        owner.Subscriptions.Add(action, () => TimerManager.instance.clearTimer(action));
    }
}

/// <summary>The members of <see cref="UsefulStuff"/> that need the UI.</summary>
public static class ScreenHelpers
{
    private const string MainPackage = "kit://Main/";

    extension(UsefulStuff)
    {
        /// <summary>
        /// The URL of a picture or component in the package "Main". Empty without a name, or if there is no such picture; the latter also
        /// logs an error. In tables, "?" stands for a missing picture.
        /// </summary>
        public static string toKitUrl(string? name) =>
            string.IsNullOrEmpty(name) || name == "?" || !IsKnown(MainPackage + name) ? "" : MainPackage + name;

        /// <summary>Whether a feature is unlocked. If not, the player is told why.</summary>
        public static bool tryOpen(int type)
        {
            if (UsefulStuff.checkOpen(type)) return true;
            UIMgr.Ins.RefuseTap(UsefulStuff.toSystemCfg(type).openDesc is { Length: > 0 } reason ? reason : "还没有开放");
            return false;
        }

        /// <summary>Nothing calls it. Shows a group of elements at half its size.</summary>
        public static void scaleGroup(UiGroup group) => group.SetScale(.5f, .5f);
    }

    private static bool IsKnown(string address) => UiFactory.Current.Has(address) || Pictures.Check(address);
}
