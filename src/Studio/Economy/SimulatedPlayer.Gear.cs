using Toybox.Config;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// How the simulated player improves the gear and runes of his team. An upgrade is worth its gold if a certain number of hero levels ("heroLevels")
// cost as much.
internal sealed partial class SimulatedPlayer
{
    /// <summary>Items that give experience to gear.</summary>
    private static readonly int[] GearStones = [E_ITEM_EASY.equipExp1, E_ITEM_EASY.equipExp2, E_ITEM_EASY.equipExp3];

    private IEnumerable<HttpEquipInfo> WornGear() => Team.SelectMany(hero => hero.equipment).Select(Account.Gear.ReadOnly).OfType<HttpEquipInfo>();
    private IEnumerable<HttpEquipInfo> FreeGear() => Account.Gear.Where(piece => piece.heroId.Length == 0);
    private IEnumerable<HttpRuneInfo> WornRunes() => Team.SelectMany(hero => hero.runes).Select(Account.Runes.ReadOnly).OfType<HttpRuneInfo>();
    private IEnumerable<HttpRuneInfo> FreeRunes() => Account.Runes.Where(rune => rune.heroId.Length == 0);

    private int GradeOf(HttpEquipInfo? piece) => piece == null ? 0 : Tables.equipCfg[piece.equipmentId].lv;

    /// <summary>The name of a piece in calls. Unchanged pieces of the same row are one record with a count, and have no id of their own.</summary>
    private static string KeyOf(HttpEquipInfo piece) => piece.id.Length > 0 ? piece.id : $"{piece.equipmentId}";

    private void WearGear()
    {
        Visit(HeroEquip);
        foreach (var hero in Team)
        {
            // Positions count from 1.
            string[] keys = [.. hero.equipment.Select((worn, index) => BestFor(position: index + 1, worn))];
            if (!keys.SequenceEqual(hero.equipment)) Tap("hero.UseEquipmentPlus", new { heroUUID = hero.id, equipmentUUIDs = keys });
        }

        // The piece that the hero wears, unless there is a free one of a higher grade.
        string BestFor(int position, string worn)
        {
            var bestFree = FreeGear().Where(piece => piece.position == position).MaxBy(piece => (GradeOf(piece), piece.advance, piece.star));
            return GradeOf(bestFree) > GradeOf(Account.Gear.ReadOnly(worn)) ? KeyOf(bestFree!) : worn;
        }
    }

    private void RaiseGear()
    {
        if (Visit(EquipUpRank))
            foreach (var piece in WornGear().OrderByDescending(GradeOf).ToList()) RaiseRank(piece);
        if (Visit(EquipUpStar))
            // Feeds one piece after another, until none can be fed.
            while (WornGear().OrderBy(piece => piece.star).Any(RaiseGearStar)) { }
        if (Visit(EquipRemake))
            foreach (var piece in WornGear().Where(piece => piece.exclusive > 0).ToList()) Remake(piece);
    }

    private void RaiseRank(HttpEquipInfo piece)
    {
        var grade = GearRules.LevelOf(Tables, piece);
        if (!grade.HasNextRank(piece) || piece.star < grade.StarCap(piece) || !IsWorth([(E_ITEM_EASY.gold, grade.RankGold(piece))], heroLevels: 5))
            return;
        var copies = Singly(FreeGear().Where(other => other.IsCopyOf(piece))).Take(grade.RankCopies(piece)).ToList();
        if (copies.Count == grade.RankCopies(piece)) Tap("hero.EquipmentUpgradeAdvance", UpgradeRequest(piece, copies, stones: []));
        // Another item replaces the copies. It is too rare for gear that will soon be replaced.
        else if (piece.exclusive > 0 && Held(piece.RankItem()) > 0) Tap("hero.EquipmentUpgradeAdvance", new { piece.id });
    }

