/*
 * Plays through the screens of the story and checks what they show. Most scenes derive from
 * CampaignScene, which has no server: Prepare and SetIdleRewards write the data of the player
 * straight into NetworkMgr.inst, and the idle rewards also carry his stage. A step then opens a
 * screen, or sends REFRESH_AFK to one that is open, and reads its elements. The steps of a scene
 * build on each other, so data and open screens left by one are the start of the next. RentScene
 * differs: it changes the account of a player on a server.
 */
using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene with a player in the story, without a server.</summary>
public abstract class CampaignScene<TScreen> : ScreenScene<TScreen> where TScreen : UiComponent
{
    /// <summary>In seconds.</summary>
    protected const int Minute = 60, Hour = 3600;
    /// <summary>
    /// Ten chapters of 12 stages. ChapterScene expects ten names on the globe and the last path at
    /// chapter 10.
    /// </summary>
    protected const int LastStage = 120;

    private const int CookShards = 650;

    /// <summary>
    /// Shared by several scenes. BattleResultScene depends on the 50 points of player experience in
    /// it.
    /// </summary>
    protected static readonly HttpResultItem[] Rewards =
    [
        Item(E_ITEM_EASY.gold, 28_600), Item(E_ITEM_EASY.playerExp, 50), Item(E_ITEM_EASY.heroExp, 1240), Item(E_ITEM_EASY.lvStone, 36),
        Item(CookShards, 3),
    ];

    /// <summary>The stage that the player fights next.</summary>
    protected virtual int Stage => 8;

    /// <summary>
    /// Stage is read here, so a scene that overrides it changes both the line-up's stage and the
    /// one in the idle rewards.
    /// </summary>
    public override void Prepare()
    {
        // There is no server at this address, so calls fail immediately.
        GameContext.Current.Get<NetworkSettings>().Address = new("http://127.0.0.1:9");
        HubPopUps.Current.SkipAll();
        int[] team = [40401, 10401, 20002, 30002, 40002];
        OfflineGame.Prepare(Stage, team);
        var player = NetworkMgr.inst;
        player.account = new() { user = new() { id = "plain" } };
        // Later steps need these numbers: level 9 is too low for stage 60 in MapScene, and the
        // experience of 30 grows to 80 in BattleResultScene.
        player.m_userInfo = new() { user = new() { display_name = "云小满", avatar_url = "1", MetaData = new() { level = 9, experience = 30 } } };
        player.m_httpRentInfos = [new() { type = 1, max = 2, left = 1 }, new() { type = 2, max = 3, left = 3 },
            new() { type = 3, max = 3, left = 0 }];
        // These are 17,940 seconds, more than half of the 28,800 after which the rewards are full.
        SetIdleRewards(Stage, 4 * Hour + 59 * Minute, Rewards);
    }

    /// <summary>
    /// Sets the player's stage and idle rewards. They are full after 8 hours. Of three quick claims a day, the third costs diamonds.
    /// </summary>
    /// <param name="seconds">How long the rewards have been collected.</param>
    /// <param name="usedClaims">How many quick claims the player has made today.</param>
    protected static void SetIdleRewards(int stage, int seconds, HttpResultItem[] rewards, int usedClaims = 1) =>
        NetworkMgr.inst.m_HttpAfkCheck = new()
        {
            stageId = stage, duration = seconds, maxHangOnTime = 8 * Hour, quickWithdrawCount = usedClaims, quickWithdrawMaxCount = 3,
            quickWithdrawCostItemCount = [0, 0, 50], rewards = rewards, receiveTime = (float)GameClock.Current.RealTime,
        };

    /// <summary>
    /// All rewards get the same type, so only itemTypeId tells them apart.
    /// </summary>
    protected static HttpResultItem Item(int item, long count) =>
        new() { itemType = (int)rewardItem.RewardType.道具1, itemTypeId = item, count = count };
}

