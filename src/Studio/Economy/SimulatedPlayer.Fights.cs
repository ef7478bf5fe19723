using Toybox.Battle;
using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// How the simulated player fights in the story and the other modes. Each method makes one fight, and returns false if there is nothing to fight.
internal sealed partial class SimulatedPlayer
{
    /// <summary>The time before and after a fight: to choose the team, and to read the result.</summary>
    private const double SecondsAroundFight = 10;

    private const double FastSpeed = 1.5;

    /// <summary>
    /// After this many losses the player gives up, until the next session or until his power has grown by <see cref="NoticeableGain"/>.
    /// </summary>
    private const int TriesInStory = 3, TriesOfTacticalPlayer = 10, TriesElsewhere = 1;

    private const double NoticeableGain = 1.02;

    /// <summary>How many orders of his heroes a tactical player compares in each formation, by how many simulated fights.</summary>
    private const int OrdersCompared = 3, FightsPerOrder = 2;

    private const double SecondsToChangeLineUp = 20;

    /// <summary>How often the player has lost a fight in this session, and how strong he was the last time.</summary>
    private readonly Dictionary<(E_SYSTEM_TYPE Mode, int Id), (int Count, double Power)> losses = [];

    /// <summary>How often the player has fought in the next stage of the story; 0 before the first try.</summary>
    private int triesAtStage;

    private int nextMode;

    /// <summary>Fights in the next mode that has something to fight. The tower comes most often.</summary>
    private bool FightElsewhere()
    {
        Func<bool>[] modes = [FightFloor, FightInstance, FightInArena, FightFloor, FightBoss, ExploreMaze, FightFloor, FightRealm];
        for (int i = 0; i < modes.Length; i++)
        {
            var fight = modes[nextMode % modes.Length];
            nextMode++;
            if (fight()) return true;
        }
        return false;
    }

    /// <summary>Whether the player's level is too low for the stage.</summary>
    private bool IsLocked(MapCfg stage) => stage.id > 0 && Account.ReadOnly<Profile>().level < stage.lv_limit;

    private bool FightStage()
    {
        var stage = Tables.mapCfg[Stage];
        bool isStoryOver = stage.id == 0;
        // Fights and taps now count for the story.
        Visit(StroyBattle);
        int maxTries = style == PlayStyle.Tactical ? TriesOfTacticalPlayer : TriesInStory;
        if (isStoryOver || IsLocked(stage) || HasGivenUp(stage.id, maxTries)) return false;

        history.FirstTries.TryAdd(stage.id, new(Now, squad));
        bool wasBeatenHere = triesAtStage > 0;
        triesAtStage++;
        var lineUp = wasBeatenHere && style == PlayStyle.Tactical ? FindBestLineUp(stage) : squad.OnField();
        var result = FightEnemies(stage.id, stage.enemy_info, lineUp);
        if (!result.IsWin)
        {
            int livingHeroes = result.Fighters.Count(fighter => fighter.Side == TeamSide.OwnSide && fighter.IsAlive);
            history.Losses.Add(new(stage.id, Now, livingHeroes));
            FollowDefeatAdvice();
            return true;
        }

        Tap("hangon.FinishStage", new StageReport(stage.id, success: true));
        history.Wins.Add(new(stage.id, Now, triesAtStage));
        triesAtStage = 0;
        // Stage is now the next one, which may unlock features or begin a chapter.
        const int OpensAtStage = 1;
        foreach (var feature in Tables.systemCfg.cfgData)
            if (feature.openType == OpensAtStage && feature.openValue == Stage) NoteNovelty(feature.name);
        if (Tables.mapCfg[Stage].chapter > stage.chapter) NoteNovelty($"第{stage.chapter + 1}章");
        return true;
    }

    /// <summary>The defeat screen advises stronger heroes and gear.</summary>
    private void FollowDefeatAdvice()
    {
        ClaimIdleRewards();
        if (!isCasual) OpenBag();
        GrowHeroes();
    }

