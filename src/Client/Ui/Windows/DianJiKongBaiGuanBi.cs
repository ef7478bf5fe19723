namespace Shop;

/// <summary>点击空白关闭, "tap an empty place to close": an empty area that closes its window when tapped.</summary>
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