/// <summary>The story page of the hub.</summary>
public sealed class MapScene : CampaignScene<StartUI>
{
    /// <summary>
    /// Only the first step opens the page. The later ones replace the idle rewards and send
    /// REFRESH_AFK, so that the open page shows the new state.
    /// </summary>
    protected override void Steps()
    {
        Step("the story page", () =>
        {
            // From stage 8, five victories are needed: 8, 9, 10, 11 and 12.
            Open(view => view.onOpened(StartUI.StoryMap));
            // The next grand prize is at stage 12.
            Assert.Equal("5关后有大奖", Screen.m_mapUI.m_customTips.title);
        });
        Step("the chest of idle rewards shows how full it is", () =>
        {
            // Up to half of the 8 hours, more than half, more than 8 hours, and less than a minute.
            int[] seconds = [4 * Hour, 4 * Hour + 1, 9 * Hour, Minute - 1];
            // Exactly half still counts as "some", and one second more as "much". Select runs
            // while the two lists are compared, in order, so the page is left in the state for 59
            // seconds, which the next two lines check.
            Assert.Equal(["some", "much", "full", "empty"], seconds.Select(ChestAfter));
            Assert.Equal("00:00:59", Screen.m_mapUI.m_afkBtn.m_afkTime.text);
            Assert.False(Screen.m_mapUI.m_afkBtn.m_afkRed.visible);
        });
        Step("the player's level is too low for the stage", () =>
        {
            // Just over two hours are also enough for the red mark on the chest, which was hidden
            // at 59 seconds. It is checked at the end of this step.
            SetIdleRewards(stage: 60, 2 * Hour + 1, Rewards);
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Assert.True(Screen.m_mapUI.m_limitRoot.visible);
            Tap(Screen.m_mapUI.m_fightBtn);
            // The last entry is the newest notice, so this is the answer to the tap.
            Assert.Contains("级解锁", UIMgr.Ins.noticeShow[^1].m_msg.text);
            Assert.True(Screen.m_mapUI.m_afkBtn.m_afkRed.visible);
        });
        Step("after a victory: the new idle rewards per minute", () =>
        {
            var place = Screen.m_mapUI.m_rewardShow.Position;
            SetIdleRewards(stage: 9, seconds: 0, []);
            // Must be set before the event, because the refresh shows the card only for a stage
            // that was just won. Showing it uses the flag up, so it is false afterwards.
            NetworkMgr.inst.enterNewStage = true;
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Wait(1200);
            Assert.True(Screen.m_mapUI.m_rewardShow.visible);
            Assert.False(NetworkMgr.inst.enterNewStage);
            // The same card is shown after every victory, so if it were moved, the moves would add up.
            Assert.Equal(place, Screen.m_mapUI.m_rewardShow.Position);
        });
        Step("a stage with a boss opens its preview first", () =>
        {
            SetIdleRewards(stage: 12, seconds: 0, []);
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Tap(Screen.m_mapUI.m_fightBtn);
            // The preview opens on top of the hub, which stays open, so the next step can continue
            // on the same page after closing the preview.
            Assert.True(UIMgr.Ins.isOpen<MapInfoUI>() && UIMgr.Ins.isOpen<StartUI>());
        });
        Step("the last stage is won", () =>
        {
            // The preview is still open from the step before and would cover the page.
            Tap("MapInfoUI.m_closeBtn");
            SetIdleRewards(LastStage, seconds: 0, []);
            // Both flags are set after SetIdleRewards, because that replaces the whole object. The
            // new stage would normally bring up the card with the rewards, but after the last
            // stage there is none, as checked below.
            NetworkMgr.inst.m_HttpAfkCheck!.finished = NetworkMgr.inst.enterNewStage = true;
            // High enough that the hint about a level that is too low stays hidden.
            NetworkMgr.inst.MetaData.level = 200;
            EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
            Wait(1200);
            var page = Screen.m_mapUI;
            Assert.Equal(("全部通关", "再战"), (page.m_customTips.title, page.m_fightBtn.title));
            Assert.False(page.m_hand.visible || page.m_rewardShow.visible || page.m_limitRoot.visible);
        });
        Step("the preview of the last stage shows no more rewards", () =>
        {
            Tap(Screen.m_mapUI.m_fightBtn);
            Assert.False(Find<UiObject>("MapInfoUI.m_itemList").IsShown);
        });
    }

