/*
 * Keeps the books of what the model player owns and turns it into a team. Give and Open call each
 * other until packs and boxes have become items, hero copies and gear. Grow then spends tickets,
 * picks the team and works out stars, levels and gear in that order, since each build needs all
 * three. Levels and part of the gear are paid from Earned, the sum of all income, and not from the
 * balance in items, so they are worked out afresh each time and nothing is deducted for them.
 */
using Toybox.Battle;
using Toybox.Config;

namespace Toybox.Studio;

/// <summary>What he owns, and how strong it makes his five best heroes.</summary>
internal sealed partial class ModelPlayer
{
    /// <summary>
    /// Shares of all gold ever earned that go into levels and gear, and the share of the spare
    /// heroes that can really be fed to others.
    /// </summary>
    private const double GoldForLevels = 0.7, GoldForGear = 0.15, FodderInUse = 0.7;
    /// <summary>
    /// Hero types in the order of their places in the team.
    /// </summary>
    private static readonly int[] FrontFirst = [2, 1, 3, 4];

    /// <summary>
    /// What is left of each item. Fractions are normal, because most random rewards are booked as
    /// averages.
    /// </summary>
    private readonly Dictionary<int, double> items = [];
    private readonly Dictionary<int, int> copies = [];
    /// <summary>
    /// Pieces by equipment id. Ids 1 to 24 are four kinds in turn, so the same kind comes again
    /// every 4 ids.
    /// </summary>
    private readonly double[] gear = new double[25];
    private int summons;
    private int[] team = [];
    private FighterBuild?[] builds = [];

    /// <summary>
    /// All income by source and item. Spending doesn't lower it.
    /// </summary>
    private readonly Dictionary<(string Source, int Item), double> Earned = [];

    /// <summary>
    /// These run parallel to team: the same index means the same hero. The single 1 stands in until
    /// the first Grow.
    /// </summary>
    private int[] Levels = [1], Stars = [1];
    private int Power, GearGrade, GearStar;

    private double Total(int item) => Earned.Where(entry => entry.Key.Item == item).Sum(entry => entry.Value);

    // ---- Rewards ----

    private void Give(string source, IEnumerable<rewardItem> rewards, double times = 1)
    {
        foreach (var reward in rewards)
            switch (reward.Type)
            {
                case rewardItem.RewardType.道具1: Give(source, reward.id, reward.count * times); break;
                // Only whole heroes count, so a fraction is dropped here, while items and gear
                // keep theirs.
                case rewardItem.RewardType.英雄2: copies[reward.id] = copies.GetValueOrDefault(reward.id) + (int)(reward.count * times); break;
                case rewardItem.RewardType.装备3: gear[reward.id] += reward.count * times; break;
                case rewardItem.RewardType.礼包4: Open(source, reward.id, reward.count * times); break;
            }
    }

    private void Give(string source, int item, double count)
    {
        if (count <= 0) return;
        // Booked before a pack is opened, so both the pack and its contents appear under the
        // source.
        Earned[(source, item)] = Earned.GetValueOrDefault((source, item)) + count;
        var row = cfg.itemCfg[item];
        if (item == E_ITEM_EASY.playerExp) Experience(source, count);
        else if (row.itemType is E_ItemType.小时礼包3 or E_ItemType.奖励礼包4 or E_ItemType.自选礼包5) Open(source, row.value1, count);
        else items[item] = items.GetValueOrDefault(item) + count;
        if (row.itemType is E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 && items[item] >= row.value2)
        {
            // The shards are paid before the box opens, because Open comes back to Give and must
            // find the new balance.
            items[item] -= row.value2;
            Open(source, row.value1);
        }
    }

    private double experience;

    private void Experience(string source, double count)
    {
        experience += count;
        // One gift can raise several levels: 250 points against needs of 100 and 120 give two
        // levels and leave 30. It ends at a level that needs nothing or has no successor.
        while (cfg.playerLevelCfg[PlayerLevel].exp is > 0 and var needed && experience >= needed && cfg.playerLevelCfg[PlayerLevel + 1].id > 0)
        {
            experience -= needed;
            Give("玩家升级", E_ITEM_EASY.gem, cfg.playerLevelCfg[++PlayerLevel].reward);
        }
    }

