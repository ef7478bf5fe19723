using Main;

namespace Toybox.Client;

// Entering and leaving the tower.
public sealed partial class StartMgr
{
    /// <summary>How far the list of floors scrolls in each frame while one of its arrows is held, in scroll steps.</summary>
    public float scrollValue = .2f;

    /// <summary>Loads the tower's scene, and then opens its screen.</summary>
    public void LoadTower() => LoadBattleScene(TowerPlan.Scene, E_BATTLE_STAGE.Tower, EnterTower);

    public void EnterTower() => UIMgr.Ins.OpenView<TowerUI>(static view => view.onOpened(isAfterFight: false));

    /// <summary>Returns to the town, with its camera and music.</summary>
    public void EndTower() => EndBattle(static () => StartUI.Open());

    /// <summary>Called when a fight is over or was cancelled. The scene stays loaded.</summary>
    public void EndTowerBattle()
    {
        ClearField();
        BackTower();
    }

    /// <summary>Tells the listeners that the fight has been left.</summary>
    public void BackTower() => onEndBattle?.Invoke();
}