    /// <summary>The state of the chest when rewards have been collected for this time.</summary>
    private string ChestAfter(int seconds)
    {
        // SetIdleRewards takes the current time as the time of receipt, and OnUpdate is called
        // directly instead of waiting for a frame. So the chest shows exactly this number of
        // seconds, without any that pass in between.
        SetIdleRewards(Stage, seconds, Rewards);
        Screen.m_mapUI.OnUpdate();
        return Screen.m_mapUI.m_afkBtn.m_state.SelectedPage;
    }
}

/// <summary>The globe behind the story page: turned by touch, and turning to the next chapter. Each chapter has 12 stages.</summary>
public sealed class ChapterScene : CampaignScene<StartUI>
{
    /// <summary>The last stage of chapter 3.</summary>
    protected override int Stage => 36;

    /// <summary>
    /// Null until the globe is loaded. The second step waits for that, so only the steps after it
    /// may use this and the members below.
    /// </summary>
    private static EarthControl Globe => StartMgr.inst.earthControl!;
    private static float Tilt => Globe.sphere!.Angles.X;
    /// <summary>
    /// The key is the number of the chapter, starting at 1, and not an index.
    /// </summary>
    private static CityTitleUI Title(int chapter) => Globe.titleNodes[chapter];

    /// <summary>
    /// The order matters: the globe is first turned away by hand, then turned back, and only then
    /// moved on to chapter 4. The last steps reopen the page, because the move to another chapter
    /// begins when it opens.
    /// </summary>
    protected override void Steps()
    {
        Step("the last stage of a chapter", () => Open(view => view.onOpened(StartUI.StoryMap)));
        // The control alone isn't enough, since the next step reads the names of chapters 2 to 4.
        Until("the globe is loaded", static () => StartMgr.inst.earthControl is { titleNodes.Count: > 0 });
        Step("the names of the chapters", () =>
        {
            Wait(100);
            static string Describe(int chapter) => $"{Title(chapter).m_status.SelectedPage} {Title(chapter).m_sort.text}";
            // For the chapter that the player attacks, the number of his stage.
            string[] chapters = [Describe(2), Describe(3), Describe(4)];
            // Stage 36 is the twelfth of chapter 3, as 36 = 3 * 12. Chapter 2 is behind the
            // player, and chapter 4 has not begun.
            Assert.Equal(["Passed 12/12", "Attack 12/12", "Unlock 0/12"], chapters);
        });
        Step("the globe's surface follows the finger", () =>
        {
            float before = Title(3).y;
            Drag(Screen.m_mapUI.m_touchNode, x: 0, y: 120, ms: 400);
            // The name lies on a turning sphere, so it moves by roughly the 120 pixels of the
            // finger, but not exactly.
            Assert.InRange(Title(3).y - before, 80, 200);
        });
        Step("the globe continues to turn until the next touch", () =>
        {
            // Uses the swing left by the drag in the step before, so nothing may wait or touch the
            // globe in between. The new touch stops it completely: after another 300 ms the angle
            // is exactly the same. The finger is lifted where it was put down, so it doesn't drag
            // the globe.
            float atRelease = Tilt;
            Wait(300);
            float later = Tilt;
            Assert.NotEqual(atRelease, later);
            UiStage.Current.StartTouch(1, new(300, 500));
            Wait(300);
            Assert.Equal(later, Tilt);
            UiStage.Current.EndTouch(1, new(300, 500));
        });
        Step("a tap on the name of the stage turns the globe back to its chapter", () =>
        {
            Tap(Screen.m_mapUI.m_titleBg);
            Wait(2100);
            // The angle is compared with the one stored for the city of chapter 3, with a small
            // tolerance because the turn is animated.
            Assert.Equal(Globe.cityNodes[3].info!.rotation.X, Tilt, .01f);
        });
        Step("the chapter is won", () =>
        {
            // The flag and the new stage must be in place before the page opens again. Stage + 1
            // is 37, the first stage of chapter 4. One second after opening, the path from 3 to 4
            // is still running, so chapter 4 is still locked and the player can't tap anything.
            NetworkMgr.inst.enterNewStage = true;
            SetIdleRewards(Stage + 1, seconds: 0, []);
            Screen.close();
            Open(view => view.onOpened(StartUI.StoryMap));
            Wait(1000);
            Assert.Equal(("MapTarget_3to4", "Unlock", true), (Globe.targetPathAni!.State, Title(4).m_status.SelectedPage, UiRoot.Ins.IsBlocked));
        });
        Step("the city of the next chapter appears", () => Wait(1500));
        Step("a light on the name of the chapter", () =>
        {
            Wait(500);
            // About three seconds after opening, from waits of 1000, 1500 and 500 ms, the path has
            // arrived, the chapter can be attacked and input is possible again.
            Assert.Equal(("MapTarget_4", "Attack", false), (Globe.targetPathAni!.State, Title(4).m_status.SelectedPage, UiRoot.Ins.IsBlocked));
            Assert.True(Title(4).littleCity!.Active);
            Assert.True(NetworkMgr.inst.enterNewStage, "The new idle rewards must not be shown for the first stage of a chapter.");
        });
        Step("all effects have ended", () => Wait(4000));
        Step("the last chapter", () =>
        {
            SetIdleRewards(LastStage, seconds: 0, []);
            Screen.close();
            Open(view => view.onOpened(StartUI.StoryMap));
            Wait(6000);
            Assert.Equal("MapTarget_10", Globe.targetPathAni!.State);
            // Also checks the order of the names, from chapter 1 to 10.
            Assert.Equal(Enumerable.Range(1, 10), Globe.titleNodes.Keys);
        });
    }
}

