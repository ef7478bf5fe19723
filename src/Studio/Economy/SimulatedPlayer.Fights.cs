using Toybox.Battle;
using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// The modes with fights. Each method fights once and says whether there was anything to fight.
internal sealed partial class SimulatedPlayer
{
    private const double SecondsAroundFight = 10, FastSpeed = 1.5;

    /// <summary>After this many losses the player tries again in the next session, or when his power has grown by this factor.</summary>
    private const int StoryPatience = 3, TacticalPatience = 10, Patience = 1;
    private const double NoticeableGain = 1.02;

    private const int OrdersInMind = 3, FightsInMind = 2;
    private const double SecondsToArrange = 20;

    private readonly Dictionary<(E_SYSTEM_TYPE Mode, int Id), (int Count, double Power)> losses = [];
    private int triesAtStage, nextMode;

    private bool FightElsewhere()
    {
        Func<bool>[] modes = [FightFloor, FightInstance, FightInArena, FightFloor, FightBoss, WalkMaze, FightFloor, FightRealm];
        for (int i = 0; i < modes.Length; i++)
            if (modes[nextMode++ % modes.Length]()) return true;
        return false;
    }

    private bool IsLocked(MapCfg stage) => stage.id > 0 && Account.ReadOnly<Profile>().level < stage.lv_limit;

    private bool FightStage()
    {
        var stage = Tables.mapCfg[Stage];
        Visit(StroyBattle);
        if (stage.id == 0 || IsLocked(stage) || HasGivenUp(stage.id, style == PlayStyle.Tactical ? TacticalPatience : StoryPatience)) return false;

        history.Arrivals.TryAdd(stage.id, new(Now, squad));
        var own = triesAtStage++ == 0 || style != PlayStyle.Tactical ? squad.OnField() : Arrange(stage);
        var result = Meet(stage.id, stage.enemy_info, own);
        if (!result.IsWin)
        {
            history.Losses.Add(new(stage.id, Now, Standing: result.Fighters.Count(fighter => fighter.Side == TeamSide.OwnSide && fighter.IsAlive)));
            TakeAdvice();
            return true;
        }

        Tap("hangon.FinishStage", new StageReport(stage.id, true));
        history.Wins.Add(new(stage.id, Now, triesAtStage));
        triesAtStage = 0;
        foreach (var feature in Tables.systemCfg.cfgData.Where(feature => feature.openType == 1 && feature.openValue == Stage)) Note(feature.name);
        if (Tables.mapCfg[Stage].chapter > stage.chapter) Note($"第{stage.chapter + 1}章");
        return true;
    }

    /// <summary>Follows the advice on the defeat screen: stronger heroes and gear. The next attempt also uses another line-up.</summary>
    private void TakeAdvice()
    {
        ClaimIdleRewards();
        if (!isCasual) OpenBag();
        Grow();
    }

    /// <summary>
    /// The player has seen how the enemies fight, and thinks about other line-ups: each formation, with his own order and with others. The
    /// one that wins most often in his simulation is tried next.
    /// </summary>
    private LineUpOnField Arrange(MapCfg stage)
    {
        Pass(SecondsToArrange, isWorthwhile: false);
        var waves = EnemyWaves.Of(Tables, stage.enemy_info);
        var formations = Account.IsOpen(HeroForm)
            ? Enumerable.Range(0, FieldPlan.formPool.Length).Where(layout => Account.ReadOnly<Profile>().level >= Tables.GetFormUnlockLevel(layout))
            : [0];
        var ideas = from formation in formations
                    from order in Enumerable.Range(0, OrdersInMind)
                    let party = order == 0 ? squad : squad with { Heroes = [.. squad.Heroes.OrderBy(_ => dice.Next())] }
                    select (Party: party, Formation: formation);
        var (best, layout) = ideas.ToList().MaxBy(idea => Enumerable.Range(0, FightsInMind).Sum(_ => Outlook(idea.Party.OnField(idea.Formation))));
        return best.OnField(layout);

        // How much of the enemy is gone, so that a narrow defeat counts for more than a clear one.
        double Outlook(LineUpOnField own)
        {
            var fight = Begin(E_BATTLE_STAGE.Story, own, waves);
            fight.Start();
            var result = fight.RunToEnd()!;
            return result.IsWin ? 2 : 1 - result.Fighters.Where(fighter => fighter.Side != TeamSide.OwnSide).Average(fighter => fighter.IsAlive ? 1.0 : 0);
        }
    }

