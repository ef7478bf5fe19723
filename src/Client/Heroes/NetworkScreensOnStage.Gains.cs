using Main;

namespace Toybox.Client;

// Messages about increased stats.
public partial class NetworkScreensOnStage
{
    /// <summary>On the growth screen the stat is shown beside the hero, because a message would cover his face.</summary>
    public override void ShowToast(E_PropID id, int value)
    {
        if (UIMgr.Ins.isOpen<HeroGrowthUI>()) UIMgr.Ins.getView<HeroGrowthUI>()!.ShowGain(id, value);
        else UIMgr.Ins.showToast(id, value);
    }
}
