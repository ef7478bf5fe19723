using Main;

namespace Toybox.Client;

// Dialogs: full-screen views above a dark backdrop. A tap on the backdrop closes the dialog. Only the topmost backdrop is visible.
public sealed partial class UIMgr
{
    private const float ShadeAlpha = .9f;
    private const string Shade = "blackbg";

    /// <summary>The backdrop of each dialog's latest opening.</summary>
    public readonly Dictionary<UiComponent, UiLoader> dialogBgs = [];

    public T openDialog<T>(Action<T>? open = null, float alpha = ShadeAlpha, string url = Shade, int zOrder = 0, Action<object?>? closeEvent = null)
        where T : UiComponent => openDialog<T, T>(open, alpha, url, zOrder, closeEvent);

    public T2 openDialog<T, T2>(Action<T2>? open = null, float alpha = ShadeAlpha, string url = Shade, int zOrder = 0,
        Action<object?>? closeEvent = null)
        where T : UiComponent where T2 : UiComponent => Shaded(onClose => OpenView<T, T2>(open, zOrder, onClose), alpha, url, closeEvent);

    private T Shaded<T>(Func<Action<object?>, T> open, float alpha, string url, Action<object?>? closeEvent) where T : UiComponent
    {
        var dialog = open(message =>
        {
            showMaxDialogBg();
            closeEvent?.Invoke(message);
        });
        // The dialog may have closed itself while opening.
        if (dialog.IsDisposed) return dialog;
        bool isDimAlready = dialogBgs.Any(static entry => entry.Key.IsOnStage && entry.Value.visible);
        foreach (var (owner, shade) in dialogBgs)
            if (!owner.IsDisposed) shade.visible = false;
        var own = dialogBgs[dialog] = NewShade(url, alpha);
        DialogMotions.Enter(dialog);
        dialog.InsertChild(own, 0);
        if (!isDimAlready) own.Play(UiAnimation.Fade);
        // The dialog's own frame also has a dark background, which would darken the world twice.
        if (dialog.FindElement("dialog") is IViewFrame frame) frame.HideShade();
        own.onClick.Set(dialog.close);
        return dialog;
    }

    /// <summary>Shows the backdrop of the topmost dialog that is still open.</summary>
    public void showMaxDialogBg()
    {
        int highest = -1;
        UiLoader? top = null;
        foreach (var (dialog, shade) in dialogBgs.Reverse().ToArray())
        {
            if (dialog.IsDisposed)
            {
                dialogBgs.Remove(dialog);
                continue;
            }
            int place = UiRoot.Ins.IndexOfChild(dialog);
            if (place > highest) (highest, top) = (place, shade);
        }
        if (top != null) top.visible = true;
    }

    /// <summary>Asks a question about a price. If the player can't pay, the right button shows where to get the item.</summary>
    public void openBBWindow(string msg, int id, long count, string leftBtn = "取消", string rightBtn = "确定",
        Action? leftCb = null, Action? rightCb = null) =>
        openDialog<bbWindow>().init(msg, id, count, leftBtn, rightBtn, leftCb, rightCb);

    /// <summary>Asks a question with two custom buttons.</summary>
    public void openTTWindow(string msg, string leftBtn = "取消", string rightBtn = "确定", Action? leftCb = null, Action? rightCb = null) =>
        openDialog<ttWindow>().init(msg, leftBtn, rightBtn, leftCb, rightCb);

    public void openCCWindow(string msg, Action? cancelCb = null, Action? confirmCb = null) => openDialog<ccWindow>().init(msg, cancelCb, confirmCb);

    /// <summary>Shows where an item can be won. For an item without a known source, only a message says that there isn't enough.</summary>
    public void openFromWindow(int itemId)
    {
        var item = UsefulStuff.toItemCfg(itemId);
        if (item.source.Length == 0) showToast(item.name + "不足");
        else openDialog<itemFromWindow>(window => window.onOpened(itemId));
    }

    private static UiLoader NewShade(string image, float alpha)
    {
        var shade = new UiLoader { Url = UsefulStuff.toKitUrl(image), Fill = PictureFill.Stretch, alpha = alpha };
        shade.SetSize(Canvas.Width, Canvas.HighestHeight);
        return shade;
    }
}
