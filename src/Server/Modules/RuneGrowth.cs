namespace Toybox.Server;

/// <summary>
/// Improving runes. Merging raises their quality, and uses up other runes. Tempering (淬炼, "evolve") adds a property or improves an ability.
/// Remaking draws everything again, and the player can refuse the result.
/// </summary>
public sealed class RuneGrowth : Module
{
    private const int RunesForMerge = GearRules.RunesForMerge;

    [Call("rune.MergeRune", Feature = E_SYSTEM_TYPE.RuneMerge)]
    private void Merge(Player player, MergeRequest request)
    {
        var rune = player.Rune(request.runeId);
        Refusal.If(rune.runeId >= GearRules.BestRune, "已经是最高品质");
        bool isCountRight = request.costRuneId.Length == RunesForMerge && request.costRuneId.Distinct().Count() == RunesForMerge;
        Refusal.If(!isCountRight, $"需要{RunesForMerge}件法宝");
        foreach (string uid in request.costRuneId)
        {
            var material = player.Rune(uid);
            bool isWorn = material.heroId.Length > 0;
            Refusal.If(material.id == rune.id || material.runeId != rune.runeId || isWorn, "这件法宝不能作为材料");
            player.Runes.Remove(uid); // A refusal further down undoes this.
        }
        player.Pay(Tables.runeInfoCfg[rune.runeId].MergeCosts);
        // The next row of the table is the next quality.
        rune.runeId++;
        player.DrawProperties(rune);
        rune.evolve = 0;
        (rune.baseProp3, rune.basePropValue3, rune.rebuildStatus) = (0, 0, null);
        player.CountForTasks(E_TASK_TARGET.MergeRune);
    }

    [Call("rune.EvolveRune", Feature = E_SYSTEM_TYPE.RuneUpgrade)]
    private void Temper(Player player, RuneRequest request)
    {
        var rune = player.Rune(request.runeId);
        var row = Tables.runeInfoCfg[rune.runeId];
        Refusal.If(rune.evolve >= row.Tempers, "这件法宝不能再淬炼了");
        // Free if the ability whose turn it is can't get better.
        player.Pay(Tables.TemperCosts(rune));
        Temper(player, rune, row);
        // An open remake offer was already paid for, so it is tempered too.
        if (rune.rebuildStatus != null) Temper(player, rune.rebuildStatus, row);
        player.CountForTasks(E_TASK_TARGET.TemperRune);
    }

    private void Temper(Player player, HttpRuneInfo rune, RuneInfoCfg row)
    {
        rune.evolve++;
        ApplyTempering(player, rune, row, rune.evolve);
    }

    /// <summary>What a rune gets when it is tempered for the first, second or third time.</summary>
    private void ApplyTempering(Player player, HttpRuneInfo rune, RuneInfoCfg row, int time)
    {
        switch (time)
        {
            case 1:
                (rune.baseProp3, rune.basePropValue3) = player.DrawProperty(row.spPropPool);
                break;
            case 2:
                rune.baseAbility1 = KeepGreatOrDraw(player, rune.baseAbility1, row.firstAbilityPool, rune.baseAbility2);
                break;
            default:
                rune.baseAbility2 = KeepGreatOrDraw(player, rune.baseAbility2, row.secondAbilityPool, rune.baseAbility1);
                break;
        }
    }

    /// <summary>Draws new properties and abilities. They are applied only when the player accepts them.</summary>
    [Call("rune.RebuildRune", Feature = E_SYSTEM_TYPE.RuneRemake)]
    private void Remake(Player player, RuneRequest request)
    {
        var rune = player.Rune(request.runeId);
        var row = Tables.runeInfoCfg[rune.runeId];
        Refusal.If(row.RemakeCosts.Length == 0, "这件法宝不能重铸");
        player.Pay(row.RemakeCosts);
        var offer = new HttpRuneInfo { id = rune.id, heroId = rune.heroId, runeId = rune.runeId, position = rune.position, evolve = rune.evolve };
        player.DrawProperties(offer);
        // The offer is tempered as often as the rune was.
        if (rune.evolve >= 1) ApplyTempering(player, offer, row, time: 1);
        if (rune.evolve >= 2) ApplyTempering(player, offer, row, time: 2);
        if (rune.evolve >= 3) ApplyTempering(player, offer, row, time: 3);
        rune.rebuildStatus = offer;
        player.CountForTasks(E_TASK_TARGET.RemakeRune);
    }

    [Call("rune.ConfirmRebuildRune")]
    private void AcceptRemake(Player player, RuneRequest request)
    {
        var rune = player.Rune(request.runeId);
        var offer = rune.rebuildStatus ?? throw new Refusal("没有可以保存的重铸结果");
        (rune.baseProp1, rune.basePropValue1) = (offer.baseProp1, offer.basePropValue1);
        (rune.baseProp2, rune.basePropValue2) = (offer.baseProp2, offer.basePropValue2);
        (rune.baseProp3, rune.basePropValue3) = (offer.baseProp3, offer.basePropValue3);
        (rune.baseAbility1, rune.baseAbility2) = (offer.baseAbility1, offer.baseAbility2);
        rune.rebuildStatus = null;
    }

    /// <summary>Draws a new ability, unless the rune already has one of the best.</summary>
    private int KeepGreatOrDraw(Player player, int ability, string pool, int otherAbility) =>
        Tables.IsGreatAbility(ability, otherAbility) ? ability : player.DrawAbility(pool, otherAbility);

    private sealed record RuneRequest(string runeId);
    private sealed record MergeRequest(string runeId, string[] costRuneId);
}
