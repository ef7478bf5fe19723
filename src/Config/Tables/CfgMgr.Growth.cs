namespace Toybox.Config;

public sealed partial class CfgMgr
{
    // What was spent on a hero between a higher state (from) and a lower one (to). The sums include the step that led to the lower state.
    // The client shows refunds and the server grants them, so both must use these methods.

    public int getLvExp(int from, int to) => Levels(from, to).Sum(level => level.item1);
    public int getLvGold(int from, int to) => Levels(from, to).Sum(level => level.coin);
    public int getAdvanceExp(int from, int to) => Ranks(from, to).Sum(rank => rank.item1);
    public int getAdvanceGold(int from, int to) => Ranks(from, to).Sum(rank => rank.coin);
    public int getAdvanceStone(int from, int to) => Ranks(from, to).Sum(rank => rank.item2);

    private IEnumerable<HeroLevelCfg> Levels(int from, int to) =>
        from <= to - 1 ? [] : Enumerable.Range(to - 1, from - to + 1).Select(heroLevelCfg.getItem);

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
            if (count > 0) back.Add(new(1, item, count, 0));
        }
    }

    /// <summary>The advance rank that a level needs.</summary>
    public int getLvNeedAdv(int level) => (heroAdvanceCfg.cfgData.Find(row => row.lv > level)?.id ?? 7) - 1;

    /// <summary>The star that a level needs.</summary>
    public int getLvNeedStar(int level) => (heroStarCfg.cfgData.Find(row => row.lv > level)?.id ?? 16) - 1;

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

        /// <summary>What was spent on a hero between two star counts; heroes of a camp or of any come back as cards.</summary>
        public List<rewardItem> getNeedFromTo(int roleID, int from, int to)
        {
            List<rewardItem> spent = [];
            for (int star = from; star < to; star++)
                foreach (string entry in Entries(getItem(star).costhero))
                {
                    int[] cost = [.. entry.Split('*').Select(PubUtils.ToInt)];
                    (int kind, int id, int count) = (cost[0], cost[1], cost[2]);
                    if (kind == 1) spent.Add(new(2, roleID, count, id));
                    if (kind is not (2 or 3 or 4)) continue;
                    int item = kind switch
                    {
                        2 => CampCard(roleID, id),
                        3 => id switch { 5 => E_ITEM_EASY.all5, 6 => E_ITEM_EASY.all6, _ => E_ITEM_EASY.all9 },
                        _ => id
                    };
                    if (spent.Find(line => line.type == 1 && line.id == item) is { } same) same.count += count;
                    else spent.Add(new(1, item, count, 0));
                }
            return spent;
        }

        private static string[] Entries(string cell) => UsefulStuff.isNotNullCfgValue(cell) ? cell.Split('|') : [];

        private int CampCard(int roleID, int star)
        {
            int five = cfg.roleCfg.getItem(roleID).Camp switch
            {
                RoleCamp.神仙 => E_ITEM_EASY.shen5,
                RoleCamp.妖魔 => E_ITEM_EASY.mo5,
                RoleCamp.凡人 => E_ITEM_EASY.ren5,
                RoleCamp.名士 => E_ITEM_EASY.shi5,
                _ => 0,
            };
            return five == 0 ? E_ITEM_EASY.shen5 : star == 5 ? five : five + 1;
        }
    }
}
