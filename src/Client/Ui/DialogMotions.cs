namespace Toybox.Client;

/// <summary>The kinds of frames that stand around the content of views.</summary>
public enum ViewFrameKind { Dialog, Dialog2, View }

/// <summary>A frame inside a view, with its close button.</summary>
public interface IViewFrame
{
    ViewFrameKind FrameKind { get; }
    Action? onClose { get; set; }
    void Init();
    /// <summary>Called when the frame is on a backdrop and needs no dark background of its own.</summary>
    void HideShade() { }
}

/// <summary>
/// The opening and closing animations of dialogs and full screens. They don't
/// depend on the battle speed, and also run while game time is stopped.
/// </summary>
public static class DialogMotions
{
    private const double DialogSeconds = .2, ScreenSeconds = .15;

    extension(PubUtils)
    {
        /// <summary>Opens a dialog, growing from its centre. Its frame's close button calls onClose.</summary>
        public static void openDialog(UiComponent? dialog, Action? onFinish = null, Action? onClose = null)
        {
            if (dialog == null) return;
            dialog.needCache = false;
            dialog.CoverCanvas();
            if (Frame(dialog, "dialog") is { FrameKind: not ViewFrameKind.View } frame)
            {
                frame.Init();
                frame.onClose += onClose;
            }
            if (dialog.FindChild("dialog") is UiComponent inner && inner.FindChild("black") is UiGraph black && onClose != null)
                black.onClick.Set(onClose);
            dialog.pivot = new(.5f, .5f);
            SwallowTouches(dialog);
            Swell(dialog, 0);
            Tween.Run(.5f, 1, DialogSeconds, x => Swell(dialog, x)).With(Ease.BackOut, 1).Unscaled()
                .Done(() => dialog.touchable = true).Done(onFinish);
        }

        public static void closeDialog(UiComponent? dialog, Action? onFinish = null, Action? onClose = null)
        {
            if (dialog == null) return;
            if (Frame(dialog, "dialog") is { FrameKind: ViewFrameKind.Dialog } frame) frame.onClose -= onClose;
            SwallowTouches(dialog);
            dialog.alpha = 1;
            Tween.Run(1, .5f, DialogSeconds, x => Swell(dialog, x)).With(Ease.QuadIn).Unscaled().Done(onFinish);
        }

        /// <summary>Fades in a full screen.</summary>
        public static void OpenMaxDialog(UiComponent dialog, Action? onFinish = null, Action? onClose = null)
        {
            dialog.alpha = 0;
            foreach (string name in new[] { "view", "dialog" })
                if (Frame(dialog, name) is { FrameKind: ViewFrameKind.View } frame)
                {
                    frame.Init();
                    frame.onClose += onClose;
                }
            Tween.Run(0, 1, ScreenSeconds, value => dialog.alpha = value).Unscaled().Done(onFinish);
        }

        public static void CloseMaxDialog(UiComponent dialog, Action? onFinish = null, Action? onClose = null)
        {
            dialog.alpha = 1;
            // A second tap while it fades would close the view twice.
            SwallowTouches(dialog);
            if (Frame(dialog, "view") is { FrameKind: ViewFrameKind.View } view) view.onClose -= onClose;
            if (Frame(dialog, "dialog") is { FrameKind: ViewFrameKind.Dialog } frame) frame.onClose -= onClose;
            Tween.Run(1, 0, ScreenSeconds, value => dialog.alpha = value).Unscaled().Done(() => dialog.touchable = true).Done(onFinish);
        }
    }

    /// <summary>Plays an opening animation for a dialog that has none of its own.</summary>
    public static void Enter(UiComponent dialog)
    {
        if (dialog.ScaleX != 1 || dialog.HidesViewsBelow
            || dialog.Transitions.Any(static transition => transition is { IsPlaying: true, Duration: < 1 }))
            return;
        foreach (var part in Parts(dialog)) part.Play(UiAnimation.Dialog);
    }

    /// <summary>Fades in a full screen that has no animation of its own, and raises its bottom sheet.</summary>
    public static void EnterScreen(UiComponent view)
    {
        // Views with a drawing order, like the loading screen, must cover the others at once, so they don't fade in.
        bool isPlain = view is { alpha: 1, DrawOrder: 0 };
        if (isPlain && Parts(view).Any(static part => part is IViewFrame { FrameKind: ViewFrameKind.View } or UiFrame { IsBackdrop: true }))
            view.Play(UiAnimation.Fade);
        RaiseSheet(view);
    }

    /// <summary>Raises the tray of a screen, with everything on it.</summary>
    public static void RaiseSheet(UiComponent view)
    {
        var onTray = Parts(view).SkipWhile(static part => part is not UiFrame { Style: "tray" }).ToList();
        if (onTray is not [var tray, ..]) return;
        foreach (var part in onTray)
            if (part.y + part.height / 2 is var middle && middle > tray.y && middle < tray.y + tray.height) part.Play(UiAnimation.Sheet);
    }

    /// <summary>The direct children; those in groups move with their group.</summary>
    internal static IEnumerable<UiObject> Parts(UiComponent view) =>
        Enumerable.Range(0, view.ChildCount).Select(view.ChildAt).Where(static part => part.Group == null);

    /// <summary>Blocks touches during an animation, both for the view and for the screen below it.</summary>
    private static void SwallowTouches(UiComponent view) => (view.touchable, view.BlocksTouchesBelow) = (false, true);

    private static IViewFrame? Frame(UiComponent dialog, string name) => dialog.FindChild(name) as IViewFrame;

    private static void Swell(UiComponent dialog, float x)
    {
        dialog.SetScale(x, x);
        dialog.alpha = Math.Clamp((x - .5f) * 2, 0, 1);
        // The dark background is inside the dialog, but must keep covering the whole screen.
        if (x <= 0 || !UIMgr.Ins.dialogBgs.TryGetValue(dialog, out var shade)) return;
        shade.pivot = dialog.Size / 2 / shade.Size;
        shade.SetScale(1 / x, 1 / x);
    }
}