    private bool FightFloor()
    {
        var floor = Tables.towerCfg[Account.ReadOnly<TowerState>().passed + 1];
        if (!Visit(Tower) || floor.id == 0 || HasGivenUp(floor.id)) return false;
        bool isWon = Meet(floor.id, floor.enemy_id).IsWin;
        Tap("tower.Fight", new StageReport(floor.id, isWon), isWon);
        return true;
    }

    /// <summary>Fights in the instance with the least progress.</summary>
    private bool FightInstance()
    {
        foreach (var kind in Instances().OrderBy(kind => kind.stage.Count(stage => stage.passed > 0)))
        {
            if (!Visit(Stuff + kind.type) || NextInstanceStage(kind) is not { } next) continue;
            bool isWon = Meet(next.id, next.enemy_info).IsWin;
            Tap("materialZone.Fight", new StageReport(next.id, isWon), isWon);
            return true;
        }
        return false;
    }

    /// <summary>The day's sweeps wait for the second session, unless there is no better stage to try.</summary>
    private void SweepInstances()
    {
        foreach (var kind in Instances())
        {
            if (!Visit(Stuff + kind.type) || kind.stage.FindLast(stage => stage.passed > 0) is not { } best) continue;
            if (Now % Day < SecondSessionAt && NextInstanceStage(kind) != null) continue;
            for (int i = 0; i < kind.freeChallengeCount; i++) Tap("materialZone.Fight", new StageReport(best.id, true));
        }
    }

    private List<StuffInstanceTypeInfo> Instances() => Read<List<StuffInstanceTypeInfo>>("materialZone.PlayerZoneInfo");

    private StuffInfo? NextInstanceStage(StuffInstanceTypeInfo kind) =>
        Tables.stuffInfos[(StuffType)kind.type].ElementAtOrDefault(kind.stage.Count(stage => stage.passed > 0)) is { } next
        && IsInReach(next.power_limit) && !HasGivenUp(next.id) ? next : null;

    /// <summary>Chooses the strongest opponent who is weaker than the player.</summary>
    private bool FightInArena()
    {
        if (!Visit(JJC) || Account.ReadOnly<ArenaState>().free == 0 && Held(ArenaRules.Ticket) == 0) return false;
        var offer = Read<AllIntegralInfo>("pointLeague.Info").challengeList;
        var rival = offer.FindLast(rival => rival.CE < squad.Power) ?? offer[0];
        bool isWon = ArenaRules.WinsWithoutFight(Tables, (int)squad.Power, rival.CE);
        if (!isWon)
        {
            var defence = Read<FormationInfo>("pointLeague.EnemyFormation", new { enemyUid = rival.uid });
            var builds = defence.Build(Tables).ConvertAll(hero => hero is null ? null : FighterBuild.Of(hero));
            isWon = Watch(Begin(E_BATTLE_STAGE.PVP, squad.OnField(), [LineUpOnField.ByPosition(builds, defence.formationId)]), _ => true).IsWin;
        }
        Tap("pointLeague.Fight", new ChallengeInfo(rival.uid, isWon));
        foreach (var chest in Read<List<FightRewardItem>>("pointLeague.FightReward").Where(chest => chest is { valid: true, received: false }))
            Tap("pointLeague.OpenRewardBox", new { chest.totalFightCount });
        return true;
    }

    /// <summary>Fights any boss that isn't above the player's level, since each one gives food for a different beast.</summary>
    private bool FightBoss()
    {
        if (!Visit(WorldBoss)) return false;
        var state = Read<HttpBossResp>("worldBoss.Get", new { bossId = Tables.bossCfg.cfgData.Select(row => row.id) });
        var bosses = state.boss.Select(boss => boss.bossInfo)
            .Where((boss, at) => boss is { active: true, alive: true } && (at == 0 || boss.lv <= squad.Level)).TakeLast(2).ToList();
        if (state.playerInfo.challengeCount == 0 || bosses.Count == 0) return false;

        var met = bosses[dice.Range(0, bosses.Count)];
        int body = Tables.bossCfg[met.id].boss_id;
        var waves = WorldBossLineUp.Of(Tables, met.formation.formationConfig, body, met.hp, met.curHp);
        var result = Watch(Begin(E_BATTLE_STAGE.Boss, squad.OnField(), waves), _ => true);
        Tap("worldBoss.Fight", new { bossId = met.id, hpDamage = (int)WorldBossLineUp.Loss(result, body) });
        return true;
    }

