using Main;

namespace Toybox.Client;

// The ways into the tower and out of it.
public sealed partial class StartMgr
{
    /// <summary>What an arrow that is held scrolls in a frame, in steps of its list.</summary>
    public float scrollValue = .2f;

    public void LoadTower() => LoadBattleScene(TowerPlan.Scene, E_BATTLE_STAGE.Tower, EnterTower);

    public void EnterTower() => UIMgr.Ins.OpenView<TowerUI>(static view => view.onOpened(isAfterFight: false));

    /// <summary>Back to the town, with its camera and music.</summary>
    public void EndTower() => EndBattle(static () => StartUI.Open());

    /// <summary>A fight is over or was not begun; the scene stays.</summary>
    public void EndTowerBattle()
    {
        ClearField();
        BackTower();
    }

    public void BackTower() => onEndBattle?.Invoke();
}
