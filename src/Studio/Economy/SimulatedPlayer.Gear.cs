using Toybox.Config;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// Gear and runes of the team.
internal sealed partial class SimulatedPlayer
{
    private static readonly int[] GearStones = [E_ITEM_EASY.equipExp1, E_ITEM_EASY.equipExp2, E_ITEM_EASY.equipExp3];

    private IEnumerable<HttpEquipInfo> WornGear() => Team.SelectMany(hero => hero.equipment).Select(Account.Gear.ReadOnly).OfType<HttpEquipInfo>();
    private IEnumerable<HttpEquipInfo> FreeGear() => Account.Gear.Where(piece => piece.heroId.Length == 0);
    private IEnumerable<HttpRuneInfo> WornRunes() => Team.SelectMany(hero => hero.runes).Select(Account.Runes.ReadOnly).OfType<HttpRuneInfo>();
    private IEnumerable<HttpRuneInfo> FreeRunes() => Account.Runes.Where(rune => rune.heroId.Length == 0);

    private int GradeOf(HttpEquipInfo? piece) => piece == null ? 0 : Tables.equipCfg[piece.equipmentId].lv;
    private static string KeyOf(HttpEquipInfo piece) => piece.id.Length > 0 ? piece.id : $"{piece.equipmentId}";

    private void WearGear()
    {
        Visit(HeroEquip);
        foreach (var hero in Team)
        {
            string[] keys = [.. hero.equipment.Select((worn, slot) => Better(worn, slot + 1))];
            if (!keys.SequenceEqual(hero.equipment)) Tap("hero.UseEquipmentPlus", new { heroUUID = hero.id, equipmentUUIDs = keys });
        }

        string Better(string worn, int position) =>
            FreeGear().Where(piece => piece.position == position).MaxBy(piece => (GradeOf(piece), piece.advance, piece.star)) is { } best
            && GradeOf(best) > GradeOf(Account.Gear.ReadOnly(worn)) ? KeyOf(best) : worn;
    }

    private void RaiseGear()
    {
        if (Visit(EquipUpRank))
            foreach (var piece in WornGear().OrderByDescending(GradeOf).ToList()) RaiseRank(piece);
        if (Visit(EquipUpStar))
            while (WornGear().OrderBy(piece => piece.star).Any(Feed)) { }
        if (Visit(EquipRemake))
            foreach (var piece in WornGear().Where(piece => piece.exclusive > 0).ToList()) Remake(piece);
    }

    private void RaiseRank(HttpEquipInfo piece)
    {
        var grade = GearRules.LevelOf(Tables, piece);
        if (!grade.HasNextRank(piece) || piece.star < grade.StarCap(piece) || !IsWorth([(E_ITEM_EASY.gold, grade.RankGold(piece))], levels: 5))
            return;
        var copies = Singly(FreeGear().Where(other => other.IsCopyOf(piece))).Take(grade.RankCopies(piece)).ToList();
        if (copies.Count == grade.RankCopies(piece)) Tap("hero.EquipmentUpgradeAdvance", Meal(piece, copies, []));
        // These items are too rare to use on gear that will soon be replaced.
        else if (piece.exclusive > 0 && Held(piece.RankItem()) > 0) Tap("hero.EquipmentUpgradeAdvance", new { piece.id });
    }