    /// <summary>
    /// The player has seen how the enemies fight, and thinks about other line-ups: each formation, with his own order and with others. Simulated
    /// fights show which of them is the best.
    /// </summary>
    private LineUpOnField FindBestLineUp(MapCfg stage)
    {
        Pass(SecondsToChangeLineUp, isWorthwhile: false);
        var waves = EnemyWaves.Of(Tables, stage.enemy_info);
        var formations = Account.IsOpen(HeroForm)
            ? Enumerable.Range(0, FieldPlan.formPool.Length).Where(index => Account.ReadOnly<Profile>().level >= Tables.GetFormUnlockLevel(index))
            : [0];
        var ideas = from formation in formations
                    from order in Enumerable.Range(0, OrdersCompared)
                    let party = order == 0 ? squad : squad with { Heroes = [.. squad.Heroes.OrderBy(_ => dice.Next())] }
                    select (Party: party, Formation: formation);
        // A list, because the random orders must not change between two looks at them.
        var (bestParty, bestFormation) = ideas.ToList().MaxBy(idea =>
            Enumerable.Range(0, FightsPerOrder).Sum(_ => Rate(idea.Party.OnField(idea.Formation))));
        return bestParty.OnField(bestFormation);

        // 2 for a win, otherwise the share of enemies that died, so that a narrow defeat counts for more than a clear one.
        double Rate(LineUpOnField own)
        {
            var fight = CreateFight(E_BATTLE_STAGE.Story, own, waves);
            fight.Start();
            var result = fight.RunToEnd()!;
            if (result.IsWin) return 2;
            var enemies = result.Fighters.Where(fighter => fighter.Side != TeamSide.OwnSide);
            return 1 - enemies.Average(enemy => enemy.IsAlive ? 1.0 : 0);
        }
    }

    /// <summary>Fights on the next floor of the tower.</summary>
    private bool FightFloor()
    {
        var floor = Tables.towerCfg[Account.ReadOnly<TowerState>().passed + 1];
        if (!Visit(Tower) || floor.id == 0 || HasGivenUp(floor.id)) return false;
        bool isWon = FightEnemies(floor.id, floor.enemy_id).IsWin;
        Tap("tower.Fight", new StageReport(floor.id, isWon), isWorthwhile: isWon);
        return true;
    }

    /// <summary>
    /// Fights in the material instance (秘境试炼) with the least progress. Their types count from 1, and so do their features after "Stuff".
    /// </summary>
    private bool FightInstance()
    {
        foreach (var instance in Instances().OrderBy(StagesWon))
        {
            if (!Visit(Stuff + instance.type) || NextInstanceStage(instance) is not { } next) continue;
            bool isWon = FightEnemies(next.id, next.enemy_info).IsWin;
            Tap("materialZone.Fight", new StageReport(next.id, isWon), isWorthwhile: isWon);
            return true;
        }
        return false;
    }

    /// <summary>
    /// Takes the reward of the best stage again, without a fight. That is possible a few times a day, so it waits for the second session, unless
    /// there is no better stage to try.
    /// </summary>
    private void SweepInstances()
    {
        foreach (var instance in Instances())
        {
            if (!Visit(Stuff + instance.type) || instance.stage.FindLast(stage => stage.passed > 0) is not { } best) continue;
            bool isFirstSession = Now % Day < SecondSessionAt;
            if (isFirstSession && NextInstanceStage(instance) != null) continue;
            for (int i = 0; i < instance.freeChallengeCount; i++) Tap("materialZone.Fight", new StageReport(best.id, success: true));
        }
    }

    private List<StuffInstanceTypeInfo> Instances() => Read<List<StuffInstanceTypeInfo>>("materialZone.PlayerZoneInfo");

    private static int StagesWon(StuffInstanceTypeInfo instance) => instance.stage.Count(stage => stage.passed > 0);

    /// <summary>The next stage of an instance; null if the player has won them all or doesn't try it.</summary>
    private StuffInfo? NextInstanceStage(StuffInstanceTypeInfo instance)
    {
        var next = Tables.stuffInfos[(StuffType)instance.type].ElementAtOrDefault(StagesWon(instance));
        return next != null && IsInReach(next.power_limit) && !HasGivenUp(next.id) ? next : null;
    }

