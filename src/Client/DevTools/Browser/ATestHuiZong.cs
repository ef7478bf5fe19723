using Toybox.Client;

namespace Shop;

/// <summary>
/// The browser of the tables, for developers (测试汇总: "all tests"). It has a page for items, one for reward boxes and so on. Each page fills
/// itself.
/// </summary>
public partial class ATestHuiZong
{
    public override void onOpened() => PubUtils.OpenMaxDialog(this, onClose: close);
}
