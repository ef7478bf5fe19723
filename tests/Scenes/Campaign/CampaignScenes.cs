using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Scenes of a player in the story, without a server.</summary>
public abstract class CampaignScene<TScreen> : ScreenScene<TScreen> where TScreen : UiComponent
{
    protected static readonly HttpResultItem[] Loot =
    [
        Line(E_ITEM_EASY.gold, 28_600), Line(E_ITEM_EASY.playerExp, 50), Line(E_ITEM_EASY.heroExp, 1240), Line(E_ITEM_EASY.lvStone, 36), Line(650, 3),
    ];

    protected virtual int Stage => 8;

    public override void Prepare()
    {
        // There is no server at this address, so calls fail immediately.
        GameContext.Current.Get<NetworkSettings>().Address = new("http://127.0.0.1:9");
        HubPopUps.Current.SkipAll();
        OfflineGame.Prepare(Stage, [40401, 10401, 20002, 30002, 40002]);
        var player = NetworkMgr.inst;
        player.account = new() { user = new() { id = "plain" } };
        player.m_userInfo = new() { user = new() { display_name = "云小满", avatar_url = "1", MetaData = new() { level = 9, experience = 30 } } };
        player.m_httpRentInfos = [new() { type = 1, max = 2, left = 1 }, new() { type = 2, max = 3, left = 3 },
            new() { type = 3, max = 3, left = 0 }];
        Idle(Stage, 4 * 3600 + 59 * 60, Loot);
    }

    protected static void Idle(int stage, int seconds, HttpResultItem[] rewards, int used = 1) => NetworkMgr.inst.m_HttpAfkCheck = new()
    {
        stageId = stage, duration = seconds, maxHangOnTime = 8 * 3600, quickWithdrawCount = used, quickWithdrawMaxCount = 3,
        quickWithdrawCostItemCount = [0, 0, 50], rewards = rewards, receiveTime = (float)GameClock.Current.RealTime,
    };

    protected static HttpResultItem Line(int item, long count) => new() { itemType = 1, itemTypeId = item, count = count };
}

public sealed class MapScene : CampaignScene<StartUI>
{
    protected override void Steps()
    {
        Step("the story page", () =>
        {
            Open(view => view.onOpened(3));
            Assert.Equal("5关后有大奖", Screen.m_mapUI.m_customTips.title);
        });
        Step("the chest fills", () =>
        {
            Assert.Equal("some|much|full|empty", string.Join("|", new[] { 4 * 3600, 4 * 3600 + 1, 9 * 3600, 59 }.Select(Chest)));
            Assert.Equal("00:00:59", Screen.m_mapUI.m_afkBtn.m_afkTime.text);
            Assert.False(Screen.m_mapUI.m_afkBtn.m_afkRed.visible);
        });
        Step("a level that is missing", () =>
        {
            Idle(60, 7201, Loot);
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Assert.True(Screen.m_mapUI.m_limitRoot.visible);
            Tap(Screen.m_mapUI.m_fightBtn);
            Assert.Contains("级解锁", UIMgr.Ins.noticeShow[^1].m_msg.text);
            Assert.True(Screen.m_mapUI.m_afkBtn.m_afkRed.visible);
        });
        Step("back from a victory: the new yields", () =>
        {
            var place = Screen.m_mapUI.m_rewardShow.Position;
            Idle(9, 0, []);
            NetworkMgr.inst.enterNewStage = true;
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Wait(1200);
            Assert.True(Screen.m_mapUI.m_rewardShow.visible);
            Assert.False(NetworkMgr.inst.enterNewStage);
            // The same card is shown after every victory, so if it were moved, the moves would add up.
            Assert.Equal(place, Screen.m_mapUI.m_rewardShow.Position);
        });
        Step("a boss is looked at first", () =>
        {
            Idle(12, 0, []);
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Tap(Screen.m_mapUI.m_fightBtn);
            Assert.True(UIMgr.Ins.isOpen<MapInfoUI>() && UIMgr.Ins.isOpen<StartUI>());
        });
        Step("the story is over", () =>
        {
            Tap("MapInfoUI.m_closeBtn");
            Idle(120, 0, []);
            NetworkMgr.inst.m_HttpAfkCheck!.finished = NetworkMgr.inst.enterNewStage = true;
            NetworkMgr.inst.MetaData.level = 200;
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Wait(1200);
            var page = Screen.m_mapUI;
            Assert.Equal(("全部通关", "再战"), (page.m_customTips.title, page.m_fightBtn.title));
            Assert.False(page.m_hand.visible || page.m_rewardShow.visible || page.m_limitRoot.visible);
        });
        Step("its last fight has no prizes left", () =>
        {
            Tap(Screen.m_mapUI.m_fightBtn);
            Assert.False(Find<UiObject>("MapInfoUI.m_itemList").IsShown);
        });
    }