    /// <summary>Raises a piece by one star, with gear that no hero needs and then with stones.</summary>
    private bool Feed(HttpEquipInfo piece)
    {
        var grade = GearRules.LevelOf(Tables, piece);
        if (piece.star >= grade.StarCap(piece)) return false;
        long needed = grade.ExpToNextStar(piece) - piece.exp, fed = 0;
        int worst = WornGear().Min(GradeOf);

        List<HttpEquipInfo> pieces = [];
        foreach (var scrap in Singly(FreeGear().Where(free => GradeOf(free) < worst || GradeOf(free) == worst && free.exclusive > 0)
            .OrderBy(GradeOf)).TakeWhile(_ => fed < needed))
        {
            pieces.Add(scrap);
            fed += GearRules.FeedExp(Tables, scrap, 1);
        }
        Dictionary<int, long> stones = [];
        foreach (int stone in GearStones.Where(stone => fed < needed && Held(stone) > 0))
        {
            int each = Tables.itemCfg[stone].value1;
            stones[stone] = Math.Min(Held(stone), (needed - fed + each - 1) / each);
            fed += stones[stone] * each;
        }
        if (fed < needed || !IsWorth([(E_ITEM_EASY.gold, (int)grade.FeedGold(fed))], levels: 1.5)) return false;
        Tap("hero.EquipmentAddExp", Meal(piece, pieces, stones));
        return true;
    }

    /// <summary>Remakes the piece until it favours the hero who wears it.</summary>
    private void Remake(HttpEquipInfo piece)
    {
        int heroId = Account.Heroes.ReadOnly(piece.heroId)!.heroId;
        if (piece.exclusive == heroId || GearRules.ExclusiveHeroes(Tables).All(hero => hero.id != heroId)) return;
        if (Held(E_ITEM_EASY.equipRemakeChoose) > 0) Tap("hero.RebuildEquipmentPlus", new { piece.id, heroId });
        while (piece.newExclusive != heroId && Held(E_ITEM_EASY.equipRemakeRnd) >= GearRules.LevelOf(Tables, piece).RemakeStones(piece))
            Tap("hero.RebuildEquipment", new { piece.id });
        if (piece.newExclusive == heroId) Tap("hero.ConfirmRebuildEquipment", new { piece.id });
    }

    private static IEnumerable<HttpEquipInfo> Singly(IEnumerable<HttpEquipInfo> records) =>
        records.SelectMany(record => Enumerable.Repeat(record, record.count));

    private static object Meal(HttpEquipInfo target, List<HttpEquipInfo> pieces, Dictionary<int, long> stones) => new
    {
        target.id,
        costEquipment = pieces.Where(piece => piece.id.Length > 0).Select(piece => piece.id),
        costEquipmentType = pieces.Where(piece => piece.id.Length == 0).CountBy(KeyOf).ToDictionary(),
        costItem = stones,
    };

    private void RaiseRunes()
    {
        if (Visit(RuneMerge))
            while (WornRunes().Concat(FreeRunes()).Any(Merge)) { }
        if (Visit(RuneGrowth))
            foreach (var hero in Team)
                foreach (int position in new[] { 1, 2 }.Where(slot => Tables.RuneSlotNeed(slot, hero.level, hero.star) == 0))
                    if (FreeRunes().MaxBy(WorthOf) is { } best && WorthOf(best) > WorthOf(Account.Runes.ReadOnly(hero.runes[position - 1])))
                        Tap("rune.UseRune", new { heroId = hero.id, runeId = best.id, position });
        if (Visit(RuneUpgrade))
            foreach (var rune in WornRunes().ToList())
                if (rune.evolve < Tables.runeInfoCfg[rune.runeId].Tempers && IsWorth(Tables.TemperCosts(rune), levels: 4))
                    Tap("rune.EvolveRune", new { runeId = rune.id });
    }

    private double WorthOf(HttpRuneInfo? rune) => rune == null ? 0 : new RuneInfo(rune, Tables).calCE();

    private bool Merge(HttpRuneInfo rune)
    {
        string[] eaten = [.. FreeRunes().Where(other => other.runeId == rune.runeId && other != rune)
            .Take(GearRules.RunesForMerge).Select(other => other.id)];
        if (rune.runeId >= GearRules.BestRune || eaten.Length < GearRules.RunesForMerge
            || !IsWorth(Tables.runeInfoCfg[rune.runeId].MergeCosts, levels: 4))
            return false;
        Tap("rune.MergeRune", new { runeId = rune.id, costRuneId = eaten });
        return true;
    }
}
