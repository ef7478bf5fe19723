namespace Toybox.Server;

/// <summary>The gear and runes of a player as lists, and those of a new account.</summary>
public sealed class GearLists : Module
{
    /// <summary>A row of the table "runeInfo".</summary>
    private const int SimplestRune = 1;

    /// <summary>A new player gets the simplest piece for each slot, and two runes.</summary>
    public override void NewAccount(Player player)
    {
        foreach (var rowsOfSlot in Tables.equipCfg.cfgData.GroupBy(row => row.type))
        {
            var simplest = rowsOfSlot.OrderBy(row => row.lv).ThenBy(row => row.id).First();
            player.AddGear(simplest.id, count: 1);
        }
        if (World.Settings.Tutorial) return;
        player.AddRune(SimplestRune);
        player.AddRune(SimplestRune);
    }

    /// <summary>
    /// Exclusive gear is stronger on one hero. Accounts from older versions may have such pieces without a hero, which could never be
    /// remade, so they get one.
    /// </summary>
    public override void NewDay(Player player)
    {
        var withoutHero = player.Gear.Where(piece => piece.exclusive == 0 && Tables.equipCfg[piece.equipmentId].suitBox > 0);
        foreach (var piece in withoutHero.ToList())
        {
            bool isStack = piece.id.Length == 0;
            if (!isStack)
            {
                player.Piece(piece.id).exclusive = player.DrawExclusiveHero();
                continue;
            }
            // Adding the pieces again gives each one a hero.
            int count = piece.count;
            player.TakeFromStack(piece.equipmentId, count);
            player.AddGear(piece.equipmentId, count);
        }
    }

    [Call("hero.PlayerEquipment")]
    private List<HttpEquipInfo> Gear(Player player) => [.. player.Gear];

    [Call("rune.PlayerRune")]
    private List<HttpRuneInfo> Runes(Player player) => [.. player.Runes];

    [Call("rune.PlayerRuneById")]
    private HttpRuneInfo Rune(Player player, RuneRequest request) => player.Runes.ReadOnly(request.runeId) ?? throw new Refusal("没有这件法宝");

    private sealed record RuneRequest(string runeId);
}

// Taking off gear, and new runes.
public sealed partial class Player
{
    /// <summary>Takes a piece off its hero. If it was never upgraded, it goes back to its stack.</summary>
    internal void TakeOff(HttpEquipInfo piece)
    {
        if (Heroes.Find(piece.heroId) is { } wearer) wearer.equipment[piece.position - 1] = "";
        piece.heroId = "";
        bool isUpgraded = piece.star > 0 || piece.advance > 0 || piece.exp > 0;
        bool isExclusive = piece.exclusive > 0 || piece.newExclusive > 0;
        if (isUpgraded || isExclusive) return;
        Gear.Remove(piece.id);
        AddGear(piece.equipmentId, 1);
    }

    /// <summary>Draws the hero on whom an exclusive piece is stronger.</summary>
    internal int DrawExclusiveHero(int except = 0)
    {
        var heroes = GearRules.ExclusiveHeroes(World.Tables).Where(hero => hero.id != except).ToList();
        return heroes[World.Dice.Range(0, heroes.Count)].id;
    }

    /// <summary>Adds a new rune that nobody wears, with properties and abilities drawn from the pools of its table row.</summary>
    public HttpRuneInfo AddRune(int runeId)
    {
        var row = World.Tables.runeInfoCfg[runeId];
        if (row.id == 0) throw new InvalidOperationException($"There is no rune {runeId}.");
        var rune = new HttpRuneInfo { id = NewUid(), runeId = runeId };
        DrawProperties(rune);
        Runes.Add(rune.id, rune);
        return rune;
    }

    /// <summary>Draws the properties and abilities that a new rune of this quality has.</summary>
    internal void DrawProperties(HttpRuneInfo rune)
    {
        var row = World.Tables.runeInfoCfg[rune.runeId];
        (rune.baseProp1, rune.basePropValue1) = DrawProperty(row.basePropPool1);
        (rune.baseProp2, rune.basePropValue2) = DrawProperty(row.basePropPool2);
        rune.baseAbility1 = DrawAbility(row.baseAbilityPool1, otherAbility: 0);
        rune.baseAbility2 = DrawAbility(row.baseAbilityPool2, rune.baseAbility1);
    }

    /// <summary>
    /// Draws one property from a pool. The pool is a reward box: a reward's id is the property, its count the value. 0 when the pool is
    /// empty.
    /// </summary>
    internal (int Property, int Value) DrawProperty(int pool) => Draw(pool) is [var drawn, ..] ? (drawn.id, (int)drawn.count) : default;

    /// <summary>
    /// Draws one ability from a table cell that lists rows of "runeSkill", weighted by their chances; 0 when there is none. The rune's
    /// other ability is excluded at every level, because a hero can have an ability only once.
    /// </summary>
    internal int DrawAbility(string pool, int otherAbility)
    {
        if (string.IsNullOrEmpty(pool)) return 0;
        var ids = pool.Split('|').Select(PubUtils.ToInt).Where(id => !World.Tables.isSameSkill(id, otherAbility)).ToList();
        if (ids.Count == 0) return 0;
        var chances = ids.ConvertAll(id => World.Tables.runeSkillCfg[id].chance);
        return ids[Pick(chances)];
    }
}
