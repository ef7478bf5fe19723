using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene with the tables of the game and a player who owns something, but without a server.</summary>
public abstract class WidgetScene : GalleryScene
{
    /// <summary>A count that needs a unit to fit into its place.</summary>
    protected const long Huge = 123_456_789_012;

    // Ids in the tables: the hero 嫦娥, and a piece of equipment.
    protected const int ChangE = 10401, StarSpear = 17;

    // Tables never change once they are read.
    private static readonly Lazy<TableSet> Tables = new(static () => TableSet.Load(GameTables.Text));

    public override void Prepare()
    {
        MainBinder.BindAll();
        Shop.ShopBinder.BindAll();
        Content.Icons.Photographs.Register(PhotoBook.Current);
        GameContext.Current.Set(Tables.Value);
        GameContext.Current.Set<NetworkScreens>(new NetworkScreensOnStage());
        var player = NetworkMgr.inst;
        player.m_httpRoleInfo = [];
        player.m_httpRoleInfoDic = [];
        player.m_syncInfo = new() { sync_lv = 240 };
        SetItem(E_ITEM_EASY.gold, 1_286_000);
        SetItem(E_ITEM_EASY.gem, 8450);
    }

    /// <summary>Sets how many of an item the player owns.</summary>
    protected static void SetItem(int item, long count)
    {
        var player = NetworkMgr.inst;
        player.m_httpItemInfo.RemoveAll(known => known.id == item);
        HttpItemInfo owned = new() { id = item, count = count };
        player.m_httpItemInfo.Add(owned);
        player.m_httpItemInfoDic[item] = owned;
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_ITEMS);
    }

    /// <summary>Adds a hero to those of the player.</summary>
    /// <param name="sync">1 for a hero in resonance.</param>
    protected static HttpRoleInfo AddHero(string uid, int heroId, int level, int star, int sync = 0)
    {
        var hero = new HttpRoleInfo { id = uid, heroId = heroId, level = level, star = star, sync = sync };
        NetworkMgr.inst.m_httpRoleInfo!.Add(hero);
        NetworkMgr.inst.m_httpRoleInfoDic![uid] = hero;
        return hero;
    }

    /// <summary>Starts an empty page for widgets.</summary>
    protected static void StartPage(string title)
    {
        UiRoot.Ins.RemoveAllChildren(dispose: true);
        var background = new UiComponent { Style = "backdrop.desk" };
        UiRoot.Ins.AddChild(background);
        background.CoverCanvas();
        var paper = new UiFrame { Style = "panel" };
        paper.SetPosition(12, 76);
        paper.SetSize(696, 1190);
        UiRoot.Ins.AddChild(paper);
        UiRoot.Ins.AddChild(new UiText { Style = "text.screen", text = title, Position = new(28, 12) });
    }

    protected static void AddCaption(string text, float x, float y, float width = 130)
    {
        var label = new UiText { text = text, Style = "text.note", FontSize = 22, Align = .5f };
        label.SetPosition(x, y);
        label.SetSize(width, 28);
        UiRoot.Ins.AddChild(label);
    }

    protected static void AddHeading(string text, float y)
    {
        var heading = new UiFrame { Style = "heading.section", Param = text };
        heading.SetPosition(40, y);
        heading.SetSize(640, 34);
        UiRoot.Ins.AddChild(heading);
    }
}
