namespace Toybox.Config;

// What levels, ranks and stars of heroes need, cost and add.
public sealed partial class CfgMgr
{
    // What was spent on a hero between a higher state (from) and a lower one (to). The sums include the step that led to the lower state:
    // down to rank 1, the price of rank 1 comes back too, so the hero must be left without a rank. The client shows refunds and the server
    // grants them, so both must use these methods.

    public int getLvExp(int from, int to) => Levels(from, to).Sum(level => level.item1);
    public int getLvGold(int from, int to) => Levels(from, to).Sum(level => level.coin);
    public int getAdvanceExp(int from, int to) => Ranks(from, to).Sum(rank => rank.item1);
    public int getAdvanceGold(int from, int to) => Ranks(from, to).Sum(rank => rank.coin);
    public int getAdvanceStone(int from, int to) => Ranks(from, to).Sum(rank => rank.item2);

    // Each row has the price of the step to the next level, so the step that led to level "to" is in the row before.
    private IEnumerable<HeroLevelCfg> Levels(int from, int to) =>
        from < to ? [] : Enumerable.Range(to - 1, from - to + 1).Select(heroLevelCfg.getItem);

    private IEnumerable<HeroAdvanceCfg> Ranks(int from, int to) => heroAdvanceCfg.cfgData.Skip(to - 1).Where(rank => rank.id <= from);

    /// <summary>The refund of a reset.</summary>
    public List<rewardItem> getLvRewards(int fromLv, int fromAdv, int toLv, int toAdv)
    {
        List<rewardItem> back = [];
        Add(E_ITEM_EASY.gold, getAdvanceGold(fromAdv, toAdv) + getLvGold(fromLv, toLv));
        Add(E_ITEM_EASY.heroExp, getAdvanceExp(fromAdv, toAdv) + getLvExp(fromLv, toLv));
        Add(E_ITEM_EASY.lvStone, getAdvanceStone(fromAdv, toAdv));
        return back;

        void Add(int item, int count)
        {
            if (count > 0) back.Add(new((int)rewardItem.RewardType.道具1, item, count, _value: 0));
        }
    }

    /// <summary>The advance rank that a level needs.</summary>
    // It is one below the first rank that only higher levels need.
    public int getLvNeedAdv(int level) => (heroAdvanceCfg.cfgData.Find(row => row.lv > level)?.id ?? HighestRank + 1) - 1;

    /// <summary>The highest star whose level cap this level has reached. Enemies get it.</summary>
    public int getLvNeedStar(int level) => (heroStarCfg.cfgData.Find(row => row.lv > level)?.id ?? HighestStar + 1) - 1;

    // What the highest levels need, for which no row with a higher level follows.
    private const int HighestRank = 6, HighestStar = 15;

    /// <summary>The star table. For an unknown star it returns the first row.</summary>
    public sealed class CHeroStarCfg(List<HeroStarCfg> rows, CfgMgr cfg) : ConfigBase<HeroStarCfg>(rows)
    {
        public override HeroStarCfg getItem(int _id) => cfgDic.TryGetValue(_id, out var row) ? row : cfgData[0];

        // The factors on a hero's growth at this number of stars.
        public float getStarAtkAdd(int star) => Factor(star, row => row.atk);
        public float getStarHpAdd(int star) => Factor(star, row => row.hp);
        public float getStarDefAdd(int star) => Factor(star, row => row.def);
        public float getStarSpdAdd(int star) => Factor(star, row => row.spd);

        private float Factor(int star, Func<HeroStarCfg, float> percent)
        {
            float sum = 100;
            foreach (var row in cfgData)
            {
                if (row.id > star) break;
                sum += percent(row);
            }
            return sum / 100;
        }

        /// <summary>
        /// What was spent on a hero between two star counts. For spent heroes of one camp or of any camp, it lists the cards that can replace
        /// them.
        /// </summary>
        public List<rewardItem> getNeedFromTo(int roleID, int from, int to)
        {
            List<rewardItem> spent = [];
            for (int star = from; star < to; star++)
                foreach (string entry in Entries(getItem(star).costhero))
                {
                    int[] cost = [.. entry.Split('*').Select(PubUtils.ToInt)];
                    // For heroes, the id is the number of their stars.
                    var (kind, id, count) = ((CostKind)cost[0], cost[1], cost[2]);
                    switch (kind)
                    {
                        case CostKind.SameHero:
                            spent.Add(new((int)rewardItem.RewardType.英雄2, roleID, count, _value: id));
                            break;
                        case CostKind.SameCamp:
                            AddItem(CampCard(roleID, star: id), count);
                            break;
                        case CostKind.AnyHero:
                            AddItem(id switch { 5 => E_ITEM_EASY.all5, 6 => E_ITEM_EASY.all6, _ => E_ITEM_EASY.all9 }, count);
                            break;
                        case CostKind.Item:
                            AddItem(id, count);
                            break;
                    }
                }
            return spent;

            void AddItem(int item, int count)
            {
                if (spent.Find(line => line.Type == rewardItem.RewardType.道具1 && line.id == item) is { } same) same.count += count;
                else spent.Add(new((int)rewardItem.RewardType.道具1, item, count, _value: 0));
            }
        }

        private static string[] Entries(string cell) => UsefulStuff.isNotNullCfgValue(cell) ? cell.Split('|') : [];

        private int CampCard(int roleID, int star)
        {
            int fiveStarCard = cfg.roleCfg.getItem(roleID).Camp switch
            {
                RoleCamp.神仙 => E_ITEM_EASY.shen5,
                RoleCamp.妖魔 => E_ITEM_EASY.mo5,
                RoleCamp.凡人 => E_ITEM_EASY.ren5,
                RoleCamp.名士 => E_ITEM_EASY.shi5,
                _ => 0,
            };
            // Only a hero who isn't in the table has no camp.
            if (fiveStarCard == 0) return E_ITEM_EASY.shen5;
            // The card for a hero with six stars has the next id.
            return star == 5 ? fiveStarCard : fiveStarCard + 1;
        }
    }
}