    private string Chest(int seconds)
    {
        Idle(8, seconds, Loot);
        Screen.m_mapUI.OnUpdate();
        return Screen.m_mapUI.m_afkBtn.m_state.SelectedPage;
    }
}

/// <summary>The globe behind the story: turned by hand, and on the way to the next chapter.</summary>
public sealed class ChapterScene : CampaignScene<StartUI>
{
    protected override int Stage => 36;

    private static EarthControl Globe => StartMgr.inst.earthControl!;
    private static float Tilt => Globe.sphere!.Angles.X;
    private static CityTitleUI Title(int chapter) => Globe.titleNodes[chapter];

    protected override void Steps()
    {
        Step("the last stage of a chapter", () => Open(view => view.onOpened(3)));
        Until("the globe", static () => StartMgr.inst.earthControl is { titleNodes.Count: > 0 });
        Step("names", () =>
        {
            Wait(100);
            Assert.Equal("Passed 12/12|Attack 12/12|Unlock 0/12",
                string.Join("|", new[] { 2, 3, 4 }.Select(static n => $"{Title(n).m_status.SelectedPage} {Title(n).m_sort.text}")));
        });
        Step("the ground follows the finger", () =>
        {
            float before = Title(3).y;
            Drag(Screen.m_mapUI.m_touchNode, 0, 120, 400);
            Assert.InRange(Title(3).y - before, 80, 200);
        });
        Step("and goes on for a moment", () =>
        {
            float left = Tilt;
            Wait(300);
            float after = Tilt;
            Assert.NotEqual(left, after);
            UiStage.Current.StartTouch(1, new(300, 500));
            Wait(300);
            Assert.Equal(after, Tilt);
            UiStage.Current.EndTouch(1, new(300, 500));
        });
        Step("a tap on the stage's plate turns back", () =>
        {
            Tap(Screen.m_mapUI.m_titleBg);
            Wait(2100);
            Assert.Equal(Globe.cityNodes[3].info!.rotation.X, Tilt, .01f);
        });
        Step("the chapter is won", () =>
        {
            NetworkMgr.inst.enterNewStage = true;
            Idle(37, 0, []);
            Screen.close();
            Open(view => view.onOpened(3));
            Wait(1000);
            Assert.Equal(("MapTarget_3to4", "Unlock", true), (Globe.targetPathAni!.State, Title(4).m_status.SelectedPage, UiRoot.Ins.IsBlocked));
        });
        Step("the next city opens", () => Wait(1500));
        Step("with a light", () =>
        {
            Wait(500);
            Assert.Equal(("MapTarget_4", "Attack", false), (Globe.targetPathAni!.State, Title(4).m_status.SelectedPage, UiRoot.Ins.IsBlocked));
            Assert.True(Title(4).littleCity!.Active);
            Assert.True(NetworkMgr.inst.enterNewStage, "The globe has shown the chapter; the yields wait for its second stage.");
        });
        Step("quiet again", () => Wait(4000));
        Step("the last chapter", () =>
        {
            Idle(120, 0, []);
            Screen.close();
            Open(view => view.onOpened(3));
            Wait(6000);
            Assert.Equal("MapTarget_10", Globe.targetPathAni!.State);
            Assert.Equal(Enumerable.Range(1, 10), Globe.titleNodes.Keys);
        });
    }
}

