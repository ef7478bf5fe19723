namespace Toybox.Config;

// Rules for items, equipment, runes, reward boxes and shops.
internal sealed partial class TableRules
{
    /// <summary>The ids of items that the code names, most of them in <see cref="E_ITEM_EASY"/>.</summary>
    private static readonly int[] ItemsInCode =
        [1, 2, 3, 4, 5, 6, 7, 8, 11, 12, 201, 202, 204, 207, 210, 211, 212, 213, 216, 217, 218, 219, 222, 223, 224, 225, 228, 229, 231,
            408, 409, 410, 650];

    private void Items()
    {
        Needs(cfg.itemCfg, "item", "code names it", ItemsInCode);
        Needs(cfg.itemCfg, "item", "it stands for a hero in star costs", Enumerable.Range(E_ITEM_EASY.all5, E_ITEM_EASY.ren6 - E_ITEM_EASY.all5 + 1));
        // Without rune 1: the item that would stand for it, 231, is something else.
        Needs(cfg.itemCfg, "item", "the tip of a rune shows it", cfg.runeInfoCfg.cfgDic.Keys.Where(rune => rune > 1).Select(rune => RuneTips + rune));
        Needs(cfg.itemCfg, "item", "the tip of a piece of equipment shows it", cfg.equipCfg.cfgDic.Keys.Select(equip => EquipmentTips + equip));

        // Star and camp of the cards 801 to 811. Camp 4 comes before camp 3.
        (int star, int camp)[] cards = [(5, 0), (6, 0), (9, 0), (5, 1), (6, 1), (5, 2), (6, 2), (5, 4), (6, 4), (5, 3), (6, 3)];
        foreach (var item in cfg.itemCfg.cfgData)
        {
            if (item.id >= 800)
            {
                if (item.id is < 801 or > 811) Report("item", item.id, "id", item.id, "must be below 800: larger ones are shown as hero cards");
                else if ((item.value1, item.value2) != cards[item.id - 801])
                    Report("item", item.id, "value1", $"{item.value1}, {item.value2}", $"are not star and camp of this card, {cards[item.id - 801]}");
                continue;
            }
            string? reason = item.itemType switch
            {
                >= E_ItemType.小时礼包3 and <= E_ItemType.随机英雄碎片7 => index.FindMistake("rewardbox", $"{item.value1}"),
                E_ItemType.天赋书9 => index.FindMistake("runeSkill", $"{item.value1}"),
                _ => null,
            };
            if (reason is not null) Report("item", item.id, "value1", item.value1, reason);
            bool isShard = item.itemType is E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7;
            if (isShard && item.value2 < 1) Report("item", item.id, "value2", item.value2, "is not the number of shards that make a hero");
            if (item.id is >= E_ITEM_EASY.equipExp1 and <= E_ITEM_EASY.equipExp3 && item.value1 < 1)
                Report("item", item.id, "value1", item.value1, "is not the experience that it gives to equipment");
        }
    }

    private void Equipment()
    {
        foreach (var grade in cfg.equipLvCfg.cfgData)
        {
            for (int type = 1; type <= 4; type++)
                if (!cfg.equipCfg.cfgData.Exists(equip => equip.lv == grade.id && equip.type == type))
                    Report("equip", "-", "type", type, $"has no piece of grade {grade.id}");

            int ranks = Count(grade.maxStar, ':');
            if (ranks == 0 && grade.maxStar != "0")
                Report("equipLv", grade.id, "maxStar", grade.maxStar, "is empty; write 0 for a grade that doesn't grow");
            if (ranks == 0) continue;
            int[] stars = [.. grade.maxStar.Split(':').Select(PubUtils.ToInt)];
            if (ranks > 4) Report("equipLv", grade.id, "maxStar", grade.maxStar, "has more than three ranks, for which there are stones");
            if (!stars.SequenceEqual(stars.Order())) Report("equipLv", grade.id, "maxStar", grade.maxStar, "must rise");
            if (stars[^1] > Count(grade.needExp, ':') || grade.needExp.Split(':').Any(exp => PubUtils.ToInt(exp) <= 0))
                Report("equipLv", grade.id, "needExp", grade.needExp, $"needs an experience above 0 for each of the {stars[^1]} stars");
            bool hasNoRankToReach = ranks == 1 && Count(grade.needCount, ':') == 0;
            if (hasNoRankToReach) continue;
            foreach (var (column, cell) in new[] { ("needCount", grade.needCount), ("needGold", grade.needGold), ("needCoin", grade.needCoin) })
                if (Count(cell, ':') != ranks) Report("equipLv", grade.id, column, cell, $"needs {ranks} entries, like maxStar");
            if (grade.needCoin.Split(':').Any(coins => coins == "0")) Report("equipLv", grade.id, "needCoin", grade.needCoin, "makes a remake free");
        }
        foreach (var equip in cfg.equipCfg.cfgData)
        {
            if (equip.id > 24) Report("equip", equip.id, "id", equip.id, "is beyond 24, where the tips of equipment end");
            int stats = Count(equip.baseProp, '|');
            if (stats > 3) Report("equip", equip.id, "baseProp", equip.baseProp, "has more than three main stats");
            if (Count(equip.advanceAdd, '|') < Math.Min(stats, 2))
                Report("equip", equip.id, "advanceAdd", equip.advanceAdd,
                    "has no factor for the second main stat, which would be 0 from the first rank on");
        }
    }

