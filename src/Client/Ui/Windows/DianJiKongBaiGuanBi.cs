namespace Shop;

/// <summary>The empty area that closes the window which it lies in.</summary>
public partial class DianJiKongBaiGuanBi
{
    public override void onStart() => onClick.Add(HideWindow);

    private void HideWindow()
    {
        var around = Parent;
        while (around is not (null or UiWindow)) around = around.Parent;
        (around as UiWindow)?.Hide();
    }
}