    /// <summary>Chooses the strongest opponent who is weaker than the player.</summary>
    private bool FightInArena()
    {
        if (!Visit(JJC) || Account.ReadOnly<ArenaState>().free == 0 && Held(ArenaRules.Ticket) == 0) return false;
        // From the weakest to the strongest.
        var opponents = Read<AllIntegralInfo>("pointLeague.Info").challengeList;
        var opponent = opponents.FindLast(candidate => candidate.CE < squad.Power) ?? opponents[0];
        bool isWon = ArenaRules.WinsWithoutFight(Tables, (int)squad.Power, opponent.CE);
        if (!isWon)
        {
            var defence = Read<FormationInfo>("pointLeague.EnemyFormation", new { enemyUid = opponent.uid });
            var builds = defence.Build(Tables).ConvertAll(hero => hero is null ? null : FighterBuild.Of(hero));
            var fight = CreateFight(E_BATTLE_STAGE.PVP, squad.OnField(), [LineUpOnField.ByPosition(builds, defence.formationId)]);
            isWon = Watch(fight, isWorthwhile: _ => true).IsWin;
        }
        Tap("pointLeague.Fight", new ChallengeInfo(opponent.uid, isWon));
        foreach (var chest in Read<List<FightRewardItem>>("pointLeague.FightReward").Where(chest => chest is { valid: true, received: false }))
            Tap("pointLeague.OpenRewardBox", new { chest.totalFightCount });
        return true;
    }

    /// <summary>
    /// Fights one of the two strongest world bosses that aren't above the team's level. Each gives food for a different beast, so chance decides.
    /// </summary>
    private bool FightBoss()
    {
        if (!Visit(WorldBoss)) return false;
        var state = Read<HttpBossResp>("worldBoss.Get", new { bossId = Tables.bossCfg.cfgData.Select(row => row.id) });
        // The weakest boss comes first, and can always be tried.
        var bosses = state.boss.Select(boss => boss.bossInfo)
            .Where((boss, index) => boss is { active: true, alive: true } && (index == 0 || boss.lv <= squad.Level)).TakeLast(2).ToList();
        if (state.playerInfo.challengeCount == 0 || bosses.Count == 0) return false;

        var boss = bosses[dice.Range(0, bosses.Count)];
        // The boss himself, without his helpers.
        int bossFighterId = Tables.bossCfg[boss.id].boss_id;
        var waves = WorldBossLineUp.Of(Tables, boss.formation.formationConfig, bossFighterId, boss.hp, boss.curHp);
        var result = Watch(CreateFight(E_BATTLE_STAGE.Boss, squad.OnField(), waves), isWorthwhile: _ => true);
        Tap("worldBoss.Fight", new { bossId = boss.id, hpDamage = (int)WorldBossLineUp.Loss(result, bossFighterId) });
        return true;
    }

    /// <summary>
    /// Fights in a realm (幻境). Realm 0 is for all heroes; each of the others has the number of a camp, and only lets its heroes in.
    /// </summary>
    private bool FightRealm()
    {
        if (!Visit(Phantom)) return false;
        foreach (int realm in Read<int[]>("samsaraChallenge.OpenChallenge").Where(realm => realm == 0 || Account.IsOpen(PhantomOther)))
        {
            var record = Read<List<HttpPhantomInfo>>("samsaraChallenge.CurPlayerInfo", new PhantomTypes { types = [realm] })
                .Find(stage => !stage.passed);
            // Twelve waves take long, so the player tries only once a day.
            const int Never = -1;
            if (record == null || lastTryOfRealmStage.GetValueOrDefault(record.stageId, Never) == Account.Today) continue;
            var party = realm == 0
                ? squad
                : SquadOf(BestOfEachKind().Where(hero => hero.camp == realm).OrderByDescending(hero => hero.CE).Take(FieldPlan.Positions));
            if (party.Heroes.Count == 0) continue;
            lastTryOfRealmStage[record.stageId] = Account.Today;
            FightRealmStage(Tables.phantomCfg[record.stageId], party, record);
            return true;
        }
        return false;
    }

    /// <summary>The day on which the player tried a stage of the realms last.</summary>
    private readonly Dictionary<int, int> lastTryOfRealmStage = [];