    private bool FightRealm()
    {
        if (!Visit(Phantom)) return false;
        foreach (int realm in Read<int[]>("samsaraChallenge.OpenChallenge").Where(realm => realm == 0 || Account.IsOpen(PhantomOther)))
        {
            var record = Read<List<HttpPhantomInfo>>("samsaraChallenge.CurPlayerInfo", new PhantomTypes { types = [realm] })
                .Find(stage => !stage.passed);
            // Twelve waves take long, so the player tries only once a day.
            if (record == null || realmTriedOn.GetValueOrDefault(record.stageId, -1) == Account.Today) continue;
            var party = realm == 0
                ? squad
                : SquadOf(BestOfEachKind().Where(hero => hero.camp == realm).OrderByDescending(hero => hero.CE).Take(FieldPlan.Positions));
            if (party.Heroes.Count == 0) continue;
            realmTriedOn[record.stageId] = Account.Today;
            FightWaves(Tables.phantomCfg[record.stageId], party, record);
            return true;
        }
        return false;
    }

    private readonly Dictionary<int, int> realmTriedOn = [];

    private void FightWaves(PhantomInfo row, Squad party, HttpPhantomInfo before)
    {
        var blessings = new Queue<int>(row.buffList.OrderBy(_ => dice.Next()));
        var fight = Begin(E_BATTLE_STAGE.Phantom, party.OnField(), EnemyWaves.Of(Tables, row.enemy));
        fight.Happened += what =>
        {
            if (what is WaveWon won && won.Wave % PhantomInfo.WavesPerChoice == 0)
                fight.GiveBuff(TeamSide.OwnSide, fights.Buff(blessings.Dequeue())!);
        };
        server.Call("samsaraChallenge.StartFight", new PhantomTypes { stageId = row.id });
        var result = Watch(fight, result => WavesWon(result) > before.maxWave);

        var report = new PhantomTypes { stageId = row.id, wave = result.Wave };
        if (result.IsWin) Tap("samsaraChallenge.FinishWave", report);
        Tap("samsaraChallenge.FinishFight", report, isWorthwhile: false);
        report.waves = [.. PhantomInfo.ChestWaves.Where(wave => wave <= WavesWon(result) && !before.IsReceived(wave))];
        if (report.waves.Count > 0) Tap("samsaraChallenge.ReceiveReward", report);

        static int WavesWon(FightResult result) => result.IsWin ? result.Wave : result.Wave - 1;
    }

    /// <summary>The player doesn't try fights that need far more power than he has.</summary>
    private bool IsInReach(int power) => squad.Power * 1.15 >= power;

    private bool HasGivenUp(int id, int patience = Patience) =>
        losses.TryGetValue((place, id), out var lost) && lost.Count >= patience && squad.Power < lost.Power * NoticeableGain;

    private FightResult Meet(int id, string lineUp, LineUpOnField? own = null)
    {
        var mode = place switch { StroyBattle => E_BATTLE_STAGE.Story, Tower => E_BATTLE_STAGE.Tower, _ => E_BATTLE_STAGE.Stuff };
        var result = Watch(Begin(mode, own ?? squad.OnField(), EnemyWaves.Of(Tables, lineUp)), result => result.IsWin);
        if (!result.IsWin) losses[(place, id)] = (losses.GetValueOrDefault((place, id)).Count + 1, squad.Power);
        return result;
    }

    private Fight Begin(E_BATTLE_STAGE mode, LineUpOnField own, IReadOnlyList<LineUpOnField> waves) =>
        new(new() { Tables = fights, OwnSide = own, Waves = waves, MaxRound = BattleMode.MaxRoundOf(Tables, mode), Seed = dice.Next() });

    /// <summary>The player skips the animation of repeated fights and, in the busy first week, also that of daily fights.</summary>
    private FightResult Watch(Fight fight, Func<FightResult, bool> isWorthwhile)
    {
        fight.Start();
        var result = fight.RunToEnd()!;
        bool isRoutine = place is JJC or WorldBoss or Explore && used.Contains(place) && Now < 7 * Day;
        bool skips = Account.IsOpen(BattleSkip) && (isRoutine || place == StroyBattle && triesAtStage > 1);
        double seconds = skips ? 0 : fight.Now / 1000.0 / (Account.IsOpen(BattleSpeed) ? FastSpeed : 1);
        Pass(SecondsAroundFight + seconds, isWorthwhile(result));
        return result;
    }
}
