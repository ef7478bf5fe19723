using Main;

namespace Toybox.Client;

// Entering and leaving a battle.
public sealed partial class StartMgr
{
    /// <summary>The mode whose fight is prepared, fought or shown.</summary>
    public E_BATTLE_STAGE stage;

    /// <summary>The mode whose line-up is edited, when the battlefield is opened for the formation editor.</summary>
    public E_BATTLE_STAGE enterFromStage = E_BATTLE_STAGE.Story;

    /// <summary>Opens the screen from which the formation editor was entered; null for the hub.</summary>
    public Action? BackFromEditor;

    /// <summary>Runs when the battlefield has been loaded: opens the screen for it and closes the loading screen.</summary>
    public ActionHandler onBattleLoaded = ActionHandler.Create();
    /// <summary>The battlefield that is loading, or was loaded last.</summary>
    public SceneLoad? battleLoader;
    /// <summary>The battlefield that is shown; null outside of battles.</summary>
    public Scene? battleScene;

    /// <summary>Runs when a battle is left.</summary>
    public Action? onEndBattle;

    public bool IsLoadingBattle { get; private set; }

    /// <summary>Loads a battlefield and then calls <paramref name="next"/>; without it, the formation screen opens.</summary>
    public void LoadBattleScene(string sceneKey, E_BATTLE_STAGE stage, Action? next = null)
    {
        // The player has tapped again while the battlefield is loading.
        if (IsLoadingBattle) return;
        IsLoadingBattle = true;
        // A jump to another screen leaves the old battlefield loaded.
        if (battleScene != null) LeaveBattlefield();
        this.stage = stage;
        onBattleLoaded = ActionHandler.Create();
        battleLoader = SceneWorld.Current.Load(sceneKey);
        UIMgr.Ins.OpenView<LoadingUI>().CreateLoadProgress(OnGetBattleProgress, onBattleLoaded);
        FreeMemoryBehindLoadingScreen().Forget();
        onBattleLoaded.On(this, next ?? enterReady);
        UIMgr.Ins.CloseView<StartUI>();
        TurnToBattle();
        OnBattleLoaded(battleLoader).Forget("the way into a battle");
    }

    /// <summary>Freeing memory freezes the game for a moment, so wait until the loading screen is visible.</summary>
    private static async Task FreeMemoryBehindLoadingScreen()
    {
        const int loadingScreenMs = 50;
        await GameTask.Delay(loadingScreenMs);
        GameContext.Current.Get<ProgramControl>().FreeMemory();
    }

    /// <summary>Opens the formation screen, with the enemies in view.</summary>
    public void enterReady() => OpenReady(isAfterDefeat: false);

    private void OpenReady(bool isAfterDefeat) =>
        EnterBattlefield(() => UIMgr.Ins.OpenView<ReadyUI>(ready => ready.onOpened(stage, isAfterDefeat)));

    /// <summary>Returns from a lost fight to its formation screen.</summary>
    public async Task PrepareAgain()
    {
        ClearField();
        OpenReady(isAfterDefeat: true);
        // There is no loading screen here, so the second tap of a slow double tap would remove a hero from the line-up.
        using (UiRoot.Ins.BlockTouches("the way back to the line-up")) await GameTask.Delay(700);
    }

    /// <summary>Enters the formation editor ("from" means "form"), on the empty field.</summary>
    public void enterFrom() => EnterBattlefield(() => UIMgr.Ins.OpenView<HeroFormationUI>(editor => editor.onOpened(enterFromStage)));

    private void EnterBattlefield(Action openScreen)
    {
        try
        {
            // First, because it provides the health bars for the fighters that the other screen places.
            UIMgr.Ins.OpenView<BattleUI>();
            BattleControl.Inst.init();
            openScreen();
        }
        catch (Exception e)
        {
            GiveUp(e);
            return;
        }
        // On the test bench for battles, the field is shown without fog.
        if (!GameManager.isTest) Fog.Current.Enabled = true;
    }