    /// <summary>
    /// Raises a piece by one star, with gear that no hero needs and then with stones. Returns false if that isn't possible or too expensive.
    /// </summary>
    private bool RaiseGearStar(HttpEquipInfo piece)
    {
        var grade = GearRules.LevelOf(Tables, piece);
        if (piece.star >= grade.StarCap(piece)) return false;
        long neededExp = grade.ExpToNextStar(piece) - piece.exp, exp = 0;

        int worstWornGrade = WornGear().Min(GradeOf);
        // Plain pieces of the worst worn grade are kept, because a higher rank costs such copies.
        bool IsUseless(HttpEquipInfo free) => GradeOf(free) < worstWornGrade || GradeOf(free) == worstWornGrade && free.exclusive > 0;
        List<HttpEquipInfo> pieces = [];
        foreach (var useless in Singly(FreeGear().Where(IsUseless).OrderBy(GradeOf)))
        {
            if (exp >= neededExp) break;
            pieces.Add(useless);
            exp += GearRules.FeedExp(Tables, useless, count: 1);
        }
        Dictionary<int, long> stones = [];
        foreach (int stone in GearStones.Where(stone => Held(stone) > 0))
        {
            if (exp >= neededExp) break;
            int expOfStone = Tables.itemCfg[stone].value1;
            long count = (neededExp - exp + expOfStone - 1) / expOfStone; // rounded up
            stones[stone] = Math.Min(Held(stone), count);
            exp += stones[stone] * expOfStone;
        }
        if (exp < neededExp || !IsWorth([(E_ITEM_EASY.gold, (int)grade.FeedGold(exp))], heroLevels: 1.5)) return false;
        Tap("hero.EquipmentAddExp", UpgradeRequest(piece, pieces, stones));
        return true;
    }

    /// <summary>Remakes the piece until it favours the hero who wears it. The player must then confirm the new hero.</summary>
    private void Remake(HttpEquipInfo piece)
    {
        int heroId = Account.Heroes.ReadOnly(piece.heroId)!.heroId;
        if (piece.exclusive == heroId || GearRules.ExclusiveHeroes(Tables).All(hero => hero.id != heroId)) return;
        if (Held(E_ITEM_EASY.equipRemakeChoose) > 0) Tap("hero.RebuildEquipmentPlus", new { piece.id, heroId });
        while (piece.newExclusive != heroId && Held(E_ITEM_EASY.equipRemakeRnd) >= GearRules.LevelOf(Tables, piece).RemakeStones(piece))
            Tap("hero.RebuildEquipment", new { piece.id });
        if (piece.newExclusive == heroId) Tap("hero.ConfirmRebuildEquipment", new { piece.id });
    }

    /// <summary>Repeats each record as often as the player has this piece.</summary>
    private static IEnumerable<HttpEquipInfo> Singly(IEnumerable<HttpEquipInfo> records) =>
        records.SelectMany(record => Enumerable.Repeat(record, record.count));

    /// <summary>The request to upgrade a piece with other pieces and stones.</summary>
    private static object UpgradeRequest(HttpEquipInfo target, List<HttpEquipInfo> pieces, Dictionary<int, long> stones) => new
    {
        target.id,
        costEquipment = pieces.Where(piece => piece.id.Length > 0).Select(piece => piece.id),
        costEquipmentType = pieces.Where(piece => piece.id.Length == 0).CountBy(KeyOf).ToDictionary(),
        costItem = stones,
    };

    private void RaiseRunes()
    {
        if (Visit(RuneMerge))
            // Merges one rune after another, until none can be merged.
            while (WornRunes().Concat(FreeRunes()).Any(Merge)) { }
        if (Visit(RuneGrowth))
            foreach (var hero in Team) WearRunes(hero);
        if (Visit(RuneUpgrade))
            foreach (var rune in WornRunes().ToList())
                if (rune.evolve < Tables.runeInfoCfg[rune.runeId].Tempers && IsWorth(Tables.TemperCosts(rune), heroLevels: 4))
                    Tap("rune.EvolveRune", new { runeId = rune.id });
    }

    private void WearRunes(HttpRoleInfo hero)
    {
        var openSlots = new[] { 1, 2 }.Where(slot => Tables.RuneSlotNeed(slot, hero.level, hero.star) == 0);
        foreach (int position in openSlots)
        {
            var worn = Account.Runes.ReadOnly(hero.runes[position - 1]);
            var bestFree = FreeRunes().MaxBy(PowerOf);
            if (PowerOf(bestFree) > PowerOf(worn)) Tap("rune.UseRune", new { heroId = hero.id, runeId = bestFree!.id, position });
        }
    }

    private double PowerOf(HttpRuneInfo? rune) => rune == null ? 0 : new RuneInfo(rune, Tables).calCE();

    /// <summary>Uses up free runes of the same kind to make a better one. Returns false if that isn't possible or too expensive.</summary>
    private bool Merge(HttpRuneInfo rune)
    {
        string[] material = [.. FreeRunes().Where(other => other.runeId == rune.runeId && other != rune)
            .Take(GearRules.RunesForMerge).Select(other => other.id)];
        if (rune.runeId >= GearRules.BestRune || material.Length < GearRules.RunesForMerge) return false;
        if (!IsWorth(Tables.runeInfoCfg[rune.runeId].MergeCosts, heroLevels: 4)) return false;
        Tap("rune.MergeRune", new { runeId = rune.id, costRuneId = material });
        return true;
    }
}
