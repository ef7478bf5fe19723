using Main;

namespace Toybox.Client;

// Dialogs: full-screen views above a dark backdrop. A tap on the backdrop closes the dialog. Only the topmost backdrop is visible.
public sealed partial class UIMgr
{
    private const float BackdropAlpha = .9f;
    private const string BackdropPicture = "blackbg";

    /// <summary>The backdrop of each dialog's latest opening.</summary>
    public readonly Dictionary<UiComponent, UiLoader> dialogBgs = [];

    /// <summary>Opens a dialog above a backdrop.</summary>
    /// <param name="open">Passes the data to the dialog.</param>
    /// <param name="alpha">How opaque the backdrop is.</param>
    /// <param name="url">The backdrop's picture.</param>
    /// <param name="zOrder">How many views stay above the dialog, counting those that are always on top.</param>
    /// <param name="closeEvent">Called after the dialog has closed, with the message that it leaves in <c>deadMsg</c>.</param>
    public T openDialog<T>(Action<T>? open = null, float alpha = BackdropAlpha, string url = BackdropPicture, int zOrder = 0,
        Action<object?>? closeEvent = null)
        where T : UiComponent => openDialog<T, T>(open, alpha, url, zOrder, closeEvent);

    /// <summary>Opens a dialog of the class T2 with the layout of its base class T.</summary>
    public T2 openDialog<T, T2>(Action<T2>? open = null, float alpha = BackdropAlpha, string url = BackdropPicture, int zOrder = 0,
        Action<object?>? closeEvent = null)
        where T : UiComponent where T2 : UiComponent
    {
        var dialog = OpenView<T, T2>(open, zOrder, message =>
        {
            showMaxDialogBg();
            closeEvent?.Invoke(message);
        });
        // The dialog may have closed itself while opening.
        if (dialog.IsDisposed) return dialog;
        bool isDarkAlready = dialogBgs.Any(static entry => entry.Key.IsOnStage && entry.Value.visible);
        foreach (var (otherDialog, otherBackdrop) in dialogBgs)
            if (!otherDialog.IsDisposed) otherBackdrop.visible = false;
        var backdrop = dialogBgs[dialog] = NewBackdrop(url, alpha);
        // The opening animation moves the dialog's elements. It starts before the backdrop is added, so that the backdrop stays in place.
        DialogMotions.Enter(dialog);
        dialog.InsertChild(backdrop, 0);
        if (!isDarkAlready) backdrop.Play(UiAnimation.Fade);
        // The dialog's own frame also has a dark background, which would darken the world twice.
        if (dialog.FindElement("dialog") is IViewFrame frame) frame.HideDarkBackground();
        backdrop.onClick.Set(dialog.close);
        return dialog;
    }

    /// <summary>Shows the backdrop of the topmost dialog that is still open.</summary>
    public void showMaxDialogBg()
    {
        int highestPlace = -1;
        UiLoader? topBackdrop = null;
        // A copy, because disposed dialogs are removed during the loop.
        foreach (var (dialog, backdrop) in dialogBgs.ToArray())
        {
            if (dialog.IsDisposed)
            {
                dialogBgs.Remove(dialog);
                continue;
            }
            int place = UiRoot.Ins.IndexOfChild(dialog);
            if (place > highestPlace) (highestPlace, topBackdrop) = (place, backdrop);
        }
        topBackdrop?.visible = true;
    }

    /// <summary>Asks a question about a price. If the player can't pay, the right button shows where to get the item.</summary>
    public void openBBWindow(string msg, int id, long count, string leftBtn = "取消", string rightBtn = "确定",
        Action? leftCb = null, Action? rightCb = null) =>
        openDialog<bbWindow>().init(msg, id, count, leftBtn, rightBtn, leftCb, rightCb);

    /// <summary>Asks a question with two custom buttons.</summary>
    public void openTTWindow(string msg, string leftBtn = "取消", string rightBtn = "确定", Action? leftCb = null, Action? rightCb = null) =>
        openDialog<ttWindow>().init(msg, leftBtn, rightBtn, leftCb, rightCb);

    /// <summary>Asks a question with the buttons "cancel" and "confirm".</summary>
    public void openCCWindow(string msg, Action? cancelCb = null, Action? confirmCb = null) => openDialog<ccWindow>().init(msg, cancelCb, confirmCb);

    /// <summary>Shows where an item can be won. For an item without a known source, only a message says that there isn't enough.</summary>
    public void openFromWindow(int itemId)
    {
        var item = UsefulStuff.toItemCfg(itemId);
        if (item.source.Length == 0) showToast(item.name + "不足");
        else openDialog<itemFromWindow>(window => window.onOpened(itemId));
    }

    private static UiLoader NewBackdrop(string image, float alpha)
    {
        var backdrop = new UiLoader { Url = UsefulStuff.toKitUrl(image), Fill = PictureFill.Stretch, alpha = alpha };
        backdrop.SetSize(Canvas.Width, Canvas.HighestHeight);
        return backdrop;
    }
}
