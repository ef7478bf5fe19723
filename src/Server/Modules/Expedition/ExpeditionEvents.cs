namespace Toybox.Server;

/// <summary>Draws the event at a node. Everything is decided here, so the player gets exactly what he was shown.</summary>
internal sealed class ExpeditionEvents(Player player)
{
    private const int Choices = 3;

    // In the table "enemydifficulty", the rows for bosses have the same ids as the others plus 1000.
    private const int BossForce = 1000;

    // A group in the table "enemyskill". Bosses don't need extra skills.
    private const int EliteSkills = 1;

    // The power of the guards as a share of the player's. Wounds don't heal between fights, so a nearly even fight costs a lot.
    private const double FirstShare = .8, SharePerFloor = .02, BossShare = .9;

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
            ExploreMapType.Treasure => Chest(0, "宝箱", "不知是谁落在路边的箱子，锁早就松了。"),
            ExploreMapType.Treasure1 => Chest(1, "可疑的宝箱", "里面有好东西，可机关在滴答作响。打开它，伙伴们可能会受伤，甚至倒下。"),
            _ => Merchant(),
        };
        drawn.nodeId = node.id;
        drawn.type = node.type;
        return drawn;
    }

    /// <summary>Some of the blessings that the party doesn't have yet.</summary>
    public List<int> Blessings() => [.. Some(Tables.Numbers(E_GLOBALPAR.迷城祝福).Except(player.ReadOnly<ExpeditionState>().blessings))];

    private ExploreMonsterInfo Fight(ExploreMapInfo node, string name)
    {
        var kind = (ExploreMapType)node.type;
        int[] guards = Tables.Numbers(E_GLOBALPAR.迷城守卫);
        // Nodes next to each other on a floor should differ, so some use the guards of the floor below.
        int below = node.floor > 0 && kind != ExploreMapType.Boss ? node.id % 2 : 0;
        var row = Tables.enemyCfg[guards[node.floor - below]];
        double share = kind == ExploreMapType.Boss ? BossShare : FirstShare + SharePerFloor * node.floor;
        string lineUp = LineUp(row, kind, Strength.power * share);
        var enemies = Tables.createEnemys(lineUp, out _);
        int loot = Tables.Numbers(E_GLOBALPAR.迷城战利品)[node.floor];
        return new()
        {
            name = name,
            enemyInfo = lineUp,
            bossId = row.bossIndex > 0 ? enemies[row.bossIndex - 1]!.m_roleID : 0,
            allowSkip = kind == ExploreMapType.Monster && node.floor > 0,
            fightRewards = Lines(loot, times: kind == ExploreMapType.Elite ? 2 : 1),
            enemyHp = [.. enemies.Select(enemy => enemy == null ? new() : new ExploreHeroInfo { hp = enemy.totalHp, curHp = -1, alive = true })],
        };
    }

    /// <summary>An enemy line-up that matches a team of this power.</summary>
    private string LineUp(EnemyCfg row, ExploreMapType kind, double power)
    {
        var steps = Tables.globalParCfg[(int)E_GLOBALPAR.迷城守卫强度].parameter.Split('|').Select(step => GlobalParCfg.ToIntArr(step, ':')).ToList();
        int[] match = steps.FindLast(step => step[0] <= power) ?? steps[0];
        var (level, force) = (match[1], match[2]);
        string skills = ByPosition(row, kind == ExploreMapType.Elite ? EliteSkills : 0, boss: 0);
        return $"{row.id}|{skills}|{level}|{ByPosition(row, force, BossForce + force)}";
    }

    private static string ByPosition(EnemyCfg row, int others, int boss) =>
        string.Join(':', Enumerable.Range(1, FieldPlan.Positions).Select(position => position == row.bossIndex ? boss : others));

    private ExploreSurvivorInfo Survivors()
    {
        // The same hero can't be in a line-up twice, so heroes that the party doesn't have are preferred.
        var known = new ExpeditionParty(player).Members.Select(hero => hero.heroId).ToHashSet();
        var rows = Tables.roleCfg.cfgData.Where(row => row.IsHero && row.Quality >= RoleQuality.史诗)
            .OrderBy(row => known.Contains(row.id)).ThenBy(_ => Dice.Next()).Take(Choices);
        return new() { name = "被困的旅人", heros = [.. rows.Select(Survivor)] };
    }

    private HttpRoleInfo Survivor(RoleProperties row)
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

    private ExploreTreasureInfo Chest(int box, string name, string description) =>
        new() { name = name, description = description, allowSkip = true, rewards = Lines(Tables.Numbers(E_GLOBALPAR.迷城宝箱)[box], 1) };

    private ExploreMerchantInfo Merchant()
    {
        int group = Tables.Numbers(E_GLOBALPAR.迷城商人)[0];
        var stock = Some(Tables.shopGroupCfg.cfgData.Where(entry => entry.groupId == group)).Select(entry => Tables.goodsInfoCfg[entry.goodsId]);
        return new() { name = "货郎", allowSkip = true, shop = new() { goods = [.. stock.Select(OnSale)] } };
    }

    private ShopGoodsInfo OnSale(GoodsInfo goods) => new()
    {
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

    private List<HttpResultItem> Lines(int box, int times) =>
        [.. player.Draw(box).Select(reward => player.ToResultItem(new(reward.type, reward.id, reward.count * times, reward.value)))];

    private IEnumerable<T> Some<T>(IEnumerable<T> all) => all.OrderBy(_ => Dice.Next()).Take(Choices);
}