/// <summary>The preview of a stage with a boss.</summary>
public sealed class StagePreviewScene : CampaignScene<MapInfoUI>
{
    /// <summary>A stage with a boss.</summary>
    protected override int Stage => 12;

    protected override void Steps()
    {
        Step("the enemies", () =>
        {
            Open();
            Assert.True(Screen.m_bossCell.visible);
            // The boss isn't in the list of the other enemies.
            Assert.Equal(Screen.m_enemys.Count(static enemy => enemy != null) - 1, Screen.m_heroList.numItems);
            // Unlike the list, the sum includes the boss. Empty seats are null and add 0.
            Assert.Equal(Screen.m_enemys.Sum(static enemy => enemy?.roleCE ?? 0), double.Parse(Screen.m_enemyCe.text));
        });
        Step("closed", () =>
        {
            Tap(Screen.m_closeBtn);
            Assert.False(UIMgr.Ins.isOpen<MapInfoUI>());
        });
        // The step before closed the preview, and the fight is started from it.
        Step("opened again", () => Open());
        Step("to the fight", () =>
        {
            Tap(Screen.m_challageBtn);
            Assert.False(UIMgr.Ins.isOpen<MapInfoUI>());
        });
        Until("the screen on which the player arranges his team", () => UIMgr.Ins.isOpen<ReadyUI>());
    }
}