public sealed class StagePreviewScene : CampaignScene<MapInfoUI>
{
    protected override int Stage => 12;

    protected override void Steps()
    {
        Step("a boss stage", () =>
        {
            Open();
            Assert.True(Screen.m_bossCell.visible);
            Assert.Equal(Screen.m_enemys.Count(enemy => enemy != null) - 1, Screen.m_heroList.numItems);
            Assert.Equal(Screen.m_enemys.Sum(enemy => enemy?.roleCE ?? 0), double.Parse(Screen.m_enemyCe.text));
        });
        Step("away again", () =>
        {
            Tap(Screen.m_closeBtn);
            Assert.False(UIMgr.Ins.isOpen<MapInfoUI>());
        });
        Step("and back", () => Open());
        Step("into the fight", () =>
        {
            Tap(Screen.m_challageBtn);
            Assert.False(UIMgr.Ins.isOpen<MapInfoUI>());
        });
        Until("the team is chosen", () => UIMgr.Ins.isOpen<ReadyUI>());
    }
}

public sealed class BattleResultScene : CampaignScene<MapRewardUI>
{
    private readonly Trial boss = new(E_BATTLE_STAGE.Boss, new([Line(E_ITEM_EASY.gold, 900)]) { Damage = 12345.6f, IsKiller = true });
    private readonly Trial realm = new(E_BATTLE_STAGE.Phantom, new([Line(E_ITEM_EASY.gem, 20)]) { Type = 2, Level = 7 });

    protected override void Steps()
    {
        Step("a victory", () =>
        {
            StartMgr.inst.stage = E_BATTLE_STAGE.Story;
            NetworkMgr.inst.m_HttpStageReward = [.. Loot];
            Open(view => view.onOpened(true));
            Assert.Equal("【探险】" + CfgMgr.inst.mapCfg.getItem(Stage).num, Screen.m_levelID.text);
            string toWin = Screen.m_storyGuideText.text.Replace("通关", "").Split("即可解锁")[0];
            Assert.Equal($"通关主线{toWin}后开启", UsefulStuff.toSystemCfg(CfgMgr.inst.FindSystemNext(Stage)).openDesc);
        });
        Step("everything is counted", () =>
        {
            Wait(1500);
            Assert.StartsWith("80/", Screen.m_playeExpLine.m_expValue.text);
        });
        Step("a defeat", () =>
        {
            Screen.close();
            Open(view => view.onOpened(false));
            Assert.Equal(3, Screen.m_jumpList.m_jumpList.numItems);
        });
        Step("the stage that opens something tells so only once it is won", () =>
        {
            int last = UsefulStuff.toSystemCfg(CfgMgr.inst.FindSystemNext(Stage)).openValue - 1;
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = last;
            foreach (bool isWon in (bool[])[false, true])
            {
                Screen.close();
                Open(view => view.onOpened(isWon));
                Assert.Equal(isWon, Screen.m_storyGuideText.text.EndsWith("已解锁", StringComparison.Ordinal));
            }
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = Stage;
            Screen.close();
            Open(view => view.onOpened(false));
        });
        Step("against the world's boss", () =>
        {
            Enter(boss, null);
            Assert.Equal(("1.23", "万", "1234", ""),
                (Screen.m_damageValue.text, Screen.m_damageCompany.text, Screen.m_honorValue.text, Screen.m_honorCompany.text));
        });
        Step("a realm is won when it gave something", () =>
        {
            Enter(realm, false);
            Assert.Equal(("win", "魔殿幻境 第7层"), (Screen.m_resultState.SelectedPage, Screen.m_levelName.text));
        });
        Step("away", () =>
        {
            Tap(Screen.m_okBtn);
            Assert.Equal(1, realm.Left);
            Assert.False(UIMgr.Ins.isOpen<MapRewardUI>());
        });
    }

