using Main;

namespace Toybox.Client;

/// <summary>A stage of a phantom realm: twelve waves in one fight. It pauses after every third wave, so that the player can choose a buff.</summary>
public sealed class PhantomBattle : ChallengeBattle
{
    /// <summary>The asset key of the battlefield.</summary>
    private const string Scene = "map2";

    /// <summary>The last wave of this fight that the server knows to be won.</summary>
    private int reportedWave;

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Phantom;

    /// <summary>Each realm has its own line-up: after Phantom come Phantom_Camp1 to Phantom_Camp4.</summary>
    public override E_BATTLE_STAGE LineUpKey => Stage + Row.type;

    public override string Title => $"{NetworkPhantom.NameOf(Row.type)} 第{Row.lv}层";
    public override bool AnnouncesEveryWave => true;

    private static NetworkPhantom Service => NetworkPhantom.inst;
    private static PhantomInfo Row => Service.curFrightInfo;

    public void Challenge(PhantomInfo stage)
    {
        Service.curFrightInfo = stage;
        Enter(Scene);
    }

    public override IReadOnlyList<LineUpOnField> Enemies() => EnemyWaves.Of(CfgMgr.inst, Row.enemy);

    public override void OnReady() => Service.RenewBuffs();

    /// <summary>Asks the server, because the realm may have closed at midnight.</summary>
    public override Task<bool> MayBegin() => Service.OnStartFight();

    /// <summary>Pauses the fight after every third wave.</summary>
    public override void Follow(Fight fight, BattleEvent battleEvent)
    {
        bool isNewFight = battleEvent is WaveAnnounced { Wave: 1 };
        if (isNewFight) reportedWave = 0;
        // The last wave ends the fight without a WaveWon.
        if (battleEvent is not WaveWon won || won.Wave % PhantomInfo.WavesPerChoice != 0) return;
        fight.PauseAfterWave();
        ChooseBuff(fight, won.Wave).Forget("the choice of a buff between two waves");
    }

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        // No choice of a buff follows the last wave, so it hasn't been reported yet.
        if (result.IsWin && !await ReportWave(result.Wave)) return null;
        if (!await Service.OnFinishFight(result.Wave)) return null;
        TrakMgr.inst.traceEvent($"challenge_{Row.id}_{result.Wave}");
        return new(Service.frightRewards) { Type = Row.type, Level = Row.lv };
    }

    /// <summary>Returns to the realms' screen. With <c>isAventure</c>, closing it leads to the adventure hub.</summary>
    protected override void OnEndBattle() => UIMgr.Ins.OpenView<PhantomUI>(static view => view.onOpened(Row.type)).isAventure = true;

    /// <summary>Reports the wave while the player chooses a buff, and then resumes the fight.</summary>
    private async Task ChooseBuff(Fight fight, int wave)
    {
        try
        {
            var report = ReportWave(wave);
            if (await OfferBuffs() is { } buff)
            {
                Service.Choose(buff);
                fight.GiveBuff(TeamSide.OwnSide, buff.buffInfo);
            }
            // If the report has failed, the fight goes on all the same: the next report includes this wave.
            await report;
        }
        finally
        {
            // The player may have left this fight, and even be in another one.
            if (BattleControl.Current is { } field && field.Fight == fight) field.ResumeFight();
        }
    }

    /// <summary>Lets the player choose a buff. Returns null if none is left, or if the screen was closed without a choice.</summary>
    private static async Task<PhantomBuffWeight?> OfferBuffs()
    {
        // The fight is still in the middle of a step. It can be resumed only after that, so wait for the next frame.
        await GameTask.Delay(1);
        if (Service.unselectedWeights.Count == 0) return null;
        // The list of the chosen buffs would cover the new choice.
        UIMgr.Ins.CloseView<PhantomStatusUI>();
        var closed = new TaskCompletionSource();
        var screen = UIMgr.Ins.OpenView<PhantomBuffSelect>(static view => view.onOpened(Service.GetChooseBuffs()),
            closeEvent: _ => closed.TrySetResult());
        await closed.Task;
        return screen.Chosen;
    }

    /// <summary>Reports a won wave, unless the server knows it already. Returns whether the server knows it now.</summary>
    private async Task<bool> ReportWave(int wave)
    {
        if (reportedWave < wave && await Service.OnFinishWave(wave)) reportedWave = wave;
        return reportedWave >= wave;
    }
}

/// <summary>The phantom realms' tile in the adventure hub.</summary>
public sealed class PhantomAdventure : AdventureMode
{
    public override E_SYSTEM_TYPE Feature => E_SYSTEM_TYPE.Phantom;

    /// <summary>The number of stages in the void realm for which the player has a record.</summary>
    public override string CountText =>
        $"{NetworkPhantom.inst.todayOpenedPhantom.Count(static record => record.type == (int)PhantomStageType.vacant)}";

    public override long EndTime => ServerCalendar.inst.DayEnd;
    public override bool IsRed => NetworkPhantom.IsRed();

    public override void Open() => UIMgr.Ins.OpenView<PhantomUI>().isAventure = true;
}
