using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_ITEM_EASY;

namespace Toybox.Studio;

// Shops, the bag and the summoning hall.
internal sealed partial class SimulatedPlayer
{
    /// <summary>The diamonds that the player keeps for quick idle rewards, hero resets and room for heroes.</summary>
    private const int GemReserve = 300, Bargain = 70;

    private int shoppedOn;

    /// <summary>Runs once a day. The remaining diamonds are spent on tickets.</summary>
    private void Shop()
    {
        if (!Visit(E_SYSTEM_TYPE.Shop) || shoppedOn == Account.Today) return;
        shoppedOn = Account.Today;
        var shops = Read<List<ShopInfo>>("shop.ShopById", new { id = Tables.Shops.cfgData.Select(shop => shop.id) });
        foreach (var shop in shops.Where(shop => Visit(ShopRules.FeatureOf(shop.id))))
            // The most expensive goods come first. Otherwise the player would never save up for them.
            foreach (var goods in shop.goods.Where(goods => goods.unlocked && goods.RemainingCount() > 0)
                .OrderByDescending(goods => goods.Price().price).Where(Wants))
                Buy(shop.id, goods);

        Visit(E_SYSTEM_TYPE.Shop2);
        var store = shops.Find(shop => shop.id == (int)ShopType.department)!;
        Buy(store.id, store.goods.Find(goods => goods.goodsId == ShopRules.SummonTicket)!);
    }

    private void Buy(int shopId, ShopGoodsInfo goods)
    {
        var price = goods.Price();
        long count = price.price == 0 ? goods.RemainingCount() : Math.Min(goods.RemainingCount(), Budget(price.coinId) / price.price);
        // The packs of an event are listed on days on which they aren't sold, too.
        if (count > 0) TryTap("shop.Buy", new { shopId, goods.goodsId, count });
    }

    private long Budget(int coin) => coin switch
    {
        gem => Held(gem) - GemReserve,
        gold => Held(gold) / 10,
        _ => Held(coin),
    };

    private bool Wants(ShopGoodsInfo goods)
    {
        var price = goods.Price();
        var thing = Tables.goodsInfoCfg[goods.goodsId].item!;
        if (price.price == 0) return true;
        if (price.price > Budget(price.coinId)) return false;
        if (price.coinId == gem) return goods.discount <= Bargain || thing.Type == rewardItem.RewardType.礼包4;
        // The player keeps at most three purchases of a material in stock.
        return Held(thing.id) < 3 * thing.count || Tables.itemCfg[thing.id].itemType != E_ItemType.材料2;
    }

    private void OpenBag()
    {
        Visit(E_SYSTEM_TYPE.Inventory);
        foreach (var (id, count) in Account.Items.Where(item => item.Value > 0).ToList())
        {
            var item = Tables.itemCfg[id];
            switch (item.itemType)
            {
                case E_ItemType.小时礼包3 or E_ItemType.奖励礼包4:
                    Tap("item.OpenRandGift", new Dictionary<int, long> { [id] = count });
                    break;
                case E_ItemType.自选礼包5 when Choice(item) is { } choice:
                    Tap("item.OpenCustomGift",
                        new { itemId = id, count = 1, rewards = new[] { new { itemType = choice.type, itemTypeId = choice.id, count = 1 } } });
                    break;
                case E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 when count >= item.value2 && HasRoom(1):
                    Tap("item.MergeFragment", new Dictionary<int, long> { [id] = item.value2 });
                    break;
            }
        }
    }

    /// <summary>In this order: a copy of a hero in the team, gear for the worst slot, the book of a talent that is known or can be learned.</summary>
    private rewardItem? Choice(ItemCfg box)
    {
        var offer = Tables.rewardBoxCfg[box.value1].allRewards(Tables);
        switch (offer[0].Type)
        {
            case rewardItem.RewardType.英雄2:
                return offer.MaxBy(hero => (Team.Any(member => member.heroId == hero.id), dice.Next()));
            case rewardItem.RewardType.装备3:
                return offer.MinBy(piece => WornGear().Where(worn => worn.position == Tables.equipCfg[piece.id].type).Sum(GradeOf));
            default:
                var growing = Team.Select(hero => Tables.runeSkillCfg[hero.talent_id_1])
                    .Where(talent => talent.nextId > 0).MinBy(talent => talent.lv);
                // If there are unused pages, upgrading a talent is better than learning another one.
                bool hasPages = growing != null
                    && Tables.TalentUpgradeCosts(growing).All(cost => cost.Item != E_ITEM_EASY.book || cost.Count <= Held(cost.Item));
                if (OpenTalentSlots().Any() && !hasPages)
                    return offer.MaxBy(book => (Tables.runeSkillCfg[Tables.itemCfg[book.id].value1].combatValueBase, dice.Next()));
                return offer.Find(book => book.id == growing?.itemId);
        }
    }

    private void Summon()
    {
        int camp = Team.GroupBy(hero => hero.camp).MaxBy(heroes => heroes.Count())?.Key ?? 1;
        foreach (int sceneId in (int[])[SummonPools.High, SummonPools.OfCamp(camp), SummonPools.Normal, SummonPools.Friend])
        {
            var feature = SummonPools.FeatureOf(sceneId);
            if (!Visit(feature)) continue;
            if (Read<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId }) is { freeDraw: 1, freeDrawCountDown: 0 }) Draw(1);
            int ticket = Tables.drawCfg[sceneId].item;
            while (Held(ticket) >= 10 && Draw(10)) { }
            // Once the player has enough heroes to choose from, he saves up for ten summons at once.
            while (Held(ticket) > 0 && (Now < Day || sceneId > SummonPools.Friend) && Draw(1)) { }

            bool Draw(int count)
            {
                if (!HasRoom(count)) return false;
                Visit(feature);
                Tap("lottery.start", new { sceneId, count });
                Pass(SecondsPerTap * Math.Min(count, 4), isWorthwhile: true);
                return true;
            }
        }
    }

    /// <summary>If there is no room, the player merges heroes and then dismisses the weakest ones.</summary>
    private bool HasRoom(int heroes)
    {
        bool Fits() => Account.Heroes.Count + heroes <= HeroLimits.LimitOf(Account).playerMax;
        if (Fits()) return true;
        var before = place;
        RaiseStars();
        if (!Fits() && Visit(E_SYSTEM_TYPE.HeroDelete))
        {
            string[] ids = [.. Spares().Where(hero => HeroReturn.CanDismiss(hero) && hero.star < 4).OrderBy(hero => hero.star)
                .Take(10).Select(hero => hero.id)];
            if (ids.Length > 0) Tap("hero.RepatriateHero", new { ids });
        }
        Visit(E_SYSTEM_TYPE.HeroLimit);
        while (!Fits() && TryTap("user.IncrMaxHeroCount")) { }
        place = before;
        return Fits();
    }
}
