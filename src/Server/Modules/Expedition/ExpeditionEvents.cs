namespace Toybox.Server;

/// <summary>Draws what waits at a node. All of it is decided here, so the player gets exactly what he was shown.</summary>
internal sealed class ExpeditionEvents(Player player)
{
    private const int Choices = 3, FirstHeroId = 10001;

    // Rows of "enemydifficulty" that name a strength in percent; a boss has the same rows 1000 higher.
    private const int WeakestForce = 20, StrongestForce = 995, BossForce = 1000;

    // A group of "enemyskill". Bosses are tough by themselves.
    private const int EliteSkills = 1;

    // The enemies' might by the player's. Wounds stay, so each fight is far from even.
    private const double FirstShare = .26, SharePerFloor = .035, EliteFactor = 1.35, BossShare = .95;

    // Might says nothing of skills: young heroes have few, and veterans the best.
    private const double YoungFactor = .45, GrownLevel = 40, VeteranFactor = 1.55, VeteranLevel = 160;

    private CfgMgr Tables => player.World.Tables;
    private Dice Dice => player.World.Dice;
    private TeamStrength Strength => player.Look<ExpeditionState>().strength;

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
            ExploreMapType.Treasure1 => Chest(1, "可疑的宝箱", "东西不少，可箱子里有机关在滴答作响。打开它，伙伴们可能会受伤，甚至倒下。"),
            _ => Merchant(),
        };
        drawn.nodeId = node.id;
        drawn.type = node.type;
        return drawn;
    }

    /// <summary>Some of the blessings that the party doesn't have yet.</summary>
    public List<int> Blessings() => [.. Some(Tables.Numbers(E_GLOBALPAR.迷城祝福).Except(player.Look<ExpeditionState>().blessings))];

    private ExploreMonsterInfo Fight(ExploreMapInfo node, string name)
    {
        var kind = (ExploreMapType)node.type;
        int[] guards = Tables.Numbers(E_GLOBALPAR.迷城守卫);
        // Neighbours on a floor differ: some are the guards of the floor below.
        int below = node.floor > 0 && kind != ExploreMapType.Boss ? node.id % 2 : 0;
        var row = Tables.enemyCfg[guards[node.floor - below]];
        double share = kind == ExploreMapType.Boss ? BossShare : FirstShare + SharePerFloor * node.floor;
        if (kind == ExploreMapType.Elite) share *= EliteFactor;
        share *= SkillFactor(Strength.level);
        string lineUp = LineUp(row, kind, Strength.might * share);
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

    private static double SkillFactor(int level) => level < GrownLevel
        ? double.Lerp(YoungFactor, 1, level / GrownLevel)
        : double.Lerp(1, VeteranFactor, Math.Min(1, (level - GrownLevel) / (VeteranLevel - GrownLevel)));

    /// <summary>The weakest form of a line-up that has the wanted might.</summary>
    private string LineUp(EnemyCfg row, ExploreMapType kind, double might)
    {
        int level = Tables.enemyPropCfg.cfgData.Last(known => known.id <= Strength.level).id;
        string skills = ByPosition(row, kind == ExploreMapType.Elite ? EliteSkills : 0, boss: 0);
        string lineUp = "";
        foreach (var force in Tables.enemyDifficultCfg.cfgData.Where(force => force.id is >= WeakestForce and <= StrongestForce))
        {
            lineUp = $"{row.id}|{skills}|{level}|{ByPosition(row, force.id, BossForce + force.id)}";
            if (TeamStrength.MightOf([.. Tables.createEnemys(lineUp, out _).OfType<RoleInfo>()]) >= might) break;
        }
        return lineUp;
    }

    private static string ByPosition(EnemyCfg row, int others, int boss) =>
        string.Join(':', Enumerable.Range(1, FieldPlan.Positions).Select(position => position == row.bossIndex ? boss : others));

    private ExploreSurvivorInfo Survivors()
    {
        // Two of the same hero can't fight side by side, so strangers come first.
        var known = new ExpeditionParty(player).Members.Select(hero => hero.heroId).ToHashSet();
        var rows = Tables.roleCfg.cfgData.Where(row => row.id >= FirstHeroId && row.Quality >= RoleQuality.史诗)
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
        [.. player.Draw(box).Select(reward => player.Line(new(reward.type, reward.id, reward.count * times, reward.value)))];

    private IEnumerable<T> Some<T>(IEnumerable<T> all) => all.OrderBy(_ => Dice.Next()).Take(Choices);
}
