using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>The screens of a player with the longest name and very large numbers: nothing may be cut or lie over something else.</summary>
public sealed class VeteranScene : PlayerScene
{
    private const string LongName = "一二三四五六七八九十百千";
    private const long Fortune = 98_765_432_100;

    private static readonly E_SYSTEM_TYPE[] Doors =
    [
        Story, Blog, Hero, Inventory, E_SYSTEM_TYPE.Task, Shop1, Shop7, Summon, HeroDelete, Sync, Beast, Road, Rent, Stuff, WorldBoss, Phantom, Tower, Explore, JJC, Rank, Friend,
    ];

    protected override void Steps()
    {
        Look("the town", () =>
        {
            Player.Stage(CfgMgr.inst.mapCfg.cfgData.Max(static stage => stage.id)).Team(255);
            Player.Await(static () => NetworkMgr.inst.updateDisplayName(LongName, false));
            foreach (int currency in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone, E_ITEM_EASY.syncStone]) Player.Item(currency, Fortune);
            OpenHub();
        });
        foreach (var door in Doors) Look($"{door}", () => Enter(door));
        Look("a hero", () =>
        {
            Enter(Hero);
            Tap("StartUI.m_heroUI.m_growthBtn");
        });
        Look("his gear", () => Tap("HeroGrowthUI.m_equipTag"));
        Look("his stars", () => Tap("HeroGrowthUI.m_upstarTag"));
    }

    private void Enter(E_SYSTEM_TYPE door)
    {
        UIMgr.Ins.CloseScreens();
        StartUI.Open(1);
        Wait(1500);
        UIMgr.Ins.jumpSystem((int)door);
        Wait(1500);
    }

    private void Look(string name, Action open) => Step(name, () =>
    {
        open();
        Wait(1500);
        // Where there is little room, a long name ends in "…".
        Assert.DoesNotContain(UiStage.Current.Review(), static flaw => !flaw.EndsWith($"is cut: \"{LongName}\"", StringComparison.Ordinal));
    });
}