/// <summary>The result screen after fights of several modes.</summary>
public sealed class BattleResultScene : CampaignScene<MapRewardUI>
{
    /// <summary>
    /// Kept in fields because the last step counts the calls to the second mode after its result
    /// was shown.
    /// </summary>
    private readonly FakeMode worldBoss = new(E_BATTLE_STAGE.Boss, new([Item(E_ITEM_EASY.gold, 900)]) { Damage = 12345.6f, IsKiller = true });
    private readonly FakeMode phantomRealm = new(E_BATTLE_STAGE.Phantom, new([Item(E_ITEM_EASY.gem, 20)]) { Type = 2, Level = 7 });

    protected override void Steps()
    {
        Step("a victory", () =>
        {
            StartMgr.inst.stage = E_BATTLE_STAGE.Story;
            // The spread makes a new collection, so the shared array itself isn't handed over.
            NetworkMgr.inst.m_HttpStageReward = [.. Rewards];
            Open(view => view.onOpened(won: true));
            Assert.Equal("【探险】" + CfgMgr.inst.mapCfg.getItem(Stage).num, Screen.m_levelID.text);
            // The hint names the same stage for the next feature as the feature's own description.
            string stageToWin = Screen.m_storyGuideText.text.Replace("通关", "").Split("即可解锁")[0];
            // The hint has the form 通关X即可解锁…, so removing the start and cutting at 即可解锁 leaves
            // only X. The description of the feature must contain the same X.
            Assert.Equal($"通关主线{stageToWin}后开启", UsefulStuff.toSystemCfg(CfgMgr.inst.FindSystemNext(Stage)).openDesc);
        });
        Step("the player's experience after counting up", () =>
        {
            Wait(1500);
            // The player had 30, and the rewards contain 50.
            Assert.StartsWith("80/", Screen.m_playeExpLine.m_expValue.text);
        });
        Step("a defeat, with three suggestions", () =>
        {
            // The outcome is passed to onOpened, so a new one needs the screen to be closed and
            // opened again.
            Screen.close();
            Open(view => view.onOpened(won: false));
            Assert.Equal(3, Screen.m_jumpList.m_jumpList.numItems);
        });
        Step("a stage that unlocks a feature says so only after a victory", () =>
        {
            // After a victory here, the player stands before the stage at which the feature opens.
            int unlockingStage = UsefulStuff.toSystemCfg(CfgMgr.inst.FindSystemNext(Stage)).openValue - 1;
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = unlockingStage;
            // The same stage is shown first as lost and then as won, so only the outcome can make
            // the difference in the text.
            foreach (bool isWon in (bool[])[false, true])
            {
                Screen.close();
                Open(view => view.onOpened(isWon));
                Assert.Equal(isWon, Screen.m_storyGuideText.text.EndsWith("已解锁", StringComparison.Ordinal));
            }
            // The stage is kept in NetworkMgr and not in the screen, so it must be set back before
            // the screen opens again.
            NetworkMgr.inst.m_HttpAfkCheck!.stageId = Stage;
            Screen.close();
            Open(view => view.onOpened(won: false));
        });
        Step("the damage to the world boss, and a tenth of it as honour points", () =>
        {
            // The outcome is neither a victory nor a defeat, hence null. 12345.6 is shown as 1.23
            // with the unit 万, which is 10,000. A tenth is 1234.56, shown as 1234: the fraction is
            // cut off, as rounding would give 1235. It is below 10,000 and so has no unit.
            ShowResult(worldBoss, won: null);
            Assert.Equal(("1.23", "万", "1234", ""),
                (Screen.m_damageValue.text, Screen.m_damageCompany.text, Screen.m_honorValue.text, Screen.m_honorCompany.text));
        });
        Step("a lost fight in the phantom realm is shown as a victory if it gave rewards", () =>
        {
            // The outcome of this mode contains 20 gems, and these decide the state "win" although
            // won is false.
            ShowResult(phantomRealm, won: false);
            Assert.Equal(("win", "魔殿幻境 第7层"), (Screen.m_resultState.SelectedPage, Screen.m_levelName.text));
        });
        Step("closed", () =>
        {
            Tap(Screen.m_okBtn);
            // Closing the result with the button leaves the mode exactly once.
            Assert.Equal(1, phantomRealm.LeaveCalls);
            Assert.False(UIMgr.Ins.isOpen<MapRewardUI>());
        });
    }

