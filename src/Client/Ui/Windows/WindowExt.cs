using System.Runtime.CompilerServices;

namespace Toybox.Client;

/// <summary>Shows views in the toolkit's windows, outside of <see cref="UIMgr"/>.</summary>
public static class ViewWindowExt
{
    public static UiWindow ShowAsWin(this UiComponent view, bool modal = true, bool autoDispose = true, UiObject? hideBtn = null) =>
        view.ShowAsWin<UiWindow>(modal, autoDispose, hideBtn);

    public static T ShowAsWin<T>(this UiComponent view, bool modal = true, bool autoDispose = true,
        UiObject? hideBtn = null) where T : UiWindow, new()
    {
        var window = new T { Content = view, IsModal = modal };
        window.DisposeWhenHide(autoDispose);
        window.SetHideButton(hideBtn);
        window.Show();
        return window;
    }

    /// <summary>The same, but the first touch beside the window closes it.</summary>
    public static UiWindow PopupAsWin(this UiComponent obj, bool modal = true, bool autoDispose = true)
    {
        obj.opaque = false;
        var window = new UiWindow { Content = obj, IsModal = modal };
        window.DisposeWhenHide(autoDispose);
        UiRoot.Ins.ShowPopup(window);
        return window;
    }

    public static void HideWindows()
    {
        foreach (var window in UiRoot.Ins._children.OfType<UiWindow>().ToArray()) window.Hide();
    }

    public static void HideParentWin(this UiComponent view) => (view.Parent as UiWindow)?.Hide();
}

public static class WindowExt
{
    private static readonly ConditionalWeakTable<UiWindow, Action> Disposers = [];

    /// <summary>Sets whether the window is disposed when it leaves the stage.</summary>
    public static void DisposeWhenHide(this UiWindow win, bool shouldDispose)
    {
        var dispose = Disposers.GetValue(win, static window => window.Dispose);
        win.LeftStage.Remove(dispose);
        if (shouldDispose) win.LeftStage.Add(dispose);
    }

    public static void SetHideButton(this UiWindow win, UiObject? btn, bool use = true)
    {
        if (btn == null) return;
        btn.onClick.Remove(win.Hide);
        if (!use) return;
        btn.onClick.Add(win.Hide);
        win.LeftStage.Add(() =>
        {
            if (!btn.IsDisposed) btn.onClick.Remove(win.Hide);
        });
    }
}
