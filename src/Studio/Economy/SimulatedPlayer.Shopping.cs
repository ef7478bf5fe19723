using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_ITEM_EASY;

namespace Toybox.Studio;

// How the simulated player shops, opens gifts in his bag, and summons heroes.
internal sealed partial class SimulatedPlayer
{
    /// <summary>The diamonds that the player keeps for quick idle rewards, hero resets and room for heroes.</summary>
    private const int DiamondsKept = 300;

    /// <summary>He pays diamonds only for goods that cost at most this percentage of their normal price.</summary>
    private const int BargainPercent = 70;

    private int lastShoppingDay;

    /// <summary>Buys what he wants, once a day.</summary>
    private void Shop()
    {
        if (!Visit(E_SYSTEM_TYPE.Shop) || lastShoppingDay == Account.Today) return;
        lastShoppingDay = Account.Today;
        var shops = Read<List<ShopInfo>>("shop.ShopById", new { id = Tables.Shops.cfgData.Select(shop => shop.id) });
        foreach (var shop in shops.Where(shop => Visit(ShopRules.FeatureOf(shop.id))))
        {
            // The most expensive goods come first. Otherwise the player would never save up for them.
            var goodsForSale = shop.goods.Where(goods => goods.unlocked && goods.RemainingCount() > 0)
                .OrderByDescending(goods => goods.Price().price);
            // Each purchase changes what he can still pay, so Wants() is called just before each.
            foreach (var goods in goodsForSale)
                if (Wants(goods)) Buy(shop.id, goods);
        }

        // The remaining diamonds are spent on tickets for summons. Shop2 is the department store.
        Visit(E_SYSTEM_TYPE.Shop2);
        var departmentStore = shops.Find(shop => shop.id == (int)ShopType.department)!;
        Buy(departmentStore.id, departmentStore.goods.Find(goods => goods.goodsId == ShopRules.SummonTicket)!);
    }

    /// <summary>Buys as many as are left and the player can pay.</summary>
    private void Buy(int shopId, ShopGoodsInfo goods)
    {
        var price = goods.Price();
        bool isFree = price.price == 0;
        long count = isFree ? goods.RemainingCount() : Math.Min(goods.RemainingCount(), Budget(price.coinId) / price.price);
        // Refused for the packs of an event on days on which they are only shown.
        if (count > 0) TryTap("shop.Buy", new { shopId, goods.goodsId, count });
    }

    /// <summary>How much of a currency he may spend in shops.</summary>
    private long Budget(int coin) => coin switch
    {
        gem => Held(gem) - DiamondsKept,
        // Heroes and gear need the rest.
        gold => Held(gold) / 10,
        _ => Held(coin),
    };

    private bool Wants(ShopGoodsInfo goods)
    {
        var price = goods.Price();
        var content = Tables.goodsInfoCfg[goods.goodsId].item!;
        if (price.price == 0) return true;
        if (price.price > Budget(price.coinId)) return false;
        // For diamonds, he only buys bargains and boxes.
        if (price.coinId == gem) return goods.discount <= BargainPercent || content.Type == rewardItem.RewardType.礼包4;
        // The player keeps at most three purchases of a material in stock.
        return Held(content.id) < 3 * content.count || Tables.itemCfg[content.id].itemType != E_ItemType.材料2;
    }

    /// <summary>Opens gifts, and makes heroes from shards.</summary>
    private void OpenBag()
    {
        Visit(E_SYSTEM_TYPE.Inventory);
        foreach (var (id, count) in Account.Items.Where(item => item.Value > 0).ToList())
        {
            var item = Tables.itemCfg[id];
            switch (item.itemType)
            {
                // Gifts whose content is fixed or random.
                case E_ItemType.小时礼包3 or E_ItemType.奖励礼包4:
                    Tap("item.OpenRandGift", new Dictionary<int, long> { [id] = count });
                    break;
                // Gifts from which the player takes one thing.
                case E_ItemType.自选礼包5 when ChooseFrom(item) is { } choice:
                    Tap("item.OpenCustomGift",
                        new { itemId = id, count = 1, rewards = new[] { new { itemType = choice.type, itemTypeId = choice.id, count = 1 } } });
                    break;
                // Shards of a certain hero or of a random one; value2 is the number that makes a hero.
                case E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7 when count >= item.value2 && MakeRoomFor(heroes: 1):
                    Tap("item.MergeFragment", new Dictionary<int, long> { [id] = item.value2 });
                    break;
            }
        }
    }

