using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Studio;

// ./dev bench: windows and long lists that many screens use, and the bag.
internal static partial class Bench
{
    /// <summary>How many rows the long lists have.</summary>
    private const int LongList = 500;

    private static IEnumerable<Measurement> WidgetMeasurements =>
    [
        new("widgets: an item dialog, opened again and drawn", "ms", Goal: 30,
            () => TimeUntilDrawn(OpenItemDialog, undo: static () => UIMgr.Ins.CloseAllView())),
        new($"widgets: a list of {LongList} items scrolling, the slowest frame", "ms", Goal: 16, ScrollItems),
        new($"widgets: a chat of {LongList} lines scrolling, the slowest frame", "ms", Goal: 16, ScrollChat),
        new("bag: 500 pieces and 200 runes, opened again and drawn", "ms", Goal: 50,
            () => TimeUntilDrawn(static () => OpenFullBag(), undo: static () => UIMgr.Ins.CloseAllView())),
        new("bag: 500 pieces scrolling, the slowest frame", "ms", Goal: 16, () => SlowestScrollFrame(static () => OpenFullBag().m_itemList)),
    ];

    /// <summary>The median time in milliseconds that an action and the next frame take together.</summary>
    /// <param name="undo">Makes the action possible again. Its time doesn't count.</param>
    private static double TimeUntilDrawn(Action act, Action undo, Action? prepare = null)
    {
        using var window = GameWindow.Offscreen();
        using var host = new GameHost();
        host.Run(() => AddGameContent(window));
        if (prepare != null) host.Run(prepare);
        var times = new double[13];
        for (int i = 0; i < times.Length; i++)
        {
            times[i] = Time(() =>
            {
                host.Run(act);
                window.Frame(host, FrameSeconds);
                window.WaitForDrawing();
            });
            host.Run(undo);
            // Waits until closed dialogs have faded out, because otherwise each round would also draw the previous ones.
            window.Frame(host, seconds: 1);
            window.WaitForDrawing();
        }
        return Median(times);
    }

    private static void OpenItemDialog()
    {
        var item = new rewardItem { type = (int)rewardItem.RewardType.道具1, id = E_ITEM_EASY.lvStone, count = 1 };
        UIMgr.Ins.openDialog<itemWindow>(view => view.onOpened(item));
    }

    /// <summary>Opens the bag (背包) at its equipment. The first call also fills it.</summary>
    private static InventoryUI OpenFullBag()
    {
        var player = NetworkMgr.inst;
        // Different pieces and runes, so that many pictures are needed.
        player.m_httpEquipInfo ??= [.. Enumerable.Range(0, LongList)
            .Select(static i => new HttpEquipInfo { id = $"piece{i}", equipmentId = 5 + i % 20, star = i % 6, count = 1 })];
        player.m_httpRuneInfo ??= [.. Enumerable.Range(0, 200)
            .Select(static i => new HttpRuneInfo { id = $"rune{i}", runeId = 1 + i % 6, baseProp1 = 1, basePropValue1 = i })];
        var bag = UIMgr.Ins.OpenView<InventoryUI>();
        bag.setItemList(E_Inventory_Tag.Equip);
        return bag;
    }

    private static double ScrollItems() => SlowestScrollFrame(static () =>
    {
        var list = new UiList { Flow = ListFlow.Grid, ColumnCount = 5, ColumnGap = 16, RowGap = 23, RowLayout = "kit://Main/itemCell" };
        UiRoot.Ins.AddChild(list);
        list.CoverCanvas();
        int[] items = [.. CfgMgr.inst.itemCfg.cfgData.Select(static item => item.id)];
        list.FillRow = (index, cell) => ((itemCell)cell).init(items[index % items.Length], index);
        list.MakeVirtual();
        list.numItems = LongList;
        return list;
    });

    private static double ScrollChat() => SlowestScrollFrame(static () =>
    {
        // Messages of different lengths are cut from this text.
        const string Words = "今天的竞技场好热闹，有人一起爬塔吗？幻境第九波怎么过啊，新手求带，谢谢各位，明天继续，晚安啦";
        var (heads, emojis) = (CfgMgr.inst.playerHeadCfg.cfgData, CfgMgr.inst.emojiCfg.cfgData);
        // The player has the id 0, and has sent every seventh message.
        NetworkMgr.inst.account = new() { user = new() { id = "0" } };
        for (int i = 0; i < LongList; i++)
        {
            string text = Words[..(1 + i * 7 % Words.Length)];
            string emoji = i % 3 == 0 ? emojis[i / 3 % emojis.Count].code : "";
            NetworkMgr.inst.worldCMDataHistory.Add(new()
            {
                sender_id = $"{i % 7}",
                content = new()
                {
                    senderName = "旅人" + i, senderLv = i % 99, senderAvater = $"{heads[i % heads.Count].id}", message = text + emoji,
                },
            });
        }
        return UIMgr.Ins.OpenView<ChatWindow>().m_worldList;
    });

    /// <summary>Opens a list, scrolls through it once, and returns the time of the slowest frame in milliseconds.</summary>
    private static double SlowestScrollFrame(Func<UiList> open)
    {
        using var window = GameWindow.Offscreen();
        using var host = new GameHost();
        host.Run(() => AddGameContent(window));
        var list = host.Run(open);
        double slowest = 0;
        // Only once, because the photos in the rows are rendered only the first time.
        for (int frame = 0; frame < 180; frame++)
        {
            double ms = Time(() =>
            {
                host.Run(() => list.scrollPane!.ScrollY = frame * 70);
                window.Frame(host, FrameSeconds);
                window.WaitForDrawing();
            });
            // The first frame opens the list, which is measured separately.
            if (frame > 0) slowest = Math.Max(slowest, ms);
        }
        return slowest;
    }

    /// <summary>Adds the game's tables, pictures and layouts to the current game, but no server.</summary>
    private static void AddGameContent(GameWindow window)
    {
        window.Layer = new StageLayer();
        GameContent.AddToGame();
        MainBinder.BindAll();
        GameContext.Current.Set(TableSet.Load(GameTables.Text));
    }
}
