/*
 * Plays the shop from its overview to single purchases, then shows some shop pages, item rows and
 * the confirmation dialog on their own. Within a scene the steps build on each other: the amounts
 * of gold and gems given at the start decide which purchases succeed later. Goods come from the
 * server, so the scenes wait until they have arrived before they tap or change them. A purchase
 * passes through two windows, first ShopBuyUI for the quantity and then ShopCheckUI for the
 * confirmation.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The overview of the shop window: free gifts, offers, the buttons of all shops, and the recharge cards.</summary>
public sealed class ShopOverviewScene : PlayerScene<ShopUI>
{
    protected override void Steps()
    {
        Step("a player who has unlocked some shops", () => Player.Stage(25).Item(E_ITEM_EASY.gold, 1_286_000).Item(E_ITEM_EASY.gem, 8450));
        Step("open", () => Open<ShopUI>());
        // The list is empty until the goods arrive, and the taps below need its entries.
        Until("the goods are loaded", () => Screen.m_store.m_list.numItems > 0);
        Step("claim a free gift", () => Tap("ShopUI.m_gifts.m_list[0]"));
        Until("the gift is claimed", () => Find<ShopGoodsNode1>("ShopUI.m_gifts.m_list[0]").m_status.SelectedPage == "Received");
        Step("scroll to the offers", () => Drag(Screen.m_pages, x: 0, y: -600, ms: 1500));
        Step("the recharge cards", () => Screen.m_pageList.scrollPane!.ScrollToBottom());
        Step("a recharge card says that it isn't for sale", () => Tap("ShopUI.m_mall.m_list[0].m_okBtn"));
        Step("the contents of a pack", () => Tap("ShopUI.m_packs.m_item3.m_bg"));
    }
}

/// <summary>A purchase, from the choice of the quantity to the last confirmation.</summary>
public sealed class ShopPurchaseScene : PlayerScene<ShopUI>
{
    protected override void Steps()
    {
        // Without gold, the tickets have to be paid for in another way, and the last purchase of
        // the scene has to fail.
        Step("diamonds, but no gold", () => Player.Stage(40).Item(E_ITEM_EASY.gold, 0).Item(E_ITEM_EASY.gem, 1250));
        Step("open the department shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop2));
        Until("the goods are loaded", () => Screen.m_shopList.numItems > 0);
        Step("buy tickets", () => Tap("ShopUI.m_shopList[0].m_button"));
        // The whole stock has to be chosen, because a later step waits for the tickets to be sold
        // out.
        Step("drag the slider to the maximum of ten", () => Drag(Find<batchSlider>("ShopBuyUI.m_slider"), x: 200, y: 0));
        Step("continue", () => Tap("ShopBuyUI.m_define"));
        Step("confirm", () =>
        {
            // The button in the second window has the same name as the one just tapped, and that
            // window needs time to open.
            Wait(400);
            Tap("ShopCheckUI.m_define");
        });
        // The confirmation also has to be closed, or it would still cover the list for the next
        // tap.
        Until("the tickets are sold out",
            () => Find<ShopGoodsNode2>("ShopUI.m_shopList[0]").m_status.SelectedPage == "Empty" && !UIMgr.Ins.isOpen<ShopCheckUI>());
        Step("buy something for gold, which the player doesn't have", () => Tap("ShopUI.m_shopList[1].m_button"));
        Until("a window shows where to get gold", () => UIMgr.Ins.isOpen<itemFromWindow>());
    }
}

/// <summary>The pages of some shops on a tall canvas.</summary>
public sealed class ShopPagesScene : PlayerScene<ShopUI>
{
    public override int CanvasHeight => 1500;

    protected override void Steps()
    {
        Step("a rich player", () => Player.Stage(40).Item(E_ITEM_EASY.gold, 99_999_999).Item(E_ITEM_EASY.gem, 888_888));
        Step("open the mystery shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop1));
        Until("the shop offers eight items", () => Screen.m_shopList.numItems == 8);
        Step("use up the four free refreshes", () =>
        {
            // The requests go out without the refresh button, and each one is awaited before the
            // next starts.
            for (int refresh = 0; refresh < 4; refresh++) Player.Await(() => NetworkShop.inst.OnRefreshShop([ShopType.Mysterious]));
        });
        Step("the hero shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop3));
        Step("the camp shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop5));
        Step("a locked item", () =>
        {
            var cell = Find<ShopGoodsNode2>("ShopUI.m_shopList[0]");
            // Only the client's copy of the item is locked, and the cell shows it after the
            // refresh.
            cell.netGoodsInfo.unlocked = false;
            cell.Refresh();
        });
    }
}

/// <summary>Shop items as wide rows (<see cref="ShopGoodsNode3"/>).</summary>
public sealed class ShopRowsScene : PlayerScene
{
    /// <summary>
    /// The rows lie directly on the root and belong to no window, so later steps reach them through
    /// this list.
    /// </summary>
    private readonly List<ShopGoodsNode3> rows = [];

    protected override void Steps()
    {
        Step("the special offers as wide rows, the last one locked", () =>
        {
            // No shop window is opened here that would load the goods, so the scene requests them
            // itself before it reads the dictionary.
            Player.Stage(25).Item(E_ITEM_EASY.gold, 9_000_000).Item(E_ITEM_EASY.gem, 9000)
                .Await(() => NetworkShop.inst.OnGetShop([ShopType.SpecialOffers]));
            var shop = NetworkShop.inst.shopDictionary[ShopType.SpecialOffers];
            // Locked before the loop, so that the last row is already built from the locked item.
            shop.goods[^1].unlocked = false;
            foreach (var (i, goods) in shop.goods.Index())
            {
                var row = ShopGoodsNode3.CreateInstance();
                row.shopType = shop.id;
                row.Init(goods);
                // The rows are 165 apart: the third one, with i = 2, is at y = 60 + 330 = 390.
                UiRoot.Ins.AddChild(row).SetPosition(40, 60 + 165 * i);
                // "Times" is the delay in seconds: the rows appear one after another.
                row.DoShow(times: i * .05);
                rows.Add(row);
            }
        });
        Step("buy the first offer", () =>
        {
            Tap(rows[0].m_button);
            Wait(600);
            Tap("ShopBuyUI.m_define");
            Wait(600);
            Tap("ShopCheckUI.m_define");
            Wait(600);
        });
        // The slash matters: "1/5" passes, but neither "0/5" nor "10/20" does.
        Until("the row shows that one is bought", () => rows[0].m_limit.text.StartsWith("1/"));
    }
}

/// <summary>The dialog for the last confirmation: of a payment, and of an action without a price.</summary>
public sealed class ShopCheckScene : PlayerScene<ShopCheckUI>
{
    protected override void Steps()
    {
        Step("a payment that is too high", () =>
        {
            // The payment below asks for 30, so 20 gems are too few.
            Player.Item(E_ITEM_EASY.gem, 20);
            Open<ShopCheckUI>().Init(E_ITEM_EASY.gem, "刷新", payCount: 30, onConfirm: static () => { }, doText: "进行");
            Screen.m_isCheckShow.SelectedPage = "YES";
        });
        Step("tick the box \"don't ask again today\"", () => Tap(Screen.m_isCheck));
        // The dialog that is already open is filled again, this time without an item or a count to
        // pay.
        Step("a question", () => Screen.Init("当前有高阶任务未领取，是否刷新", onConfirm: static () => { }));
    }
}