    /// <summary>What he takes from a gift that lets him choose a hero, a piece of gear or a talent book.</summary>
    private rewardItem? ChooseFrom(ItemCfg gift)
    {
        var offer = Tables.rewardBoxCfg[gift.value1].allRewards(Tables);
        return offer[0].Type switch
        {
            // A copy of a hero in the team, if there is one.
            rewardItem.RewardType.英雄2 => offer.MaxBy(hero => (Team.Any(member => member.heroId == hero.id), dice.Next())),
            // A piece for the position where the team's gear is worst.
            rewardItem.RewardType.装备3 =>
                offer.MinBy(piece => WornGear().Where(worn => worn.position == Tables.equipCfg[piece.id].type).Sum(GradeOf)),
            _ => ChooseTalentBook(offer),
        };
    }

    private rewardItem? ChooseTalentBook(List<rewardItem> books)
    {
        var lowestTalent = Team.Select(hero => Tables.runeSkillCfg[hero.talent_id_1])
            .Where(talent => talent.nextId > 0).MinBy(talent => talent.lv);
        // An upgrade costs common talent books and the talent's own book. If the player has the common ones, that is better than another talent.
        bool canUpgrade = lowestTalent != null
            && Tables.TalentUpgradeCosts(lowestTalent).All(cost => cost.Item != E_ITEM_EASY.book || cost.Count <= Held(cost.Item));
        if (OpenTalentSlots().Any() && !canUpgrade)
            return books.MaxBy(book => (Tables.runeSkillCfg[Tables.itemCfg[book.id].value1].combatValueBase, dice.Next()));
        return books.Find(book => book.id == lowestTalent?.itemId);
    }

    /// <summary>Summons heroes with all tickets, and once for free where that is possible.</summary>
    private void Summon()
    {
        int mostCommonCamp = Team.GroupBy(hero => hero.camp).MaxBy(heroes => heroes.Count())?.Key ?? 1;
        // The calls name a pool "scene".
        foreach (int sceneId in (int[])[SummonPools.High, SummonPools.OfCamp(mostCommonCamp), SummonPools.Normal, SummonPools.Friend])
        {
            var feature = SummonPools.FeatureOf(sceneId);
            if (!Visit(feature)) continue;
            if (Read<HttpSummonInfo>("lottery.PlayerStatus", new { sceneId }) is { freeDraw: 1, freeDrawCountDown: 0 }) SummonAtOnce(1);
            int ticket = Tables.drawCfg[sceneId].item;
            while (Held(ticket) >= 10 && SummonAtOnce(10)) { }
            // After the first day, the player has enough heroes to choose from, and saves up for ten summons at once. Tickets of camps are rare.
            bool isCampPool = sceneId > SummonPools.Friend;
            while (Held(ticket) > 0 && (Now < Day || isCampPool) && SummonAtOnce(1)) { }

            bool SummonAtOnce(int count)
            {
                if (!MakeRoomFor(count)) return false;
                Visit(feature);
                Tap("lottery.start", new { sceneId, count });
                // The player looks at the first heroes, and skips the others.
                Pass(SecondsPerTap * Math.Min(count, 4), isWorthwhile: true);
                return true;
            }
        }
    }

    /// <summary>
    /// If there is no room for new heroes, the player uses spare ones as material, dismisses the weakest, and buys room. Returns false if that
    /// wasn't enough.
    /// </summary>
    private bool MakeRoomFor(int heroes)
    {
        bool HasRoom() => Account.Heroes.Count + heroes <= HeroLimits.LimitOf(Account).playerMax;
        if (HasRoom()) return true;
        var featureBefore = currentFeature;
        RaiseStars();
        if (!HasRoom() && Visit(E_SYSTEM_TYPE.HeroDelete))
        {
            const int FirstStarToKeep = 4, MaxDismissed = 10;
            string[] ids = [.. SpareHeroes().Where(hero => HeroReturn.CanDismiss(hero) && hero.star < FirstStarToKeep)
                .OrderBy(hero => hero.star).Take(MaxDismissed).Select(hero => hero.id)];
            if (ids.Length > 0) Tap("hero.RepatriateHero", new { ids });
        }
        Visit(E_SYSTEM_TYPE.HeroLimit);
        while (!HasRoom() && TryTap("user.IncrMaxHeroCount")) { }
        // The caller's next taps count for its own feature again.
        currentFeature = featureBefore;
        return HasRoom();
    }
}
