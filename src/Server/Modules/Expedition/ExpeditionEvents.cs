namespace Toybox.Server;

/// <summary>
/// Draws the event at a node of the expedition: enemies, rewards, goods. Everything is decided here, so the player gets exactly what he was
/// shown.
/// </summary>
internal sealed class ExpeditionEvents(Player player)
{
    /// <summary>How many blessings, survivors or goods the player can choose from.</summary>
    private const int Choices = 3;

    /// <summary>In the table "enemydifficulty", the rows for bosses have the same ids as the others plus 1000.</summary>
    private const int BossDifficulty = 1000;

    /// <summary>A group in the table "enemyskill". Bosses don't need extra skills.</summary>
    private const int EliteSkills = 1;

    /// <summary>The power of the guards as a share of the player's. Wounds don't heal between fights, so a nearly even fight costs a lot.</summary>
    private const double FirstShare = .8, SharePerFloor = .02, BossShare = .9;

    /// <summary>The current health of an enemy before his first fight.</summary>
    private const int Unhurt = -1;

    private CfgMgr Tables => player.World.Tables;
    private Dice Dice => player.World.Dice;
    private TeamStrength Strength => player.ReadOnly<ExpeditionState>().strength;

    public ExploreNodeInfo Draw(ExploreMapInfo node)
    {
        var drawn = (ExploreMapType)node.type switch
        {
            ExploreMapType.Monster => Fight(node, "守卫"),
            ExploreMapType.Elite => Fight(node, "精英守卫"),
            ExploreMapType.Boss => Fight(node, "迷城首领"),
            ExploreMapType.Camo => Survivors(),
            ExploreMapType.Hospital => new ExploreNodeInfo { name = "医馆" },
            ExploreMapType.Cemetery => new ExploreNodeInfo { name = "还魂台" },
            ExploreMapType.Treasure => Chest(index: 0, "宝箱", "不知是谁落在路边的箱子，锁早就松了。"),
            ExploreMapType.Treasure1 => Chest(index: 1, "可疑的宝箱", "里面有好东西，可机关在滴答作响。打开它，伙伴们可能会受伤，甚至倒下。"),
            _ => Merchant(),
        };
        drawn.nodeId = node.id;
        drawn.type = node.type;
        return drawn;
    }

    /// <summary>Some of the blessings that the party doesn't have yet.</summary>
    public List<int> DrawBlessings() => [.. DrawChoices(Tables.Numbers(E_GLOBALPAR.迷城祝福).Except(player.ReadOnly<ExpeditionState>().blessings))];

    private ExploreMonsterInfo Fight(ExploreMapInfo node, string name)
    {
        var kind = (ExploreMapType)node.type;
        bool isBoss = kind == ExploreMapType.Boss;
        // The enemies of each floor, as rows of the table "enemy".
        int[] guards = Tables.Numbers(E_GLOBALPAR.迷城守卫);
        // Nodes next to each other on a floor should differ, so every second one uses the guards of the floor below.
        bool usesFloorBelow = node.floor > 0 && !isBoss && node.id % 2 == 1;
        var row = Tables.enemyCfg[guards[usesFloorBelow ? node.floor - 1 : node.floor]];
        double share = isBoss ? BossShare : FirstShare + SharePerFloor * node.floor;
        string lineUp = LineUpCell(row, kind, Strength.power * share);
        var enemies = Tables.createEnemys(lineUp, out _);
        int rewardBox = Tables.Numbers(E_GLOBALPAR.迷城战利品)[node.floor];
        return new()
        {
            name = name,
            enemyInfo = lineUp,
            bossId = row.bossIndex > 0 ? enemies[row.bossIndex - 1]!.m_roleID : 0,
            // Every run begins with a fight, so the guards on the first floor can't be skipped.
            allowSkip = kind == ExploreMapType.Monster && node.floor > 0,
            fightRewards = DrawRewards(rewardBox, times: kind == ExploreMapType.Elite ? 2 : 1),
            enemyHp = [.. enemies.Select(enemy => enemy == null ? new() : new ExploreHeroInfo { hp = enemy.totalHp, curHp = Unhurt, alive = true })],
        };
    }

