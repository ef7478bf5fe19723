/*
 * Pays the model player what a day brings besides the story. BeginDay resets the daily counters
 * and runs through the sources; each one ends in Give or Open, which book the reward under the
 * name of its source. The boss fight and the goals use the team, levels and stars that the last
 * Grow left, so what a day pays shows in them only after the next Grow. Progress that lasts longer
 * than a day is kept in claimed, zones and chests.
 */
using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>What a day offers besides the story, and the goals on the way.</summary>
internal sealed partial class ModelPlayer
{
    /// <summary>
    /// These multiply the reward of a single run, so five boss fights cost one simulated fight for
    /// each boss and not five.
    /// </summary>
    private const int DispatchesPerDay = 5, SweepsPerZone = 2, BossFightsPerDay = 5, FriendCoinsPerDay = 10;

    private readonly HashSet<int> claimed = [];
    /// <summary>
    /// The number of stages passed by kind, which is also the index of the next stage to try.
    /// </summary>
    private readonly Dictionary<StuffType, int> zones = [];

    private void BeginDay()
    {
        if (day == 0)
        {
            for (int item = 1; item <= 7; item++) Give("开局", item, cfg.Numbers((E_GLOBALPAR)(item + 1))[0]);
            Open("开局", cfg.Numbers(E_GLOBALPAR.最初的英雄)[0]);
            Open("开局", cfg.Numbers(KeepsFirstHeroes ? E_GLOBALPAR.跳过教程的英雄 : E_GLOBALPAR.首次高级召唤)[0]);
        }
        // TakeAtOnce counts these up to their daily limits, so without the reset there would be no
        // quick runs or rent after the first day.
        quickRuns = rents = 0;
        // Who keeps his first heroes gets the opening gifts and nothing else from here on.
        if (KeepsFirstHeroes) return;

        // The calendar starts again after its last entry, while the gifts of group 7 run out with
        // their list.
        var calendar = cfg.taskCfg.getGroup(6)!;
        Give("签到", calendar[day % calendar.Count].Reward!);
        if (cfg.taskCfg.getGroup(7)!.ElementAtOrDefault(day) is { } gift) Give("签到", gift.Reward!);
        foreach (var online in cfg.taskCfg.getGroup(5)!.Take(day == 0 ? 6 : 4)) Give("在线奖励", online.Reward!);

        Summon(1);
        if (day % 2 == 1) Summon(2);
        if (IsOpen(E_SYSTEM_TYPE.Friend)) Give("友情", E_ITEM_EASY.friendPoint, FriendCoinsPerDay);
        if (IsOpen(E_SYSTEM_TYPE.Search)) Errands();
        Zones();
        if (IsOpen(E_SYSTEM_TYPE.JJC))
        {
            Give("竞技场", cfg.Tables.Rows<IntegralRewardInfo>()[7].dailyRewards.Select(line => new rewardItem(line.itemType, line.itemTypeId, line.count, 0)));
            if (day % 7 == 6)
                foreach (int box in cfg.Numbers(E_GLOBALPAR.竞技场赛季宝箱).Take(5)) Open("竞技场", box);
        }
        if (IsOpen(E_SYSTEM_TYPE.WorldBoss)) FightBoss();

        if (IsOpen(E_SYSTEM_TYPE.Phantom)) Realm(0);
        // Takes the realms of types 1 to 4 in turn, one a day.
        if (IsOpen(E_SYSTEM_TYPE.PhantomOther)) Realm(1 + day % 4);

        Activity(type: 1, E_GLOBALPAR.任务_日常活跃度, E_GLOBALPAR.任务_日常活跃度宝箱);
        if (day % 7 == 6) Activity(type: 2, E_GLOBALPAR.任务_周常活跃度, E_GLOBALPAR.任务_周常活跃度宝箱);
        // Comes last, so that today's summons and new heroes already count for the goals.
        ClaimGoals();
    }