    /// <summary>
    /// Gives the fixed content, then the random one. Heroes are rolled one by one, for whole boxes
    /// only, since a team needs real heroes. Anything else is given as its average: 2 boxes with 3
    /// draws and a weight of 25 in 100 bring 1.5 times the reward.
    /// </summary>
    private void Open(string source, int box, double times = 1)
    {
        var row = cfg.rewardBoxCfg[box];
        Give(source, rewardItem.Plain(row.reward), times);
        var chances = rewardItem.Plain(row.random_reward);
        if (chances.Count == 0 || row.count == 0) return;
        int[] weights = [.. row.weight.Split('|').Select(int.Parse)];
        double all = weights.Sum();
        if (chances[0].Type == rewardItem.RewardType.英雄2)
            for (int i = 0; i < (int)times; i++)
            {
                // Takes the weights off the roll until it falls below zero: with weights 10 and
                // 30, a roll of 15 becomes 5, then -25, and picks the second. The roll must be
                // less than the sum, or the index runs past the end.
                int roll = dice.Range(0, (int)all), at = 0;
                while ((roll -= weights[at]) >= 0) at++;
                Give(source, [chances[at]]);
            }
        else
            for (int i = 0; i < chances.Count; i++) Give(source, [chances[i]], times * row.count * weights[i] / all);
    }

    /// <summary>
    /// Takes no ticket. BuyAndSummon deducts its own, and the daily summons are free.
    /// </summary>
    private void Summon(int pool)
    {
        summons++;
        Open("召唤", cfg.drawCfg[pool].box);
    }

    // ---- Growth ----

    private void Grow()
    {
        // Comes first, so that new heroes can join the team. In the ranking below, 8 copies add
        // 0.9 and 16 copies 1.2, so only many copies outweigh a step in quality.
        if (!KeepsFirstHeroes) BuyAndSummon();

        // Two damage dealers, a guard, a healer and whoever is the best of the rest.
        var ranked = copies.Keys.OrderByDescending(hero => (int)cfg.roleCfg[hero].Quality + 0.3 * Math.Log2(copies[hero])).ToList();
        var chosen = ranked.GroupBy(hero => cfg.roleCfg[hero].Type).Select(job => job.First()).ToList();
        team = [.. chosen.Concat(ranked.Except(chosen)).Take(5).OrderBy(hero => Array.IndexOf(FrontFirst, (int)cfg.roleCfg[hero].Type))];
        Stars = RaiseStars();
        int level = AffordableLevel();
        // The stars of a hero cap his level, so Stars must be known before.
        Levels = [.. Stars.Select(star => Math.Min(level, cfg.heroStarCfg[star].lv))];
        // Notes when each average level was first reached, including levels that were jumped over:
        // from 9 to 12 it adds 12, 11 and 10 and stops at the 9 already there. Average throws on
        // an empty team, so he must own a hero by now.
        for (int reached = (int)Levels.Average(); reached > 0 && LevelAt.TryAdd(reached, Now); reached--) { }
        var worn = Gear();
        builds = [.. team.Select((hero, i) => Build(hero, i, worn))];
        Power = (int)builds.Sum(build => build!.Info!.roleCE);
    }

    /// <summary>Diamonds become tickets, tickets heroes.</summary>
    private void BuyAndSummon()
    {
        // Buys whole tickets only; the remaining diamonds stay for another day.
        double bought = Math.Floor(items.GetValueOrDefault(E_ITEM_EASY.gem) / cfg.goodsInfoCfg[120101].exchangeCount);
        items[E_ITEM_EASY.gem] = items.GetValueOrDefault(E_ITEM_EASY.gem) - bought * cfg.goodsInfoCfg[120101].exchangeCount;
        items[204] = items.GetValueOrDefault(204) + bought;
        // Reads the balance again before each summon, so tickets won on the way are used too.
        foreach (int pool in new[] { 1, 2, 3, 4 })
            for (int ticket = cfg.drawCfg[pool].item; items.GetValueOrDefault(ticket) >= 1 && (pool < 3 || IsOpen(E_SYSTEM_TYPE.Summon + pool)); items[ticket]--) Summon(pool == 4 ? 4 + dice.Range(0, 4) : pool);
    }