    /// <param name="progress">How far the player has come in this stage before.</param>
    private void FightRealmStage(PhantomInfo stage, Squad party, HttpPhantomInfo progress)
    {
        // After some waves, the player chooses one of the stage's blessings. He takes them in random order.
        var blessings = new Queue<int>(stage.buffList.OrderBy(_ => dice.Next()));
        var fight = CreateFight(E_BATTLE_STAGE.Phantom, party.OnField(), EnemyWaves.Of(Tables, stage.enemy));
        fight.Happened += fightEvent =>
        {
            if (fightEvent is WaveWon won && won.Wave % PhantomInfo.WavesPerChoice == 0)
                fight.GiveBuff(TeamSide.OwnSide, fights.Buff(blessings.Dequeue())!);
        };
        // Not a tap of its own: Watch() adds the time that the player needs before the fight.
        server.Call("samsaraChallenge.StartFight", new PhantomTypes { stageId = stage.id });
        var result = Watch(fight, isWorthwhile: result => WavesWon(result) > progress.maxWave);

        var report = new PhantomTypes { stageId = stage.id, wave = result.Wave };
        if (result.IsWin) Tap("samsaraChallenge.FinishWave", report);
        Tap("samsaraChallenge.FinishFight", report, isWorthwhile: false);
        report.waves = [.. PhantomInfo.ChestWaves.Where(wave => wave <= WavesWon(result) && !progress.IsReceived(wave))];
        if (report.waves.Count > 0) Tap("samsaraChallenge.ReceiveReward", report);

        static int WavesWon(FightResult result) => result.IsWin ? result.Wave : result.Wave - 1;
    }

    /// <summary>The player only tries fights that need at most 15% more power than he has.</summary>
    private bool IsInReach(int power) => squad.Power * 1.15 >= power;

    /// <summary>Whether the player has lost this fight of the current feature too often, and isn't much stronger now.</summary>
    private bool HasGivenUp(int id, int maxTries = TriesElsewhere) =>
        losses.TryGetValue((currentFeature, id), out var lost) && lost.Count >= maxTries && squad.Power < lost.Power * NoticeableGain;

    /// <summary>A fight of the current feature that can be lost again and again.</summary>
    /// <param name="own">The player's side; by default his usual line-up.</param>
    private FightResult FightEnemies(int id, string enemies, LineUpOnField? own = null)
    {
        var mode = currentFeature switch { StroyBattle => E_BATTLE_STAGE.Story, Tower => E_BATTLE_STAGE.Tower, _ => E_BATTLE_STAGE.Stuff };
        var result = Watch(CreateFight(mode, own ?? squad.OnField(), EnemyWaves.Of(Tables, enemies)), isWorthwhile: result => result.IsWin);
        if (!result.IsWin) losses[(currentFeature, id)] = (losses.GetValueOrDefault((currentFeature, id)).Count + 1, squad.Power);
        return result;
    }

    private Fight CreateFight(E_BATTLE_STAGE mode, LineUpOnField own, IReadOnlyList<LineUpOnField> waves) =>
        new(new() { Tables = fights, OwnSide = own, Waves = waves, MaxRound = BattleMode.MaxRoundOf(Tables, mode), Seed = dice.Next() });

    /// <summary>
    /// Fights, and lets the time pass that the player needs to watch it. He skips the animation of repeated fights and, in the busy first week,
    /// also that of daily fights.
    /// </summary>
    private FightResult Watch(Fight fight, Func<FightResult, bool> isWorthwhile)
    {
        fight.Start();
        var result = fight.RunToEnd()!;
        bool isDailyFight = currentFeature is JJC or WorldBoss or Explore;
        bool isRoutine = isDailyFight && usedFeatures.Contains(currentFeature) && Now < 7 * Day;
        bool isRepeated = currentFeature == StroyBattle && triesAtStage > 1;
        bool isSkipped = Account.IsOpen(BattleSkip) && (isRoutine || isRepeated);
        double speed = Account.IsOpen(BattleSpeed) ? FastSpeed : 1;
        double seconds = isSkipped ? 0 : fight.Now / 1000.0 / speed;
        Pass(SecondsAroundFight + seconds, isWorthwhile(result));
        return result;
    }
}