    /// <summary>Two hours of idling at once and the rent, as soon as they are open. Only who never summons has diamonds left for more.</summary>
    private void TakeAtOnce()
    {
        int[] prices = cfg.Numbers(E_GLOBALPAR.快速挂机价格);
        // Goes on from the runs already taken today, so a second call on the same day pays nothing
        // twice.
        for (; IsOpen(E_SYSTEM_TYPE.AfkQuick) && quickRuns < prices.Length; quickRuns++)
        {
            // A price of 0 is a free run for everyone. Breaking here leaves quickRuns as it is, so
            // a later call can still buy the run once there are enough diamonds.
            if (prices[quickRuns] > 0 && (!KeepsFirstHeroes || items.GetValueOrDefault(E_ITEM_EASY.gem) < prices[quickRuns])) break;
            if (prices[quickRuns] > 0) items[E_ITEM_EASY.gem] -= prices[quickRuns];
            BringHome("快速挂机", 120);
        }
        for (; IsOpen(E_SYSTEM_TYPE.Rent) && rents < cfg.Numbers(E_GLOBALPAR.收租功能参数次数)[0]; rents++)
            Give("收租", 1, cfg.Numbers(E_GLOBALPAR.收租功能参数收益)[0] * cfg.mapCfg[Math.Min(Stage, 120)].reward_coin);
    }

    private void Errands()
    {
        // The server offers grades 1 to 6 with these chances.
        int[] chances = [30, 28, 20, 12, 7, 3], boxes = cfg.Numbers(E_GLOBALPAR.探索任务宝箱);
        // Gives the average instead of rolling: the chances add up to 100, so grade 1 opens 5 * 30
        // / 100 = 1.5 boxes a day.
        for (int i = 0; i < 6; i++) Open("探索任务", boxes[i], DispatchesPerDay * chances[i] / 100.0);
    }

    /// <summary>He goes for the boss of whom he gets the most gold.</summary>
    private void FightBoss()
    {
        var rewards = cfg.bossCfg.cfgData.Select(boss => BossRules.RewardsFor(boss, DamageTo(boss)))
            .MaxBy(static rewards => rewards.Find(static reward => reward.id == E_ITEM_EASY.gold)?.count ?? 0)!;
        Give("世界头目", rewards, BossFightsPerDay);
    }

    /// <summary>
    /// The day is the seed, so a fight can be repeated exactly, and all bosses of a day are
    /// compared under the same seed.
    /// </summary>
    private long DamageTo(BossInfo boss)
    {
        var waves = WorldBossLineUp.Of(cfg, boss.enemy_info, boss.boss_id, boss.hp, boss.hp);
        var fight = new Fight(new() { Tables = fights, Own = Team(), Waves = waves, Seed = (ulong)day });
        fight.Start();
        return (long)WorldBossLineUp.Loss(fight.RunToEnd()!, boss.boss_id);
    }

    /// <summary>
    /// Climbs each open zone until a fight is lost, then sweeps the highest stage passed. With 3
    /// stages passed, stages[2] is swept, even if it was first beaten today.
    /// </summary>
    private void Zones()
    {
        foreach (var (kind, stages) in cfg.stuffInfos)
        {
            if (!IsOpen(E_SYSTEM_TYPE.Stuff + (int)kind)) continue;
            int passed = zones.GetValueOrDefault(kind);
            while (passed < stages.Count && Beats(stages[passed].enemy_info)) Open("秘境试炼", stages[passed++].reward);
            zones[kind] = passed;
            if (passed > 0) Open("秘境试炼", stages[passed - 1].reward, SweepsPerZone);
        }
    }

    /// <summary>
    /// The number of chests opened by level id, from 0 to 3.
    /// </summary>
    private readonly Dictionary<int, int> chests = [];