    /// <summary>
    /// The hero at a place wears the piece at the same place of each kind, so with too few pieces
    /// the last heroes go without. The ids are filled up to four slots.
    /// </summary>
    private FighterBuild Build(int hero, int place, List<HttpEquipInfo>[] worn)
    {
        var record = new HttpRoleInfo { id = "hero", heroId = hero, level = Levels[place], star = Stars[place], advance = cfg.getLvNeedAdv(Levels[place]) };
        record.equipments = [.. worn.Select(type => type.ElementAtOrDefault(place)).OfType<HttpEquipInfo>()];
        record.equipment = [.. record.equipments.Select(piece => piece.id), .. Enumerable.Repeat("", 4 - record.equipments.Count)];
        return FighterBuild.Of(new RoleInfo(record, null, cfg));
    }

    private LineUpOnField Team() => LineUpOnField.ByPosition(builds, formation: 0);

    /// <summary>Copies of a hero up to five stars, and how many heroes of five stars everything beyond that eats.</summary>
    private int[] RaiseStars()
    {
        // Each star up to the fifth doubles the copies: a hero who starts with 3 stars needs 2 for
        // the fourth and 4 for the fifth.
        int CopiesFor(int hero, int star) => 1 << Math.Max(0, Math.Min(star, 5) - cfg.roleCfg[hero].star);
        double Eaten(int star) => star <= 5 ? 1 : Eaten(star - 1) + Costs(star - 1).Sum(cost => cost[2] * (cost[0] == 1 ? 1 : Eaten(cost[1])));
        // Copies of the hero himself, at five stars, eaten on the way to this star. It must not be
        // asked for fewer than 5 stars, since Range throws on a negative count.
        int Same(int star) => Enumerable.Range(5, star - 5).Sum(step => Costs(step).Where(cost => cost[0] == 1).Sum(cost => cost[2]));
        int[][] Costs(int star) => [.. cfg.heroStarCfg[star].costhero.Split('|').Select(cost => cost.Split('*').Select(int.Parse).ToArray()).Where(cost => cost.Length == 3)];

        if (KeepsFirstHeroes) return [.. team.Select(hero => cfg.roleCfg[hero].star)];
        // Counts whole five-star heroes outside the team: 9 copies of a hero who needs 4 make 2.
        // Each card counts as one more.
        double fodder = copies.Where(hero => !team.Contains(hero.Key)).Sum(hero => Math.Floor((double)hero.Value / CopiesFor(hero.Key, 5)))
            + new[] { 801, 804, 806, 808, 810 }.Sum(card => items.GetValueOrDefault(card));
        fodder *= FodderInUse;
        int[] stars = [.. team.Select(hero => cfg.roleCfg[hero].star)];
        while (true)
        {
            int best = -1;
            // The hero with the fewest stars goes first, and if he can't rise the next one is
            // tried. Each round raises one star or ends the search.
            foreach (int i in Enumerable.Range(0, team.Length).OrderBy(i => stars[i]))
            {
                int next = stars[i] + 1, has = copies[team[i]];
                if (next > 15) continue;
                // Beyond five stars his own copies must cover himself and all copies eaten so far:
                // with 4 copies for five stars and 2 eaten, that is 12. The fodder pays only for
                // the other heroes of this step.
                bool fits = next <= 5
                    ? has >= CopiesFor(team[i], next)
                    : has >= CopiesFor(team[i], 5) * (1 + Same(next)) && fodder >= Eaten(next) - Eaten(next - 1) - Same(next) + Same(next - 1);
                if (!fits) continue;
                best = i;
                break;
            }
            if (best < 0) return stars;
            stars[best]++;
            // Must take off just what the check above asked for. The team shares the fodder, while
            // own copies are compared with the full need each time and so aren't deducted.
            if (stars[best] > 5) fodder -= Eaten(stars[best]) - Eaten(stars[best] - 1) - Same(stars[best]) + Same(stars[best] - 1);
        }
    }