    /// <summary>
    /// Makes the mode known and its stage the current one before the screen opens, because the
    /// screen takes the outcome from the mode of the current stage.
    /// </summary>
    private void ShowResult(FakeMode mode, bool? won)
    {
        BattleModes.Ins.Add(mode);
        StartMgr.inst.stage = mode.Stage;
        Screen.close();
        Open(view => view.onOpened(won));
    }

    /// <summary>A mode without fights, which only has an outcome.</summary>
    private sealed class FakeMode(E_BATTLE_STAGE stage, BattleOutcome outcome) : BattleMode, IBattleOutcome
    {
        public int LeaveCalls { get; private set; }
        public override E_BATTLE_STAGE Stage => stage;
        public override IReadOnlyList<LineUpOnField> Enemies() => [];
        /// <summary>
        /// Reports nothing: it hands back the given task, so whoever waits for the report only
        /// waits for the closing.
        /// </summary>
        public override System.Threading.Tasks.Task Report(FightResult result, System.Threading.Tasks.Task closing) => closing;
        /// <summary>
        /// Returns the same outcome however often it is taken.
        /// </summary>
        public BattleOutcome TakeOutcome() => outcome;
        public void Leave(bool opensOtherScreen) => LeaveCalls++;
    }
}

/// <summary>If a player loses while his heroes are still alive, the screen tells him why.</summary>
public sealed class OutOfRoundsScene : CampaignScene<MapRewardUI>
{
    protected override void Steps()
    {
        Step("a fight of a single round", () =>
        {
            // The mode must be added before the battle is loaded, so that the fight starts with a
            // limit of one round. That is too short to beat the enemies, and heroes survive the
            // defeat.
            BattleModes.Ins.Add(new MultiStageBattle(Stage) { Rounds = 1 });
            StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, E_BATTLE_STAGE.Story);
        });
        // The screen can be open while input is still blocked, and a tap would then be lost.
        Until("the formation screen", static () => UIMgr.Ins.isOpen<ReadyUI>() && !UiRoot.Ins.IsBlocked);
        Step("fight", () =>
        {
            Tap("ReadyUI.m_fightBtn");
            Wait(1500);
            BattleControl.Inst.Skip();
        });
        Until("the result", static () => UIMgr.Ins.isOpen<MapRewardUI>());
        Step("the reason for the defeat", () =>
        {
            Wait(600);
            Assert.Contains(UiReader.Texts(), static text => text.Contains("回合用完了"));
        });
    }
}

/// <summary>The dialogues of the story.</summary>
public sealed class StoryDialogueScene : CampaignScene<GuidePlotUI>
{
    /// <summary>How many dialogues have ended.</summary>
    private int ended;

    protected override void Steps()
    {
        Step("for a stage without a dialogue, the game continues immediately", () =>
        {
            // There is no wait before the assertion, so the callback must run during this call.
            PlotManager.inst.CheckPlayPlot(level: 6, PlotStatus.BattleStart, () => ended++);
            Assert.Equal(1, ended);
            Assert.False(UIMgr.Ins.isOpen<GuidePlotUI>());
        });
        // This callback only runs after the taps of the next two steps, when it raises the count
        // from 1 to 2.
        Step("the first line of a dialogue", () => PlotManager.inst.CheckPlayPlot(level: 25, PlotStatus.BattleEnd, () => ended++));
        Step("the second and last line", () => Tap("GuidePlotUI"));
        Step("the end of the dialogue", () =>
        {
            // Read before the tap, which closes the dialogue because no line follows.
            Assert.Equal("好，希望之后都能像这样顺利就好了。", Find<UiText>("GuidePlotUI.m_statement").text);
            Tap("GuidePlotUI");
            Wait(500);
            Assert.Equal(2, ended);
            Assert.False(UIMgr.Ins.isOpen<GuidePlotUI>());
        });
        Step("another dialogue, in a high window", () =>
        {
            GameScreen.Current.Resize(720, 1660);
            // Without a callback, the dialogue is just shown. The window was resized first, so the
            // picture and the text are placed for the greater height.
            PlotManager.inst.CheckPlayPlot(level: 5, PlotStatus.BattleStart, callBack: null);
            Wait(500);
            Assert.True(Find<UiLoader>("GuidePlotUI.m_rolePicture").CanvasBox
                .IntersectsWith(Find<UiComponent>("GuidePlotUI.m_speech").CanvasBox), "The speaker must stand behind the text.");
        });
    }
}