    /// <summary>The chests of a realm's levels, as far as he gets today.</summary>
    private void Realm(int type)
    {
        foreach (var level in cfg.phantomCfg.cfgData.Where(level => level.type == type))
        {
            int opened = chests.GetValueOrDefault(level.id);
            // A level with all three chests opened is passed without a fight and pays nothing
            // more.
            if (opened == 3) continue;
            int waves = WavesBeaten(level.enemy, BattleMode.MaxRoundOf(cfg, E_BATTLE_STAGE.Phantom));
            // Chests 0, 1 and 2 need 6, 9 and 12 waves. With 10 waves the first two open and
            // chests holds 2, so the next day only the third can still pay.
            foreach (var (chest, reward) in new[] { level.reward_6, level.reward_9, level.reward_12 }.Index())
                if (chest >= opened && waves >= 6 + 3 * chest)
                {
                    Give("虚空幻境", rewardItem.Plain(reward));
                    chests[level.id] = chest + 1;
                }
            // Only a level with all 12 waves beaten leads on to the next one.
            if (waves < 12) return;
            Give("虚空幻境", rewardItem.Plain(level.time_reward));
        }
    }

    /// <summary>
    /// Takes every open task of this type as done, and opens each box whose tier the medals of
    /// these tasks reach. The medals are summed anew on each call, not read from what he owns.
    /// </summary>
    private void Activity(int type, E_GLOBALPAR tiers, E_GLOBALPAR boxes)
    {
        if (!IsOpen(E_SYSTEM_TYPE.Task)) return;
        double medals = 0;
        foreach (var task in cfg.taskCfg.getGroup(1)!.Where(task => task.type == type && IsOpen((E_SYSTEM_TYPE)task.function)))
        {
            Give("每日每周任务", task.Reward!);
            medals += task.Reward!.Where(reward => reward.id == E_ITEM_EASY.medal).Sum(reward => reward.count);
        }
        foreach (var (steps, box) in cfg.Numbers(tiers).Zip(cfg.Numbers(boxes)))
            if (medals >= steps) Open("每日每周任务", box);
    }

    /// <summary>Everything that is reached once and rewarded once. Of deeds that he doesn't count he does enough.</summary>
    private void ClaimGoals()
    {
        if (KeepsFirstHeroes) return;
        foreach (var task in cfg.taskCfg.cfgData)
        {
            // Of group 1 only type 3 is claimed here, because Activity pays types 1 and 2 again
            // and again.
            if (claimed.Contains(task.id) || task.groupId is not (1 or 2 or 4 or 8 or 9 or 10) || task.groupId == 1 && task.type != 3) continue;
            // The tens digit of the id is the first day on which the task counts: with a 2 it
            // waits until day is 1. After day 6 the whole group is over.
            if (task.groupId == 10 && (day > 6 || task.id / 10 % 10 > day + 1)) continue;
            if (task.groupId == 4 && !IsOpen(task.id > 600 ? E_SYSTEM_TYPE.Beast : E_SYSTEM_TYPE.Road)) continue;
            // Deeds without a counter are reached up to a target of 15 on the first day, 30 on the
            // second and so on, if their system is open.
            long reached = (E_TASK_TARGET)task.target switch
            {
                E_TASK_TARGET.StoryStage => Stage - 1,
                E_TASK_TARGET.TowerFloor => Floor - 1,
                E_TASK_TARGET.HeroLevel or E_TASK_TARGET.SyncLevel => Levels[0],
                E_TASK_TARGET.HeroStar => Stars.Count(star => star >= task.target_pre2),
                E_TASK_TARGET.HeroCount => copies.Values.Sum(),
                E_TASK_TARGET.Summon => summons,
                _ => task.target_pre1 <= 15 * (day + 1) && IsOpen((E_SYSTEM_TYPE)task.function) ? task.target_pre1 : 0,
            };
            if (reached < task.target_pre1) continue;
            claimed.Add(task.id);
            Give(task.groupId switch { 1 => "主线任务", 2 => "里程碑", 4 => "成长之路与神兽", 8 => "召唤冲榜", 9 => "升星礼", _ => "七日福利" }, task.Reward!);
        }
    }
}
