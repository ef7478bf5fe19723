using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// The cost of the shared widgets: a dialog with its first picture, and a long list.
internal static partial class Bench
{
    private const int Things = 500;

    private static IEnumerable<Figure> WidgetFigures =>
    [
        new("widgets: an item dialog, opened again and drawn", "ms", 30, () => Widgets(
            static _ => UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(new rewardItem(1, 202, 1, 0))),
            static () => UIMgr.Ins.CloseAllView())),
        new($"widgets: a list of {Things} items scrolling, the slowest frame", "ms", 16, ScrollThings),
        new($"widgets: a chat of {Things} lines scrolling, the slowest frame", "ms", 16, ScrollChat),
        new("bag: 500 pieces and 200 runes, opened again and drawn", "ms", 50,
            () => Widgets(static _ => OpenFullBag(), static () => UIMgr.Ins.CloseAllView())),
        new("bag: 500 pieces scrolling, the slowest frame", "ms", 16, () => SlowestScrollFrame(static () => OpenFullBag().m_itemList)),
    ];

    private static double Widgets(Action<int> act, Action undo, Action? prepare = null)
    {
        using var window = GameWindow.Offscreen();
        using var host = new GameHost();
        host.Run(() => BeginWidgets(window));
        if (prepare != null) host.Run(prepare);
        var times = new double[13];
        for (int i = 0; i < times.Length; i++)
        {
            int round = i;
            times[i] = Time(() =>
            {
                host.Run(() => act(round));
                window.Frame(host, 1 / 60.0);
                window.WaitForDrawing();
            });
            host.Run(undo);
            // Waits until closed dialogs have faded out, because otherwise each round would also draw the previous ones.
            window.Frame(host, 1);
            window.WaitForDrawing();
        }
        return Median(times);
    }

    private static InventoryUI OpenFullBag()
    {
        var player = NetworkMgr.inst;
        player.m_httpEquipInfo ??= [.. Enumerable.Range(0, Things)
            .Select(static i => new HttpEquipInfo { id = $"piece{i}", equipmentId = 5 + i % 20, star = i % 6, count = 1 })];
        player.m_httpRuneInfo ??= [.. Enumerable.Range(0, 200)
            .Select(static i => new HttpRuneInfo { id = $"rune{i}", runeId = 1 + i % 6, baseProp1 = 1, basePropValue1 = i })];
        var bag = UIMgr.Ins.OpenView<InventoryUI>();
        bag.setItemList(E_Inventory_Tag.Equip);
        return bag;
    }

    private static double ScrollThings() => SlowestScrollFrame(static () =>
    {
        var page = new UiList { Flow = ListFlow.Grid, ColumnCount = 5, ColumnGap = 16, RowGap = 23, RowLayout = "kit://Main/itemCell" };
        UiRoot.Ins.AddChild(page);
        page.CoverCanvas();
        int[] items = [.. CfgMgr.inst.itemCfg.cfgData.Select(static item => item.id)];
        page.FillRow = (index, cell) => ((itemCell)cell).init(items[index % items.Length], index);
        page.MakeVirtual();
        page.numItems = Things;
        return page;
    });

    private static double ScrollChat() => SlowestScrollFrame(static () =>
    {
        const string Words = "今天的竞技场好热闹，有人一起爬塔吗？幻境第九波怎么过啊，新手求带，谢谢各位，明天继续，晚安啦";
        var (heads, emojis) = (CfgMgr.inst.playerHeadCfg.cfgData, CfgMgr.inst.emojiCfg.cfgData);
        NetworkMgr.inst.account = new() { user = new() { id = "0" } };
        NetworkMgr.inst.worldCMDataHistory.AddRange(Enumerable.Range(0, Things).Select(i => new ChatMsgData
        {
            sender_id = $"{i % 7}",
            content = new()
            {
                senderName = "旅人" + i, senderLv = i % 99, senderAvater = $"{heads[i % heads.Count].id}",
                message = Words[..(1 + i * 7 % Words.Length)] + (i % 3 == 0 ? emojis[i / 3 % emojis.Count].code : ""),
            },
        }));
        return UIMgr.Ins.OpenView<ChatWindow>().m_worldList;
    });

    private static double SlowestScrollFrame(Func<UiList> open)
    {
        using var window = GameWindow.Offscreen();
        using var host = new GameHost();
        host.Run(() => BeginWidgets(window));
        var list = host.Run(open);
        // Scrolls through the list once, because the photos are rendered only the first time. Opening the list is measured separately.
        return Enumerable.Range(0, 180).Select(frame => Time(() =>
        {
            host.Run(() => list.scrollPane!.ScrollY = frame * 70);
            window.Frame(host, 1 / 60.0);
            window.WaitForDrawing();
        })).Skip(1).Max();
    }

    private static void BeginWidgets(GameWindow window)
    {
        window.Layer = new StageLayer();
        GameContent.AddToGame();
        MainBinder.BindAll();
        GameContext.Current.Set(TableSet.Load(GameTables.Text));
    }
}