/// <summary>The dialog with the idle rewards, and the small fight on the meadow in it.</summary>
public sealed class IdleStatusScene : CampaignScene<AfkInfoUI>
{
    protected override void Steps()
    {
        Step("the rewards of almost three hours", () =>
        {
            // Two seconds short of three hours. The text shows 2 hours and 59 minutes, so started
            // minutes aren't rounded up.
            SetIdleRewards(Stage, 2 * Hour + 59 * Minute + 58, Rewards);
            Open();
            Assert.Contains("2[/color]小时[color=#FFFF00]59", Screen.m_afkTimeText.text);
            Assert.True(Screen.m_rewardBtn.IsEnabled);
        });
        // selfBhv may still be null here, which the pattern treats like an empty meadow.
        Until("there are monsters on the meadow", () => Meadow.selfBhv is { enemyList.Count: > 0 }, 30_000);
        // The next step can then begin to measure with no monster on the meadow.
        Until("the hero has beaten them", () => Meadow.selfBhv!.enemyList.Count == 0, 30_000);
        Step("a wave has six monsters, one every two seconds, and the next wave comes ten seconds later", () =>
        {
            HashSet<SceneObject> seen = [];
            List<double> arrivals = [];
            // 500 waits of 100 ms are 50 seconds. A wave takes 20 seconds, five pauses of 2 and
            // one of 10, so a whole wave with the long pauses around it fits in.
            for (int i = 0; i < 500; i++)
            {
                Wait(100);
                // Add is true only for a monster that wasn't seen before, and beaten ones stay in
                // the set. Count goes through the whole list, so each new monster is remembered
                // even if several come at once.
                bool hasNewMonster = Meadow.selfBhv!.enemyList.Count(seen.Add) > 0;
                if (hasNewMonster) arrivals.Add(GameClock.Current.RealTime);
            }
            // Pairs each arrival with the next one. Rounding to whole seconds removes the error of
            // up to 100 ms from looking only ten times a second: arrivals at 30.1, 32.1 and 34.2
            // give "2 2".
            string pauses = string.Join(' ', arrivals.Zip(arrivals.Skip(1), static (arrival, next) => Math.Round(next - arrival)));
            Assert.Contains("10 2 2 2 2 2 10", pauses);
        });
        Step("closing the dialog removes the meadow", () =>
        {
            // Kept in a variable, because the property goes through the dialog, which is closed
            // when the meadow is checked.
            var meadow = Meadow;
            Tap(Screen.m_closeBtn);
            Assert.True(meadow.IsNullOrDestroyed());
        });
        Step("no rewards in the first minute", () =>
        {
            SetIdleRewards(Stage, seconds: 20, []);
            Open();
            Assert.True(Screen.m_emptyTip.visible);
            Assert.False(Screen.m_rewardBtn.IsEnabled);
        });
        Step("after eight hours, nothing is added", () =>
        {
            Screen.close();
            SetIdleRewards(Stage, 8 * Hour, Rewards);
            Open();
            // Longer than a minute, so the text would change if the time still counted. It must
            // stay at eight hours, with the note that the rewards are full.
            Wait(61_000);
            Assert.Equal(AfkInfoUI.TimeText(8 * Hour) + "（满了）", Screen.m_afkTimeText.text);
        });
    }

