namespace Toybox.Client;

// Tips: small views at a point. An invisible block beneath them closes the topmost one on any tap elsewhere.
public sealed partial class UIMgr
{
    /// <summary>The invisible block, directly beneath the topmost tip.</summary>
    public UiLoader? tipBlock;

    /// <summary>Open tips by the full name of their class.</summary>
    public readonly Dictionary<string, UiComponent> blockIndex = [];

    public T openTip<T>(Vector2 pos, Action<T>? open = null, int zOrder = 0, Action<object?>? closeEvent = null) where T : UiComponent
    {
        var tip = OpenView(open, zOrder, message =>
        {
            closeTipBlock<T>();
            closeEvent?.Invoke(message);
        }, isFullScreen: false);
        if (tip.IsDisposed) return tip;
        blockIndex[KeyOf(typeof(T))] = tip;
        tip.Position = pos;
        BlockBelow(tip);
        return tip;
    }

    /// <summary>Moves the block beneath the next tip, or removes it after the last one.</summary>
    public void closeTipBlock<T>() where T : UiComponent
    {
        blockIndex.Remove(KeyOf(typeof(T)));
        if (blockIndex.Count > 0) BlockBelow(blockIndex.Values.MaxBy(UiRoot.Ins.IndexOfChild)!);
        else tipBlock?.RemoveFromParent();
    }

    private void BlockBelow(UiComponent tip)
    {
        tipBlock ??= NewBackdrop(BackdropPicture, alpha: 0);
        tipBlock.RemoveFromParent();
        UiRoot.Ins.InsertChild(tipBlock, UiRoot.Ins.IndexOfChild(tip));
        tipBlock.onClick.Set(tip.close);
    }
}
