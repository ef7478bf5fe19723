namespace Toybox.Server;

/// <summary>Merging, tempering and remaking runes.</summary>
public sealed class RuneGrowth : Module
{
    private const int Eaten = GearRules.RunesForMerge;

    [Call("rune.MergeRune", Feature = E_SYSTEM_TYPE.RuneMerge)]
    private void Merge(Player player, MergeRequest request)
    {
        var rune = player.Rune(request.runeId);
        Refusal.If(rune.runeId >= GearRules.BestRune, "已经是最高品质");
        Refusal.If(request.costRuneId.Length != Eaten || request.costRuneId.Distinct().Count() != Eaten, $"需要{Eaten}件法宝");
        foreach (string uid in request.costRuneId)
        {
            var eaten = player.Rune(uid);
            Refusal.If(eaten.id == rune.id || eaten.runeId != rune.runeId || eaten.heroId.Length > 0, "这件法宝不能作为材料");
            player.Runes.Remove(uid);
        }
        player.Pay(Tables.runeInfoCfg[rune.runeId].MergeCosts);
        rune.runeId++;
        player.Fill(rune);
        rune.evolve = 0;
        (rune.baseProp3, rune.basePropValue3, rune.rebuildStatus) = (0, 0, null);
        player.CountForTasks(E_TASK_TARGET.MergeRune);
    }

    [Call("rune.EvolveRune", Feature = E_SYSTEM_TYPE.RuneUpgrade)]
    private void Temper(Player player, One request)
    {
        var rune = player.Rune(request.runeId);
        var row = Tables.runeInfoCfg[rune.runeId];
        Refusal.If(rune.evolve >= row.Tempers, "这件法宝不能再淬炼了");
        player.Pay(Tables.TemperCosts(rune));
        Temper(player, rune, row);
        // An open remake offer was already paid for, so it is tempered too.
        if (rune.rebuildStatus != null) Temper(player, rune.rebuildStatus, row);
        player.CountForTasks(E_TASK_TARGET.TemperRune);
    }

    private void Temper(Player player, HttpRuneInfo rune, RuneInfoCfg row)
    {
        switch (rune.evolve++)
        {
            case 0:
                (rune.baseProp3, rune.basePropValue3) = player.Property(row.spPropPool);
                break;
            case 1:
                rune.baseAbility1 = KeepGreatOrDraw(player, rune.baseAbility1, row.firstAbilityPool, rune.baseAbility2);
                break;
            default:
                rune.baseAbility2 = KeepGreatOrDraw(player, rune.baseAbility2, row.secondAbilityPool, rune.baseAbility1);
                break;
        }
    }

    /// <summary>Draws new properties and abilities. They are applied only when the player accepts them.</summary>
    [Call("rune.RebuildRune", Feature = E_SYSTEM_TYPE.RuneRemake)]
    private void Remake(Player player, One request)
    {
        var rune = player.Rune(request.runeId);
        var row = Tables.runeInfoCfg[rune.runeId];
        Refusal.If(row.RemakeCosts.Length == 0, "这件法宝不能重铸");
        player.Pay(row.RemakeCosts);
        var offer = new HttpRuneInfo { id = rune.id, heroId = rune.heroId, runeId = rune.runeId, position = rune.position, evolve = rune.evolve };
        player.Fill(offer);
        if (rune.evolve > 0) (offer.baseProp3, offer.basePropValue3) = player.Property(row.spPropPool);
        if (rune.evolve > 1) offer.baseAbility1 = KeepGreatOrDraw(player, offer.baseAbility1, row.firstAbilityPool, offer.baseAbility2);
        if (rune.evolve > 2) offer.baseAbility2 = KeepGreatOrDraw(player, offer.baseAbility2, row.secondAbilityPool, offer.baseAbility1);
        rune.rebuildStatus = offer;
        player.CountForTasks(E_TASK_TARGET.RemakeRune);
    }

    [Call("rune.ConfirmRebuildRune")]
    private void Confirm(Player player, One request)
    {
        var rune = player.Rune(request.runeId);
        var offer = rune.rebuildStatus ?? throw new Refusal("没有可以保存的重铸结果");
        (rune.baseProp1, rune.basePropValue1) = (offer.baseProp1, offer.basePropValue1);
        (rune.baseProp2, rune.basePropValue2) = (offer.baseProp2, offer.basePropValue2);
        (rune.baseProp3, rune.basePropValue3) = (offer.baseProp3, offer.basePropValue3);
        (rune.baseAbility1, rune.baseAbility2) = (offer.baseAbility1, offer.baseAbility2);
        rune.rebuildStatus = null;
    }

    private int KeepGreatOrDraw(Player player, int ability, string pool, int other) =>
        Tables.IsGreatAbility(ability, other) ? ability : player.Ability(pool, other);

    private sealed record One(string runeId);
    private sealed record MergeRequest(string runeId, string[] costRuneId);
}