    /// <summary>
    /// Only usable while the dialog is open and has created its view.
    /// </summary>
    private AFKMgr Meadow => Screen.m_idleFight.View!.Object.Get<AFKMgr>()!;
}

/// <summary>The rewards after a quick claim.</summary>
public sealed class IdleRewardScene : CampaignScene<AfkRewardUI>
{
    protected override void Steps()
    {
        Step("the rewards of two hours", () =>
        {
            // Must be set before the screen opens. The two hours belong to a quick claim: the idle
            // rewards from Prepare have run for 4 hours and 59 minutes.
            NetworkMgr.inst.m_HttpQuickReward = new() { rewards = Rewards };
            Open(view => view.onOpened(isQuick: true));
            Assert.Contains("2[/color]小时[color=#FFFF00]0", Screen.m_afkTimeText.text);
        });
    }
}

/// <summary>The dialog for quick claims, after one, two and three claims of the day.</summary>
public sealed class QuickClaimScene : CampaignScene<AfkQuickUI>
{
    protected override void Steps()
    {
        // The day has three claims, which cost 0, 0 and 50. After one, the next is free, so the
        // text counts free claims. After two, only the one with a price is left. After three, the
        // button shows no price and is grey.
        Step("a free claim is left", () => Expect(usedClaims: 1, "今日免费次数: 1", buttonPage: "plain", canClaim: true));
        Step("the last claim costs diamonds", () => Expect(usedClaims: 2, "今日剩余次数: 1", buttonPage: "price", canClaim: true));
        Step("no claim is left", () => Expect(usedClaims: 3, "今日剩余次数: 0", buttonPage: "plain", canClaim: false));
        Step("a tap shows a message", () =>
        {
            // The dialog is still open from the step before. The grey button still takes the tap
            // and answers with a message.
            Tap(Screen.m_quickBtn);
            Assert.Equal("剩余次数不足！", UIMgr.Ins.noticeShow[^1].m_msg.text);
        });
    }

    private void Expect(int usedClaims, string claimsLeft, string buttonPage, bool canClaim)
    {
        // Closes the dialog before the claims change, so that it is built again from the new
        // numbers.
        UIMgr.Ins.CloseView<AfkQuickUI>();
        SetIdleRewards(Stage, Minute, Rewards, usedClaims);
        Open();
        Assert.Equal((claimsLeft, buttonPage, canClaim),
            (Screen.m_leftQuickText.text, Screen.m_quickBtn.m_typeState.SelectedPage, !Screen.m_quickBtn.greyed));
    }
}

/// <summary>The dialog for collecting rent, with its three types.</summary>
public sealed class RentScene : PlayerScene<RentUI>
{
    protected override void Steps()
    {
        Step("half an hour before midnight", () =>
        {
            // The clock of the tests starts at ten in the morning. All claims of type 3 are used.
            Player.Stage(10).Change(static account => account.Part<Server.RentState>().taken = [0, 0, 3]).PassTime(new TimeSpan(13, 30, 5));
            UIMgr.Ins.openDialog<RentUI>();
            Wait(1500);
            // 10:00 plus 13:30:05 is 23:30:05, so 29 minutes and 55 seconds are left until
            // midnight. The seconds continue to run during the wait and are left out of the
            // comparison.
            Assert.StartsWith("00:29:", Screen.m_leftTime.text);
            Assert.True(Screen.m_rentBtn1.m_red.visible);
        });
        Step("a type without claims left", () =>
        {
            // The other types still have claims, as the red mark on the first shows, so only this
            // button leads to the message.
            Tap(Screen.m_rentBtn3);
            Assert.Equal("剩余次数不足！", UIMgr.Ins.noticeShow[^1].m_msg.text);
        });
    }
}