    private void Runes()
    {
        if (!cfg.runeInfoCfg.cfgData.Select(rune => rune.id).SequenceEqual(Enumerable.Range(1, 6)))
            Report("runeInfo", "-", "id", "", "must be 1 to 6, the qualities of runes");
        foreach (var rune in cfg.runeInfoCfg.cfgData)
        {
            int levels = Count(rune.upgradeCost, '|');
            if (levels > 3 || levels != Count(rune.upgradeStone, '|'))
                Report("runeInfo", rune.id, "upgradeStone", rune.upgradeStone, "and upgradeCost need the same number of levels, 3 at most");
            if (levels > 0 && rune.upgradeCost.Split('|').Any(cost => !cost.StartsWith("1:", StringComparison.Ordinal)))
                Report("runeInfo", rune.id, "upgradeCost", rune.upgradeCost, "must be gold: the screen sends players to its sources");
            if (levels > 1 && IsAllGreat(rune.baseAbilityPool1))
                Report("runeInfo", rune.id, "baseAbilityPool1", rune.baseAbilityPool1, "is all great, so the second temper would change nothing");
            if (levels > 2 && IsAllGreat(rune.baseAbilityPool2))
                Report("runeInfo", rune.id, "baseAbilityPool2", rune.baseAbilityPool2, "is all great, so the third temper would change nothing");
            if (Count(rune.remakeCost, '|') > 3)
                Report("runeInfo", rune.id, "remakeCost", rune.remakeCost, "has more than the three parts that the screen shows");
        }

        bool IsAllGreat(string pool) => pool.Split('|').Select(PubUtils.ToInt).All(ability => cfg.IsGreatAbility(ability, other: 0));

        Needs(cfg.runeSkillCfg, "runeSkill", "the screen of talents lists 1 to 48", Enumerable.Range(1, TalentRules.LastTalent));
        foreach (var ability in cfg.runeSkillCfg.cfgData)
        {
            if (ability.nextId > 0 && cfg.runeSkillCfg[ability.nextId].lv != ability.lv + 1)
                Report("runeSkill", ability.id, "nextId", ability.nextId, "is not the same one level higher");
            if (ability.id > TalentRules.LastTalent) continue;
            if (ability.lv != 1) Report("runeSkill", ability.id, "lv", ability.lv, "must be 1: ids 1 to 48 are talents as they are learnt");
            if (cfg.itemCfg[ability.itemId] is not { itemType: E_ItemType.天赋书9 } book || book.value1 != ability.id)
                Report("runeSkill", ability.id, "itemId", ability.itemId, "is no talent book (type 9) whose value1 is this talent");
        }
        if (!cfg.runeSkillCfg.cfgData.Exists(ability => ability.id > TalentRules.LastTalent && ability.lv == 3))
            Report("runeSkill", "-", "lv", 3, "has no rune ability; the list of abilities opens there");
    }

    private void Boxes()
    {
        foreach (var box in cfg.rewardBoxCfg.cfgData)
        {
            int entries = Count(box.random_reward, '|');
            if (box.reward.Length == 0 && entries == 0) Report("rewardbox", box.id, "reward", "", "is empty, and so is random_reward");
            if (entries != Count(box.weight, '|'))
                Report("rewardbox", box.id, "weight", box.weight, $"needs one weight for each of the {entries} random entries");
            if (entries > 0 && (box.count < 1 || box.isnolike == 1 && box.count > entries))
                Report("rewardbox", box.id, "count", box.count, "can't be drawn from the random entries");
            if (Contains(box, box.id, seen: [])) Report("rewardbox", box.id, "reward", box.reward, "leads back to this box");
        }

        // Also looks into the boxes that are inside.
        bool Contains(RewardBoxCfg box, int wanted, HashSet<int> seen) => $"{box.reward}|{box.random_reward}".Split('|')
            .Where(entry => entry.StartsWith("4:", StringComparison.Ordinal)).Select(entry => UsefulStuff.toCfgInt(entry, 1, ':'))
            .Any(inner => inner == wanted || seen.Add(inner) && Contains(cfg.rewardBoxCfg[inner], wanted, seen));
    }

    private void Shops()
    {
        Needs(cfg.Shops, "shop", "code opens it", [(int)ShopType.SpecialOffers, (int)ShopType.RechargeGift,
            .. Enumerable.Range((int)ShopType.Mysterious, 8), (int)ShopType.Growth]);
        foreach (var shop in cfg.Shops.cfgData)
        {
            if (shop.shopType != shop.id) Report("shop", shop.id, "shopType", shop.shopType, "must be the id");
            if (Count(shop.coin, '|') > 2) Report("shop", shop.id, "coin", shop.coin, "has more than the two currencies that the window shows");
        }
        if (cfg.goodsInfoCfg[ShopRules.SummonTicket].item is not { type: 1, id: 204 })
            Report("shopGoods", ShopRules.SummonTicket, "goodsId", "", "must be the summon ticket (item 204), which the summoning screen offers");
        foreach (var goods in cfg.goodsInfoCfg.cfgData)
            if (goods.item is not { count: > 0 } item) Report("shopGoods", goods.id, "goodsNum", "", "is missing");
            else if (index.FindRewardMistake($"{item.type}:{item.id}:{item.count}") is { } reason) Report("shopGoods", goods.id, "goodsId", item.id, reason);

        // The screen of growth gifts shows the contents of a box, and the player level that opens it.
        foreach (string group in cfg.Shops[(int)ShopType.Growth].shopGroupId.Split('|'))
            foreach (var row in cfg.shopGroupCfg.cfgData.Where(row => $"{row.groupId}" == group))
                if (cfg.goodsInfoCfg[row.goodsId] is not { item.type: 4, unlock: 1, unlockpre: > 0 })
                    Report("shopGoods", row.goodsId, "goodsType", "", "is a growth gift: it needs a box (4), unlock 1 and the player level");
    }
}
