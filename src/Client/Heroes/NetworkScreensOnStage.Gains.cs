using Main;

namespace Toybox.Client;

public partial class NetworkScreensOnStage
{
    public override void ShowToast(E_PropID id, int value)
    {
        if (UIMgr.Ins.isOpen<HeroGrowthUI>()) UIMgr.Ins.getView<HeroGrowthUI>()!.ShowGain(id, value);
        else UIMgr.Ins.showToast(id, value);
    }
}
