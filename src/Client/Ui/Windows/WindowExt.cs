namespace Toybox.Client;

/// <summary>Shows views in the toolkit's windows, outside of <see cref="UIMgr"/>.</summary>
public static class ViewWindowExt
{
    /// <summary>Shows a view in a new window.</summary>
    /// <param name="hideBtn">A button that closes the window.</param>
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
        // Touches between the view's parts count as beside the window.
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

/// <summary>Settings for the toolkit's windows.</summary>
public static class WindowExt
{
    /// <summary>Sets whether the window is disposed when it leaves the stage.</summary>
    public static void DisposeWhenHide(this UiWindow win, bool shouldDispose)
    {
        if (shouldDispose) win.LeftStage.Add(win.Dispose);
        else win.LeftStage.Remove(win.Dispose);
    }

    /// <summary>Makes a button hide the window. The button forgets the window when the window leaves the stage.</summary>
    /// <param name="use">False only undoes an earlier call.</param>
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
