namespace Toybox.Config;

/// <summary>The costs of upgrading heroes, gear, runes and beasts. The screens show them and the server charges them.</summary>
public static class GrowthCosts
{
    /// <summary>From this level on, an ability of a rune is called great.</summary>
    private const int GreatAbility = 3;

    /// <summary>The first item that the player has too little of; 0 when he has enough of all.</summary>
    public static int FirstMissing(this IEnumerable<(int Item, int Count)> costs, Func<int, long> held) =>
        costs.FirstOrDefault(cost => held(cost.Item) < cost.Count).Item;

    /// <summary>Reads entries of item:count, joined by "|".</summary>
    public static (int Item, int Count)[] Parse(string cell) => UsefulStuff.isNotNullCfgValue(cell)
        ? [.. cell.Split('|').Select(static entry => (UsefulStuff.toCfgInt(entry, 0, ':'), UsefulStuff.toCfgInt(entry, 1, ':')))]
        : [];

    extension(CfgMgr tables)
    {
        /// <summary>Whether the hero needs a higher rank to go beyond this level.</summary>
        public bool NeedsRank(int level, int rank) => rank < tables.heroLevelCfg[level].advance;

        /// <summary>
        /// What is still missing to unlock a rune slot: the level needed for slot 1, the star needed for slot 2; 0 when it is open.
        /// </summary>
        public int RuneSlotNeed(int slot, int level, int star)
        {
            int needed = tables.Numbers(slot == 1 ? E_GLOBALPAR.runeLevel : E_GLOBALPAR.runeStar)[0];
            return (slot == 1 ? level : star) < needed ? needed : 0;
        }

        /// <summary>Whether tempering keeps this ability: it is already great and isn't the same as the rune's other ability.</summary>
        public bool IsGreatAbility(int ability, int other) => tables.runeSkillCfg[ability].lv >= GreatAbility && !tables.isSameSkill(ability, other);

        /// <summary>
        /// The price of tempering a rune: gold, then stones if it needs any. Empty after the last tempering level, and when tempering would change
        /// nothing.
        /// </summary>
        public (int Item, int Count)[] TemperCosts(HttpRuneInfo rune)
        {
            var row = tables.runeInfoCfg[rune.runeId];
            // The first tempering adds a stat, the second improves the first ability, and the third the second one.
            bool isAlreadyGreat = rune.evolve switch
            {
                1 => tables.IsGreatAbility(rune.baseAbility1, rune.baseAbility2),
                2 => tables.IsGreatAbility(rune.baseAbility2, rune.baseAbility1),
                _ => false,
            };
            return isAlreadyGreat || rune.evolve >= row.Tempers
                ? []
                : [Parse(row.upgradeCost)[rune.evolve], .. Parse(row.upgradeStone).Skip(rune.evolve).Take(1)];
        }

        // A missing row has the id 0.
        public bool IsTopLevel(HttpBeastInfo beast) => tables.beastLvCfg[beast.level + 1].id == 0;

        /// <summary>The price of a beast's next level: gold, then eggs. For a beast that isn't awake yet, these are the costs of the first level.</summary>
        public (int Item, int Count)[] BeastCosts(HttpBeastInfo beast)
        {
            var row = tables.beastLvCfg[Math.Max(1, beast.level)];
            int id = beast.beast_id;
            return [(row.getCoinID(id), row.getCoinCount(id)), (row.getExpID(id), row.getExpCount(id))];
        }
    }

    extension(HeroLevelCfg level)
    {
        public (int Item, int Count)[] Costs => [(E_ITEM_EASY.gold, level.coin), (E_ITEM_EASY.heroExp, level.item1)];
    }

    extension(HeroAdvanceCfg rank)
    {
        public (int Item, int Count)[] Costs =>
            Array.FindAll<(int Item, int Count)>([(E_ITEM_EASY.gold, rank.coin), (E_ITEM_EASY.heroExp, rank.item1),
                (E_ITEM_EASY.lvStone, rank.item2)], static cost => cost.Count > 0);
    }

    extension(EquipLvCfg grade)
    {
        // What a rank costs is listed at the rank to reach, everything else at the piece's present rank or star.

        /// <summary>The highest star that the piece can reach at its rank.</summary>
        public int StarCap(HttpEquipInfo piece) => UsefulStuff.toCfgInt(grade.maxStar, piece.advance, ':');
        public int ExpToNextStar(HttpEquipInfo piece) => UsefulStuff.toCfgInt(grade.needExp, piece.star, ':');
        /// <summary>The gold that it costs to give this much experience to a piece.</summary>
        public long FeedGold(long experience) => experience * grade.expChange;

        public bool HasNextRank(HttpEquipInfo piece) => piece.advance + 1 < grade.maxStar.Split(':').Length;
        public int RankGold(HttpEquipInfo piece) => UsefulStuff.toCfgInt(grade.needGold, piece.advance + 1, ':');
        /// <summary>How many copies of the piece the next rank costs.</summary>
        public int RankCopies(HttpEquipInfo piece) => UsefulStuff.toCfgInt(grade.needCount, piece.advance + 1, ':');

        /// <summary>The price of making the piece favour another hero; 0 where that isn't possible.</summary>
        public int RemakeStones(HttpEquipInfo piece) => UsefulStuff.toCfgInt(grade.needCoin, piece.advance, ':');
    }

    extension(HttpEquipInfo piece)
    {
        /// <summary>One of these items can replace all the copies that the next rank costs.</summary>
        // The items for the ranks 1 to 3 have consecutive ids.
        public int RankItem() => E_ITEM_EASY.equipRank1 + piece.advance;

        public bool IsCopyOf(HttpEquipInfo other) => piece.equipmentId == other.equipmentId && piece.exclusive == other.exclusive;
    }

    extension(RuneInfoCfg rune)
    {
        public (int Item, int Count)[] MergeCosts => Parse(rune.mergeCost);
        public (int Item, int Count)[] RemakeCosts => Parse(rune.remakeCost);
        /// <summary>How often a rune of this kind can be tempered.</summary>
        public int Tempers => Parse(rune.upgradeCost).Length;
    }
}
