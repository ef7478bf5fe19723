using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ShopOverviewScene : PlayerScene<ShopUI>
{
    protected override void Steps()
    {
        Step("a player with some shops open", () => Player.Stage(25).Item(E_ITEM_EASY.gold, 1_286_000).Item(E_ITEM_EASY.gem, 8450));
        Step("open", () => Open<ShopUI>());
        Until("the shelves are filled", () => Screen.m_store.m_list.numItems > 0);
        Step("take a gift", () => Tap("ShopUI.m_gifts.m_list[0]"));
        Until("it is taken", () => Find<ShopGoodsNode1>("ShopUI.m_gifts.m_list[0]").m_status.SelectedPage == "Received");
        Step("drag to the offers", () => Drag(Screen.m_pages, 0, -600, 1500));
        Step("the recharge cards", () => Screen.m_pageList.scrollPane!.ScrollToBottom());
        Step("nothing is sold", () => Tap("ShopUI.m_mall.m_list[0].m_okBtn"));
        Step("look into a pack", () => Tap("ShopUI.m_packs.m_item3.m_bg"));
    }
}

public sealed class ShopPurchaseScene : PlayerScene<ShopUI>
{
    protected override void Steps()
    {
        Step("diamonds, but no gold", () => Player.Stage(40).Item(E_ITEM_EASY.gold, 0).Item(E_ITEM_EASY.gem, 1250));
        Step("open the department shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop2));
        Until("the goods are there", () => Screen.m_shopList.numItems > 0);
        Step("choose tickets", () => Tap("ShopUI.m_shopList[0].m_button"));
        Step("drag to all ten", () => Drag(Find<batchSlider>("ShopBuyUI.m_slider"), 200, 0));
        Step("go on", () => Tap("ShopBuyUI.m_define"));
        Step("confirm", () =>
        {
            Wait(400);
            Tap("ShopCheckUI.m_define");
        });
        Until("they are sold out",
            () => Find<ShopGoodsNode2>("ShopUI.m_shopList[0]").m_status.SelectedPage == "Empty" && !UIMgr.Ins.isOpen<ShopCheckUI>());
        Step("no gold", () => Tap("ShopUI.m_shopList[1].m_button"));
        Until("where to get it", () => UIMgr.Ins.isOpen<itemFromWindow>());
    }
}

public sealed class ShopPagesScene : PlayerScene<ShopUI>
{
    public override int CanvasHeight => 1500;

    protected override void Steps()
    {
        Step("a rich player", () => Player.Stage(40).Item(E_ITEM_EASY.gold, 99_999_999).Item(E_ITEM_EASY.gem, 888_888));
        Step("open the mystery shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop1));
        Until("eight goods", () => Screen.m_shopList.numItems == 8);
        Step("use up the free refreshes", () =>
        {
            for (int i = 0; i < 4; i++) Player.Await(() => NetworkShop.inst.OnRefreshShop([ShopType.Mysterious]));
        });
        Step("the hero shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop3));
        Step("the camp shop", () => UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Shop5));
        Step("a goods that is locked", () =>
        {
            var cell = Find<ShopGoodsNode2>("ShopUI.m_shopList[0]");
            cell.netGoodsInfo.unlocked = false;
            cell.Refresh();
        });
    }
}

public sealed class ShopRowsScene : PlayerScene
{
    private readonly List<ShopGoodsNode3> rows = [];

    protected override void Steps()
    {
        Step("the special offers as wide rows, the last one locked", () =>
        {
            Player.Stage(25).Item(E_ITEM_EASY.gold, 9_000_000).Item(E_ITEM_EASY.gem, 9000)
                .Await(() => NetworkShop.inst.OnGetShop([ShopType.SpecialOffers]));
            var shop = NetworkShop.inst.shopDictionary[ShopType.SpecialOffers];
            shop.goods[^1].unlocked = false;
            foreach (var (i, goods) in shop.goods.Index())
            {
                var row = ShopGoodsNode3.CreateInstance();
                row.shopType = shop.id;
                row.Init(goods);
                UiRoot.Ins.AddChild(row).SetPosition(40, 60 + 165 * i);
                row.DoShow(i * .05);
                rows.Add(row);
            }
        });
        Step("buy the first", () =>
        {
            Tap(rows[0].m_button);
            Wait(600);
            Tap("ShopBuyUI.m_define");
            Wait(600);
            Tap("ShopCheckUI.m_define");
            Wait(600);
        });
        Until("it counts", () => rows[0].m_limit.text.StartsWith("1/"));
    }
}

public sealed class ShopCheckScene : PlayerScene<ShopCheckUI>
{
    protected override void Steps()
    {
        Step("a payment that is too high", () =>
        {
            Player.Item(E_ITEM_EASY.gem, 20);
            Open<ShopCheckUI>().Init(E_ITEM_EASY.gem, "刷新", 30, static () => { }, "进行");
            Screen.m_isCheckShow.SelectedPage = "YES";
        });
        Step("don't ask again", () => Tap(Screen.m_isCheck));
        Step("a question", () => Screen.Init("当前有高阶任务未领取，是否刷新", static () => { }));
    }
}