    private void Enter(Trial mode, bool? isWon)
    {
        BattleModes.Ins.Add(mode);
        StartMgr.inst.stage = mode.Stage;
        Screen.close();
        Open(view => view.onOpened(isWon));
    }

    private sealed class Trial(E_BATTLE_STAGE stage, BattleOutcome outcome) : BattleMode, IBattleOutcome
    {
        public int Left { get; private set; }
        public override E_BATTLE_STAGE Stage => stage;
        public override IReadOnlyList<LineUpOnField> Enemies() => [];
        public override System.Threading.Tasks.Task Report(FightResult result, System.Threading.Tasks.Task closing) => closing;
        public BattleOutcome TakeOutcome() => outcome;
        public void Leave(bool opensOtherScreen) => Left++;
    }
}

/// <summary>If a player loses while his heroes are still alive, the screen tells him why.</summary>
public sealed class OutOfRoundsScene : CampaignScene<MapRewardUI>
{
    protected override void Steps()
    {
        Step("a single round", () =>
        {
            BattleModes.Ins.Add(new Waves(Stage) { Rounds = 1 });
            StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, E_BATTLE_STAGE.Story);
        });
        Until("the formation screen", static () => UIMgr.Ins.isOpen<ReadyUI>() && !UiRoot.Ins.IsBlocked);
        Step("fight", () =>
        {
            Tap("ReadyUI.m_fightBtn");
            Wait(1500);
            BattleControl.Inst.Skip();
        });
        Until("the result", static () => UIMgr.Ins.isOpen<MapRewardUI>());
        Step("read it", () =>
        {
            Wait(600);
            Assert.Contains(UiReader.Texts(), static text => text.Contains("回合用完了"));
        });
    }
}

public sealed class StoryDialogueScene : CampaignScene<GuidePlotUI>
{
    private int told;

    protected override void Steps()
    {
        Step("a stage without a story goes on at once", () =>
        {
            PlotManager.inst.CheckPlayPlot(6, PlotStatus.BattleStart, () => told++);
            Assert.Equal(1, told);
            Assert.False(UIMgr.Ins.isOpen<GuidePlotUI>());
        });
        Step("the first line", () => PlotManager.inst.CheckPlayPlot(25, PlotStatus.BattleEnd, () => told++));
        Step("the second", () => Tap("GuidePlotUI"));
        Step("the end", () =>
        {
            Assert.Equal("好，希望之后都能像这样顺利就好了。", Find<UiText>("GuidePlotUI.m_statement").text);
            Tap("GuidePlotUI");
            Wait(500);
            Assert.Equal(2, told);
            Assert.False(UIMgr.Ins.isOpen<GuidePlotUI>());
        });
        Step("another, on a high window", () =>
        {
            GameScreen.Current.Resize(720, 1660);
            PlotManager.inst.CheckPlayPlot(5, PlotStatus.BattleStart, null);
            Wait(500);
            Assert.True(Find<UiLoader>("GuidePlotUI.m_rolePicture").CanvasBox
                .IntersectsWith(Find<UiComponent>("GuidePlotUI.m_speech").CanvasBox), "The speaker doesn't stand behind his words.");
        });
    }
}

