namespace Toybox.Client;

/// <summary>The frames around the content of views: Dialog has a title sign, Dialog2 has none, and View belongs to full screens.</summary>
public enum ViewFrameKind { Dialog, Dialog2, View }

/// <summary>A frame inside a view, with its close button.</summary>
public interface IViewFrame
{
    ViewFrameKind FrameKind { get; }
    Action? onClose { get; set; }
    /// <summary>Connects the close button. Calling it again has no effect.</summary>
    void Init();
    /// <summary>Hides the frame's own dark background, because the dialog already has a backdrop.</summary>
    void HideDarkBackground() { }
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
        /// <summary>
        /// Plays the opening animation of a dialog, which calls this in its onOpened: it grows from its centre. From then on, its frame's close
        /// button calls onClose.
        /// </summary>
        public static void openDialog(UiComponent? dialog, Action? onFinish = null, Action? onClose = null)
        {
            if (dialog == null) return;
            // Dialogs are disposed after closing, not kept.
            dialog.needCache = false;
            dialog.CoverCanvas();
            if (Frame(dialog, "dialog") is { FrameKind: not ViewFrameKind.View } frame)
            {
                frame.Init();
                frame.onClose += onClose;
            }
            // A tap on the frame's own dark background also closes the dialog.
            var background = (dialog.FindChild("dialog") as UiComponent)?.FindChild("black");
            if (background is UiGraph && onClose != null) background.onClick.Set(onClose);
            dialog.pivot = new(.5f, .5f);
            BlockTouches(dialog);
            // Invisible until the animation's first frame.
            SetSize(dialog, 0);
            double seconds = UiStage.Current.IsTappedQuickly ? 0 : DialogSeconds;
            Tween.Run(.5f, 1, seconds, scale => SetSize(dialog, scale)).With(Ease.BackOut, overshoot: 1).Unscaled()
                .Done(() => dialog.touchable = true).Done(onFinish);
        }

        /// <summary>Plays the closing animation. The caller closes the dialog in onFinish.</summary>
        /// <param name="onClose">The action that was given to openDialog. It isn't called, but removed from the close button.</param>
        public static void closeDialog(UiComponent? dialog, Action? onFinish = null, Action? onClose = null)
        {
            if (dialog == null) return;
            if (Frame(dialog, "dialog") is { FrameKind: not ViewFrameKind.View } frame) frame.onClose -= onClose;
            // Stays blocked, because dialogs are disposed after closing.
            BlockTouches(dialog);
            dialog.alpha = 1;
            Tween.Run(1, .5f, DialogSeconds, scale => SetSize(dialog, scale)).With(Ease.QuadIn).Unscaled().Done(onFinish);
        }

        /// <summary>Fades in a full screen.</summary>
        public static void OpenMaxDialog(UiComponent dialog, Action? onFinish = null, Action? onClose = null)
        {
            dialog.alpha = 0;
            foreach (var frame in ScreenFrames(dialog))
            {
                frame.Init();
                frame.onClose += onClose;
            }
            Tween.Run(0, 1, ScreenSeconds, value => dialog.alpha = value).Unscaled().Done(onFinish);
        }

        /// <summary>Fades out a full screen. The caller closes it in onFinish.</summary>
        public static void CloseMaxDialog(UiComponent dialog, Action? onFinish = null, Action? onClose = null)
        {
            dialog.alpha = 1;
            // A second tap while it fades would close the view twice. Unblocked at the end, because the view may be kept for its next opening.
            BlockTouches(dialog);
            foreach (var frame in ScreenFrames(dialog)) frame.onClose -= onClose;
            Tween.Run(1, 0, ScreenSeconds, value => dialog.alpha = value).Unscaled().Done(() => dialog.touchable = true).Done(onFinish);
        }
    }

    /// <summary>Plays an opening animation for a dialog that has none of its own.</summary>
    public static void Enter(UiComponent dialog)
    {
        // A dialog that openDialog animates is already scaled. Longer transitions are decoration, not an opening.
        bool isScaled = dialog.ScaleX != 1;
        bool playsOpening = dialog.Transitions.Any(static transition => transition is { IsPlaying: true, Duration: < 1 });
        if (isScaled || playsOpening || dialog.HidesViewsBelow) return;
        foreach (var part in Parts(dialog)) part.Play(UiAnimation.Dialog);
    }

    /// <summary>Fades in a full screen that has no animation of its own, and raises its bottom sheet.</summary>
    public static void EnterScreen(UiComponent view)
    {
        // Views with a drawing order, like the loading screen, must cover the others at once, so they don't fade in.
        bool canFade = view is { alpha: 1, DrawOrder: 0 };
        bool isFullScreen = Parts(view).Any(static part => part is IViewFrame { FrameKind: ViewFrameKind.View } or UiFrame { IsBackdrop: true });
        if (canFade && isFullScreen) view.Play(UiAnimation.Fade);
        RaiseSheet(view);
    }

    /// <summary>Raises the bottom sheet of a screen (a frame in the style "tray"), with everything on it.</summary>
    public static void RaiseSheet(UiComponent view)
    {
        var trayAndLater = Parts(view).SkipWhile(static part => part is not UiFrame { Style: "tray" }).ToList();
        if (trayAndLater.Count == 0) return;
        var tray = trayAndLater[0];
        foreach (var part in trayAndLater)
        {
            float middle = part.y + part.height / 2;
            if (middle > tray.y && middle < tray.y + tray.height) part.Play(UiAnimation.Sheet);
        }
    }

    /// <summary>The direct children; those in groups move with their group.</summary>
    internal static IEnumerable<UiObject> Parts(UiComponent view) =>
        Enumerable.Range(0, view.ChildCount).Select(view.ChildAt).Where(static part => part.Group == null);

    /// <summary>Blocks touches for the view and for the screen below it, until the view is touchable again.</summary>
    private static void BlockTouches(UiComponent view) => (view.touchable, view.BlocksTouchesBelow) = (false, true);

    /// <summary>The frame of a full screen. The layouts use both names for it.</summary>
    private static IEnumerable<IViewFrame> ScreenFrames(UiComponent screen) =>
        new[] { Frame(screen, "view"), Frame(screen, "dialog") }.OfType<IViewFrame>().Where(static frame => frame.FrameKind == ViewFrameKind.View);

    private static IViewFrame? Frame(UiComponent dialog, string name) => dialog.FindChild(name) as IViewFrame;

    /// <summary>Scales a dialog. It is transparent at half its size, and opaque at full size.</summary>
    private static void SetSize(UiComponent dialog, float scale)
    {
        dialog.SetScale(scale, scale);
        dialog.alpha = Math.Clamp((scale - .5f) * 2, 0, 1);
        if (scale <= 0 || !UIMgr.Ins.dialogBgs.TryGetValue(dialog, out var backdrop)) return;
        // The backdrop is a child of the dialog, but must keep covering the whole screen.
        backdrop.pivot = dialog.Size / 2 / backdrop.Size;
        backdrop.SetScale(1 / scale, 1 / scale);
    }
}