    /// <summary>An enemy line-up that matches a team of this power, written like the cells of the story's table.</summary>
    private string LineUpCell(EnemyCfg row, ExploreMapType kind, double power)
    {
        // A step is written as power:level:difficulty. From this power of the player's team on, the enemies have this level and difficulty.
        var steps = Tables.globalParCfg[(int)E_GLOBALPAR.迷城守卫强度].parameter.Split('|').Select(step => GlobalParCfg.ToIntArr(step, ':')).ToList();
        int[] step = steps.FindLast(step => step[0] <= power) ?? steps[0];
        var (level, difficulty) = (step[1], step[2]);
        string skills = ByPosition(row, boss: 0, others: kind == ExploreMapType.Elite ? EliteSkills : 0);
        string difficulties = ByPosition(row, boss: BossDifficulty + difficulty, others: difficulty);
        return $"{row.id}|{skills}|{level}|{difficulties}";
    }

    /// <summary>One number for each position of the line-up.</summary>
    private static string ByPosition(EnemyCfg row, int boss, int others) =>
        string.Join(':', Enumerable.Range(1, FieldPlan.Positions).Select(position => position == row.bossIndex ? boss : others));

    private ExploreSurvivorInfo Survivors()
    {
        // The same hero can't be in a line-up twice, so heroes that the party doesn't have are preferred.
        var heroesInParty = new ExpeditionParty(player).Members.Select(hero => hero.heroId).ToHashSet();
        var goodHeroes = Tables.roleCfg.cfgData.Where(row => row.IsHero && row.Quality >= RoleQuality.史诗);
        var rows = goodHeroes.OrderBy(row => heroesInParty.Contains(row.id)).ThenBy(_ => Dice.Next()).Take(Choices);
        return new() { name = "被困的旅人", heros = [.. rows.Select(NewSurvivor)] };
    }

    /// <summary>A hero who is as strong as the player's own.</summary>
    private HttpRoleInfo NewSurvivor(RoleProperties row)
    {
        var hero = new HttpRoleInfo
        {
            id = player.NewUid(), heroId = row.id, name = row.name, quality = (int)row.Quality, camp = (int)row.Camp, job = (int)row.Type,
            level = Strength.level, star = Math.Max(row.star, Strength.star), advance = Tables.getLvNeedAdv(Strength.level),
            equipments = [], runesDetail = [],
        };
        hero.CE = (int)new RoleInfo(hero, player, Tables).roleCE;
        return hero;
    }

    /// <param name="index">The place of the chest's reward box in the table "globalPar".</param>
    private ExploreTreasureInfo Chest(int index, string name, string description) => new()
    {
        name = name, description = description, allowSkip = true, rewards = DrawRewards(Tables.Numbers(E_GLOBALPAR.迷城宝箱)[index], times: 1),
    };

    private ExploreMerchantInfo Merchant()
    {
        int group = Tables.Numbers(E_GLOBALPAR.迷城商人)[0];
        var entries = DrawChoices(Tables.shopGroupCfg.cfgData.Where(entry => entry.groupId == group));
        var goods = entries.Select(entry => Tables.goodsInfoCfg[entry.goodsId]);
        return new() { name = "货郎", allowSkip = true, shop = new() { goods = [.. goods.Select(DescribeGoods)] } };
    }

    private ShopGoodsInfo DescribeGoods(GoodsInfo goods) => new()
    {
        // The discount is what the player pays, in percent of the full price.
        goodsId = goods.id, limitCount = 1, unlocked = true, discount = 100,
        price =
        [
            new()
            {
                coinId = goods.exchangeId, coinName = Tables.itemCfg[goods.exchangeId].name,
                price = goods.exchangeCount, originalPrice = goods.exchangeCount,
            },
        ],
    };

    /// <summary>Draws the contents of a reward box, and multiplies them.</summary>
    private List<HttpResultItem> DrawRewards(int box, int times) =>
        [.. player.Draw(box).Select(reward => player.ToResultItem(new(reward.type, reward.id, reward.count * times, reward.value)))];

    private IEnumerable<T> DrawChoices<T>(IEnumerable<T> all) => all.OrderBy(_ => Dice.Next()).Take(Choices);
}