public sealed class IdleStatusScene : CampaignScene<AfkInfoUI>
{
    protected override void Steps()
    {
        Step("what has gathered", () =>
        {
            Idle(Stage, 2 * 3600 + 59 * 60 + 58, Loot);
            Open();
            Assert.Contains("2[/color]小时[color=#FFFF00]59", Screen.m_afkTimeText.text);
            Assert.True(Screen.m_rewardBtn.IsEnabled);
        });
        Until("monsters have come to the meadow", () => Meadow.selfBhv is { enemyList.Count: > 0 }, 30_000);
        Until("and the hero has beaten them", () => Meadow.selfBhv!.enemyList.Count == 0, 30_000);
        Step("six come, one every two seconds, then nobody for ten", () =>
        {
            HashSet<SceneObject> seen = [];
            List<double> came = [];
            for (int i = 0; i < 500; i++)
            {
                Wait(100);
                if (Meadow.selfBhv!.enemyList.Count(seen.Add) > 0) came.Add(GameClock.Current.RealTime);
            }
            string pauses = string.Join(' ', came.Zip(came.Skip(1), static (one, next) => Math.Round(next - one)));
            Assert.Contains("10 2 2 2 2 2 10", pauses);
        });
        Step("it ends with the dialog", () =>
        {
            var meadow = Meadow;
            Tap(Screen.m_closeBtn);
            Assert.True(meadow.IsNullOrDestroyed());
        });
        Step("nothing yet", () =>
        {
            Idle(Stage, 20, []);
            Open();
            Assert.True(Screen.m_emptyTip.visible);
            Assert.False(Screen.m_rewardBtn.IsEnabled);
        });
        Step("no more goes in", () =>
        {
            Screen.close();
            Idle(Stage, 8 * 3600, Loot);
            Open();
            Wait(61_000);
            Assert.Equal(AfkInfoUI.TimeText(8 * 3600) + "（满了）", Screen.m_afkTimeText.text);
        });
    }

    private AFKMgr Meadow => Screen.m_idleFight.View!.Object.Get<AFKMgr>()!;
}

public sealed class IdleRewardScene : CampaignScene<AfkRewardUI>
{
    protected override void Steps()
    {
        Step("what two hours brought", () =>
        {
            NetworkMgr.inst.m_HttpQuickReward = new() { rewards = Loot };
            Open(view => view.onOpened(true));
            Assert.Contains("2[/color]小时[color=#FFFF00]0", Screen.m_afkTimeText.text);
        });
    }
}

public sealed class QuickClaimScene : CampaignScene<AfkQuickUI>
{
    protected override void Steps()
    {
        Step("a free claim is left", () => Expect(1, "今日免费次数: 1", "plain", true));
        Step("the next one costs", () => Expect(2, "今日剩余次数: 1", "price", true));
        Step("none is left", () => Expect(3, "今日剩余次数: 0", "plain", false));
        Step("a tap hears so", () =>
        {
            Tap(Screen.m_quickBtn);
            Assert.Equal("剩余次数不足！", UIMgr.Ins.noticeShow[^1].m_msg.text);
        });
    }

    private void Expect(int used, string left, string page, bool canClaim)
    {
        UIMgr.Ins.CloseView<AfkQuickUI>();
        Idle(Stage, 60, Loot, used);
        Open();
        Assert.Equal((left, page, canClaim), (Screen.m_leftQuickText.text, Screen.m_quickBtn.m_typeState.SelectedPage, !Screen.m_quickBtn.greyed));
    }
}

public sealed class RentScene : PlayerScene<RentUI>
{
    protected override void Steps()
    {
        Step("three sizes, shortly before midnight", () =>
        {
            Player.Stage(10).Change(static account => account.Part<Server.RentState>().taken = [0, 0, 3]).PassTime(new TimeSpan(13, 30, 5));
            UIMgr.Ins.openDialog<RentUI>();
            Wait(1500);
            Assert.StartsWith("00:29:", Screen.m_leftTime.text);
            Assert.True(Screen.m_rentBtn1.m_red.visible);
        });
        Step("nothing left", () =>
        {
            Tap(Screen.m_rentBtn3);
            Assert.Equal("剩余次数不足！", UIMgr.Ins.noticeShow[^1].m_msg.text);
        });
    }
}
