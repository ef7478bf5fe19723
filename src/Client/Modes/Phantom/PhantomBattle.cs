using Main;

namespace Toybox.Client;

/// <summary>A stage of a phantom realm: twelve waves in one fight. It pauses after every third wave, so that the player can choose a buff.</summary>
public sealed class PhantomBattle : ChallengeBattle
{
    private const string Scene = "map2";

    private int reportedWave;

    public override E_BATTLE_STAGE Stage => E_BATTLE_STAGE.Phantom;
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

    /// <summary>The realm may have closed at midnight.</summary>
    public override Task<bool> MayBegin() => Service.OnStartFight();

    public override void Follow(Fight fight, BattleEvent battleEvent)
    {
        if (battleEvent is WaveAnnounced { Wave: 1 }) reportedWave = 0;
        if (battleEvent is not WaveWon won || won.Wave % PhantomInfo.WavesPerChoice != 0) return;
        fight.PauseAfterWave();
        Halt(fight, won.Wave).Forget("the halt between two waves");
    }

    protected override async Task<BattleOutcome?> Send(FightResult result)
    {
        if (result.IsWin && !await ReportWave(result.Wave)) return null;
        if (!await Service.OnFinishFight(result.Wave)) return null;
        TrakMgr.inst.traceEvent($"challenge_{Row.id}_{result.Wave}");
        return new(Service.frightRewards) { Type = Row.type, Level = Row.lv };
    }

    protected override void OnEndBattle() => UIMgr.Ins.OpenView<PhantomUI>(static view => view.onOpened(Row.type)).isAventure = true;

    /// <summary>A failed report doesn't stop the fight, because the next report includes this wave.</summary>
    private async Task Halt(Fight fight, int wave)
    {
        try
        {
            var report = ReportWave(wave);
            if (await OfferBlessings() is { } blessing)
            {
                Service.Choose(blessing);
                fight.GiveBuff(TeamSide.OwnSide, blessing.buffInfo);
            }
            await report;
        }
        finally
        {
            if (BattleControl.Current is { } field && field.Fight == fight) field.ResumeFight();
        }
    }

    private static async Task<PhantomBuffWeight?> OfferBlessings()
    {
        // The fight is in the middle of a step, and can be released only after it.
        await GameTask.Delay(1);
        if (Service.unselectedWeights.Count == 0) return null;
        UIMgr.Ins.CloseView<PhantomStatusUI>();
        var closed = new TaskCompletionSource();
        var screen = UIMgr.Ins.OpenView<PhantomBuffSelect>(static view => view.onOpened(Service.GetChooseBuffs()),
            closeEvent: _ => closed.TrySetResult());
        await closed.Task;
        return screen.Chosen;
    }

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
    public override string Figure => $"{NetworkPhantom.inst.todayOpenedPhantom.Count(static record => record.type == 0)}";
    public override long EndTime => ServerCalendar.inst.DayEnd;
    public override bool IsRed => NetworkPhantom.IsRed();

    public override void Open() => UIMgr.Ins.OpenView<PhantomUI>().isAventure = true;
}