    /// <summary>Leaves the battlefield without a result, in the way that the mode defines.</summary>
    public void LeaveFight()
    {
        if (BattleModes.Ins.Find(stage) is IBattleOutcome mode) mode.Leave(opensOtherScreen: false);
        else EndBattle();
    }

    /// <summary>Leaves the battle and returns to the part of the hub from which it was entered.</summary>
    public void EndBattle() => EndBattle(openScreen: null);

    /// <summary>Leaves the battle.</summary>
    /// <param name="openScreen">Opens the screen that follows, in place of the hub.</param>
    public void EndBattle(Action? openScreen)
    {
        LeaveBattlefield();
        int hubPlace = getStageBackId();
        if (openScreen != null) openScreen();
        // "zOrder" is the number of views that stay above the hub: all of them, because some may still show the fight's rewards.
        else if (hubPlace != NoPlace) StartUI.Open(hubPlace, zOrder: UiRoot.Ins.ChildCount);
        onEndBattle?.Invoke();
        SoundManager.inst.Play(_eSoundLayer.Background, "main_bgm");
    }

    private const int NoPlace = 0;

    /// <summary>The place in the hub that belongs to the mode. The arena has none, because it returns to a screen of its own.</summary>
    public int getStageBackId() => stage switch
    {
        E_BATTLE_STAGE.None => StartUI.HomeArea,
        E_BATTLE_STAGE.Story => StartUI.StoryMap,
        E_BATTLE_STAGE.PVP => NoPlace,
        E_BATTLE_STAGE.Formation => StartUI.HeroList,
        _ => StartUI.TrialsArea,
    };

    /// <summary>Finds a root object of the battlefield's scene.</summary>
    public SceneObject? FindBattleNode(string name) => battleScene?.FindRoot(name);

    private float OnGetBattleProgress() => battleLoader!.Progress;

    private async Task OnBattleLoaded(SceneLoad loading)
    {
        try
        {
            battleScene = await loading.Task;
            const int fullProgressBarMs = 200;
            await GameTask.Delay(fullProgressBarMs);
            onBattleLoaded.Invoke();
            if (MusicOf(stage) is { } music) SoundManager.inst.Play(_eSoundLayer.Background, music);
        }
        catch (Exception e)
        {
            GiveUp(e);
        }
        finally
        {
            IsLoadingBattle = false;
        }
    }

    /// <summary>When the battlefield can't be loaded, the player goes back to where he came from.</summary>
    private void GiveUp(Exception e)
    {
        Log.Error(e, "the way into a battle");
        UIMgr.Ins.CloseView<LoadingUI>();
        EndBattle();
        // The arena opens its own screen after a fight. Here it can't, so the trials open.
        if (getStageBackId() == NoPlace) StartUI.Open(StartUI.TrialsArea);
        NetworkScreens.Ins.ShowToast("战场打不开，请稍后再试");
    }

    private void LeaveBattlefield()
    {
        ClearField();
        if (battleScene != null) SceneWorld.Current.Unload(battleScene);
        battleScene = null;
        TurnToMenu();
    }

    private static void ClearField()
    {
        GameClock.Current.TimeScale = 1;
        if (BattleControl.Current is { } battle) battle.Clear();
        UIMgr.Ins.CloseView<ReadyUI>();
        UIMgr.Ins.CloseView<HeroFormationUI>();
        UIMgr.Ins.CloseView<BattleUI>();
    }

    /// <summary>The key of the music during a mode's fights; null to continue the hub's music.</summary>
    private static string? MusicOf(E_BATTLE_STAGE stage) => stage switch
    {
        E_BATTLE_STAGE.Story or E_BATTLE_STAGE.Stuff or E_BATTLE_STAGE.Tower => "map_1",
        E_BATTLE_STAGE.PVP => "map_2",
        E_BATTLE_STAGE.Boss => "map_3",
        _ => null,
    };
}
