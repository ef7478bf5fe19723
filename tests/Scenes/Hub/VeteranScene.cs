using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>
/// The screens of a player with very large numbers, where every player
/// has the longest possible name. Texts must neither be cut off nor overlap.
/// </summary>
public sealed class VeteranScene : PlayerScene
{
    private const string LongName = "一二三四五六七八九十百千";
    private const long Fortune = 98_765_432_100;

    /// <summary>The features whose screens are shown.</summary>
    private static readonly E_SYSTEM_TYPE[] Features =
    [
        Story, Blog, Hero, Inventory, E_SYSTEM_TYPE.Task, Shop1, Shop7, Summon, HeroDelete, Sync, Beast, Road, Rent,
        Stuff, WorldBoss, Phantom, Tower, Explore, JJC, Rank, Friend,
    ];

    protected override void Steps()
    {
        Look("the town", () =>
        {
            Player.Stage(CfgMgr.inst.mapCfg.cfgData.Max(static stage => stage.id)).Team(255);
            Player.Await(static () => NetworkMgr.inst.updateDisplayName(LongName, showSuc: false));
            foreach (int currency in (int[])[E_ITEM_EASY.gold, E_ITEM_EASY.gem, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone, E_ITEM_EASY.syncStone])
                Player.Item(currency, Fortune);
            foreach (var card in Server.Inhabitants()) Server.Change(card.Uid(), static account => account.Profile.displayName = LongName);
            foreach (var card in Server.Inhabitants().Take(3)) Server.SetRelation(Player.Uid, card.Uid(), FriendShipState.Friends);
            OpenHub();
        });
        foreach (var feature in Features) Look($"{feature}", () => Enter(feature));
        Look("a hero", () =>
        {
            Enter(Hero);
            Tap("StartUI.m_heroUI.m_growthBtn");
        });
        Look("his gear", () => Tap("HeroGrowthUI.m_equipTag"));
        Look("his stars", () => Tap("HeroGrowthUI.m_upstarTag"));
        // The most expensive level and the most expensive rank.
        foreach (var (level, rank) in ((int, int)[])[(250, 6), (120, 5)])
            Look($"the price of level {level + 1} at rank {rank}", () =>
            {
                string uid = Player.Hero(10401, level, 15);
                Player.Change(account => account.Hero(uid).advance = rank);
                UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([NetworkMgr.inst.getRoleInfo(uid)!], index: 0));
            });
        Look("an opponent", () =>
        {
            Enter(JJC);
            // Otherwise the opponent would give up without a fight.
            NetworkIntegral.inst.selfChallengeInfo.CE = 1;
            Tap("IntegralView.m_integrals[4].m_challenge");
            Wait(4000);
        });
        Look("the result", () =>
        {
            Tap("ReadyUI.m_fightBtn");
            Wait(1000);
            BattleControl.Inst.Skip();
            Wait(3000);
        });
        Look("the arena's records", () =>
        {
            Tap("IntegralSettle.m_confirm");
            Wait(1500);
            Tap("IntegralView.m_selfNode.m_warReport");
        });
        Look("the arena's board", () =>
        {
            Tap("IntegralRecord.m_dialog.m_closeButton");
            Wait(1000);
            Tap("IntegralView.m_rank");
        });
        Look("a board of players", () =>
        {
            UIMgr.Ins.CloseScreens();
            StartUI.Open(StartUI.HomeArea);
            RankInfoUI.Open(Board.Tower);
        });
    }

    private void Enter(E_SYSTEM_TYPE feature)
    {
        UIMgr.Ins.CloseScreens();
        StartUI.Open(StartUI.HomeArea);
        Wait(1500);
        UIMgr.Ins.jumpSystem((int)feature);
        Wait(1500);
    }

    /// <summary>Opens a screen, and checks the layout of its texts.</summary>
    private void Look(string name, Action open) => Step(name, () =>
    {
        open();
        Wait(1500);
        // The only flaw that is accepted: where there is little room, a long name ends in "…".
        Assert.All(UiStage.Current.Review(), static flaw => Assert.EndsWith($"is cut: \"{LongName}\"", flaw));
    });
}
