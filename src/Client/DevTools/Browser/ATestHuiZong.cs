using Toybox.Client;

namespace Shop;

/// <summary>The browser of the tables. Each of its pages fills itself.</summary>
public partial class ATestHuiZong
{
    public override void onOpened() => PubUtils.OpenMaxDialog(this, onClose: close);
}
