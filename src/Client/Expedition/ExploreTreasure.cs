using Toybox.Client;

namespace Main;

/// <summary>The dialog of a chest in the expedition, with or without a trap. Its contents are shown before it is opened.</summary>
public partial class ExploreTreasure : IExploreDialog, ICostlyDialog
{
    public ExploreMapInfo mapInfo = new();
    public ExploreTreasureInfo treasureInfo = new();

    /// <summary>The button that must not appear under the finger that has opened the dialog.</summary>
    public UiObject CostlyButton => m_abstain;

    public override void onStart()
    {
        m_abstain.onClick.Add(() => OpenOrSkip(isSkip: true));
        m_open.onClick.Add(() => OpenOrSkip(isSkip: false));
        // The button ignores accidental taps, because the chest may have a trap.
        m_open.IsCostly = true;
    }

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        treasureInfo = (ExploreTreasureInfo)mapInfo.nodeInfo!;
        m_dialog.title = treasureInfo.name;
        m_picture.Url = $"maze_place{mapInfo.type}";
        m_descible.text = treasureInfo.description;
        m_rewardList.ShowRewards(treasureInfo.rewards);
    }

    public override void onOpened() => this.Grow();

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.ShrinkAway();

    private async Task OpenOrSkip(bool isSkip)
    {
        var service = NetworkExplore.inst;
        bool mayHaveTrap = mapInfo.type == (int)ExploreMapType.Treasure1;
        bool isDone = await this.EndNode(() => mayHaveTrap
            ? service.DoOpenTrapTreasure(mapInfo.id, isSkip)
            : service.DoOpenTreasure(mapInfo.id, isSkip));
        if (!isDone) return;
        onClosed();
        if (isSkip) return;
        SoundManager.inst.Play(_eSoundLayer.Effect, "ui_chest");
        NetworkScreens.Ins.ShowRewards([.. treasureInfo.rewards]);
    }
}
