namespace Toybox.Server;

public sealed class GearLists : Module
{
    /// <summary>A new player gets the simplest piece for each slot, and two runes.</summary>
    public override void NewAccount(Player player)
    {
        foreach (var slot in Tables.equipCfg.cfgData.GroupBy(row => row.type)) player.AddGear(slot.MinBy(row => (row.lv, row.id))!.id, 1);
        if (World.Settings.Tutorial) return;
        player.AddRune(1);
        player.AddRune(1);
    }

    /// <summary>Accounts from older versions may have pieces of the best grades that favour no hero, and so could never be remade.</summary>
    public override void NewDay(Player player)
    {
        foreach (var piece in player.Gear.Where(piece => piece.exclusive == 0 && Tables.equipCfg[piece.equipmentId].suitBox > 0).ToList())
        {
            if (piece.id.Length > 0)
            {
                player.Piece(piece.id).exclusive = player.DrawExclusiveHero();
                continue;
            }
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
    private HttpRuneInfo Rune(Player player, RuneId request) => player.Runes.ReadOnly(request.runeId) ?? throw new Refusal("没有这件法宝");

    private sealed record RuneId(string runeId);
}

public sealed partial class Player
{
    /// <summary>Takes a piece off its hero. If it was never upgraded, it goes back to its stack.</summary>
    internal void TakeOff(HttpEquipInfo piece)
    {
        if (Heroes.Find(piece.heroId) is { } wearer) wearer.equipment[piece.position - 1] = "";
        piece.heroId = "";
        if (piece.star + piece.advance + piece.exp + piece.exclusive + piece.newExclusive > 0) return;
        Gear.Remove(piece.id);
        AddGear(piece.equipmentId, 1);
    }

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
        Fill(rune);
        Runes.Add(rune.id, rune);
        return rune;
    }

    /// <summary>Draws the properties and abilities that a rune of this quality is made with.</summary>
    internal void Fill(HttpRuneInfo rune)
    {
        var row = World.Tables.runeInfoCfg[rune.runeId];
        (rune.baseProp1, rune.basePropValue1) = Property(row.basePropPool1);
        (rune.baseProp2, rune.basePropValue2) = Property(row.basePropPool2);
        rune.baseAbility1 = Ability(row.baseAbilityPool1, other: 0);
        rune.baseAbility2 = Ability(row.baseAbilityPool2, rune.baseAbility1);
    }

    /// <summary>One property from a pool, which is a reward box.</summary>
    internal (int Property, int Value) Property(int pool) => Draw(pool) is [var drawn, ..] ? (drawn.id, (int)drawn.count) : default;

    /// <summary>
    /// Draws one ability from a table cell that lists rows of "runeSkill", weighted by their chances; 0 when there is none. The rune's
    /// other ability is excluded at every level, because a hero can have an ability only once.
    /// </summary>
    internal int Ability(string pool, int other)
    {
        if (string.IsNullOrEmpty(pool)) return 0;
        var ids = pool.Split('|').Select(PubUtils.ToInt).Where(id => !World.Tables.isSameSkill(id, other)).ToList();
        return ids.Count == 0 ? 0 : ids[Pick([.. ids.Select(id => World.Tables.runeSkillCfg[id].chance)])];
    }
}