    /// <summary>The level that five heroes reach with everything that he ever got, since heroes give back what they ate.</summary>
    private int AffordableLevel()
    {
        double gold = (KeepsFirstHeroes ? 1 : GoldForLevels) * Total(E_ITEM_EASY.gold) / 5, exp = Total(E_ITEM_EASY.heroExp) / 5, stones = Total(E_ITEM_EASY.lvStone) / 5;
        int level = 1;
        while (cfg.heroLevelCfg[level + 1].id > 0 && level < 255)
        {
            var row = cfg.heroLevelCfg[level];
            gold -= row.coin;
            exp -= row.item1;
            // The level where a new rank begins also costs the price of that rank.
            if (cfg.getLvNeedAdv(level) > cfg.getLvNeedAdv(level - 1))
            {
                var rank = cfg.heroAdvanceCfg[cfg.getLvNeedAdv(level)];
                gold -= rank.coin;
                exp -= rank.item1;
                stones -= rank.item2;
            }
            // Leaves before counting the level that can't be paid: 100 gold against costs of 60
            // and 70 ends at level 2.
            if (gold < 0 || exp < 0 || stones < 0) break;
            level++;
        }
        return level;
    }

    /// <summary>The five best pieces of each kind, with the stars that the rest of the gear and the stones feed them.</summary>
    private List<HttpEquipInfo>[] Gear()
    {
        double food = new[] { 217, 218, 219 }.Sum(stone => items.GetValueOrDefault(stone) * cfg.itemCfg[stone].value1);
        var worn = new List<HttpEquipInfo>[4];
        for (int type = 0; type < 4; type++)
        {
            worn[type] = [];
            // Goes from the best grade down: kind 0 takes ids 21, 17, 13, 9, 5 and 1.
            for (int row = 21 + type; row > 0; row -= 4)
            {
                int wear = Math.Min((int)gear[row], 5 - worn[type].Count);
                for (int i = 0; i < wear; i++) worn[type].Add(new() { id = $"{type}/{worn[type].Count}", heroId = "hero", equipmentId = row });
                // Whatever isn't worn becomes food, fractions too: of 2.6 pieces with 2 worn, 0.6
                // is fed.
                food += (gear[row] - wear) * cfg.equipLvCfg[cfg.equipCfg[row].lv].eExp;
            }
        }
        double gold = GoldForGear * Total(E_ITEM_EASY.gold);
        var all = worn.SelectMany(type => type).ToList();
        GearGrade = all.Count == 0 ? 0 : (int)Math.Round(all.Average(piece => cfg.equipCfg[piece.equipmentId].lv));
        if (KeepsFirstHeroes) return worn;
        // Raises all pieces by one star per round, so they grow evenly. When food or gold runs out
        // in the middle of a round, GearStar is the number of full rounds, though some pieces
        // already have one star more.
        for (GearStar = 0; GearStar < 15; GearStar++)
        {
            bool fed = false;
            foreach (var piece in all)
            {
                var grade = cfg.equipLvCfg[cfg.equipCfg[piece.equipmentId].lv];
                // A piece at the cap of its grade stays behind and is skipped in all later rounds.
                if (piece.star != GearStar || piece.star >= int.Parse(grade.maxStar.Split(':')[0])) continue;
                int needed = int.Parse(grade.needExp.Split(':')[piece.star]);
                if (needed > food || needed * grade.expChange > gold) return worn;
                food -= needed;
                gold -= needed * grade.expChange;
                piece.star++;
                fed = true;
            }
            // No piece could rise, so all are at their caps and further rounds would change
            // nothing.
            if (!fed) break;
        }
        return worn;
    }
}
