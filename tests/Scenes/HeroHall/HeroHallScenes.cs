using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene that compares what the hero hall has promised with what the player gets.</summary>
public abstract class HeroHallScene : HouseScene<HeroMgrUI>
{
    private List<rewardItem> preview = [];

    /// <summary>Stores what a preview has shown, to compare it with the result.</summary>
    protected void RememberPreview(IEnumerable<rewardItem> promised) => preview = [.. promised];

    /// <summary>Whether the reward window shows exactly what the preview has shown.</summary>
    protected bool IsGivenAsPromised()
    {
        if (!IsOpen<RewardUI>() || preview.Count == 0) return false;
        var given = Net.m_HttpResultItems!.Select(heroItemListController.ToReward);
        return Sums(preview).SetEquals(Sums(given));
    }

    /// <summary>Adds up the counts of equal rewards, because the two lists may split them in different ways.</summary>
    private static HashSet<(int Type, int Id, long Count)> Sums(IEnumerable<rewardItem> rewards) =>
    [
        .. from reward in rewards
           group reward.count by (reward.type, reward.id) into counts
           select (counts.Key.type, counts.Key.id, counts.Sum()),
    ];
}

/// <summary>Dismissing heroes, with the warning for valuable ones.</summary>
public sealed class HeroDismissalScene : HeroHallScene
{
    /// <summary>The ids of two heroes whom the player shouldn't dismiss.</summary>
    private string inResonance = "", epic = "";

    protected override void Steps()
    {
        Step("a crowded hall", () =>
        {
            Player.Stage(40).Team(level: 20);
            const int commonHero = 10001, epicHero = 10401;
            (inResonance, epic) = (Player.Hero(commonHero, star: 1), Player.Hero(epicHero, star: 1));
            Player.Await(() => Net.setSyncCellHero(pos: 1, inResonance));
            Player.Change(static account =>
            {
                // The red dots appear from thirty common heroes on. The player already has three.
                int[] commonHeroes = [10002, 20002, 30001, 40001, 20001];
                for (int i = 0; i < 27; i++) account.AddHero(commonHeroes[i % commonHeroes.Length]);
            });
            Enter(E_SYSTEM_TYPE.HeroDelete);
        });
        Step("no hero is selected", () => Tap(Screen.m_deleteBtn));
        Until("the town and the button for the quick selection have red dots",
            () => RedDots.Current.IsLit(Dot.HeroHall) && Screen.m_okSelectBtn.m_red.visible);
        Step("the quick selection", () => Tap(Screen.m_okSelectBtn));
        Until("fifteen heroes are selected, without the valuable ones",
            () => Screen.m_delSelectCount.text == "已选择 15/15" && !Screen.selectUids.Intersect([inResonance, epic]).Any());
        Step("a sixteenth hero can't be selected", () =>
        {
            // The strongest hero is the one who fights at the resonance level.
            int last = Screen.m_heroList1.numItems - 1;
            Screen.m_heroList1.ScrollToItem(last);
            Wait(400);
            Tap(Screen.m_heroList1.RowOrNull(last)!);
        });
        Step("another camp", () => Tap(Screen.m_chooseRace.m_raceList.ChildAt(2)));
        Until("the selection stays", () => Screen.selectUids.Count == 15 && !Screen.selectUids.Contains(inResonance));
        Step("dismiss", () =>
        {
            var boxes = Screen.selectUids.Select(static uid => HeroReturn.DismissalBox(Roster.Find(uid), CfgMgr.inst));
            RememberPreview(boxes.SelectMany(static box => UsefulStuff.toRewardBoxCfg(box).rewards(moreItem: 0)));
            Tap(Screen.m_deleteBtn);
        });
        Until("the player gets what was promised", () => IsGivenAsPromised() && Screen.m_delSelectCount.text == "已选择 0/15");
        Step("dismiss an epic hero", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Screen.selectUids.Add(epic);
            Tap(Screen.m_deleteBtn);
        });
        Until("a question appears first", () => UiReader.Texts().Contains("含有史诗以上的英雄,是否确认遣返？"));
        Step("a locked page", () =>
        {
            Tap("ccWindow.m_cancelBtn");
            Tap(Screen.m_rebornTagBtn);
            Tap(Screen.m_revivesTagBtn);
        });
        Until("it isn't shown", () => Screen.m_rebornState.SelectedPage == "level");
    }
}

/// <summary>The three kinds of reset: to level 1, to six stars and to nine stars.</summary>
public sealed class HeroReturnScene : HeroHallScene
{
    // The heroes for the three kinds.
    private const int Levelled = 20501, WithNineStars = 10601, WithTwelveStars = 40602;

    protected override void Steps()
    {
        Step("no hero is selected", () =>
        {
            Player.Stage(80).Item(E_ITEM_EASY.gem, 1000);
            Player.Hero(Levelled, level: 45);
            Player.Hero(WithNineStars, level: 170, star: 9);
            Player.Hero(WithTwelveStars, level: 210, star: 12);
            Enter(E_SYSTEM_TYPE.HeroDelete);
            Tap(Screen.m_rebornTagBtn);
        });
        Step("a hero in resonance", () =>
        {
            SetResonance(isInSlot: true);
            Tap(Screen.m_heroList2.ChildAt(0));
        });
        Until("he can't be selected", () => Screen.selectHero == null && UiReader.Texts().Contains(HeroReturn.InResonance));
        Step("he has left his slot", () => SetResonance(isInSlot: false));
        Reset(HeroReturnRule.Reborn, tab: "reborns", action: "reborn", Levelled, level: 1, star: 5);
        Reset(HeroReturnRule.ToSixStars, tab: "rollbacks", action: "rollback", WithNineStars, level: 120, star: 6);
        Reset(HeroReturnRule.ToNineStars, tab: "revives", action: "revive", WithTwelveStars, level: 180, star: 9);
        // The player had 1000 gems.
        Until("all three resets together cost 550 gems", () => Net.getItemCount(E_ITEM_EASY.gem) == 450);
    }

    private void SetResonance(bool isInSlot) => Player.Change(account =>
    {
        string uid = account.Heroes.First(static hero => hero.heroId == Levelled).id;
        account.Heroes.Find(uid)!.sync = isInSlot ? 1 : 0;
    });

    /// <summary>Resets a hero, and compares the result with the preview.</summary>
    /// <param name="tab">A part of the names of the tab and of the button (<paramref name="action"/>) in the layout.</param>
    /// <param name="level">The hero's level after the reset: 1, or the highest one that his remaining stars allow.</param>
    /// <param name="star">His stars after the reset.</param>
    private void Reset(HeroReturnRule rule, string tab, string action, int heroId, int level, int star)
    {
        Step($"{action}: the preview", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Tap($"HeroMgrUI.m_{tab}TagBtn");
            Tap(Screen.m_heroList2.ChildAt(0));
            RememberPreview(rule.Result(Screen.selectHero!, CfgMgr.inst).Refund);
            Wait(1500);
        });
        Step("confirm", () =>
        {
            TapAndWait($"HeroMgrUI.m_{action}Btn");
            Tap("bbWindow.m_confirmBtn");
        });
        Until("the player gets what was promised",
            () => IsGivenAsPromised() && Net.m_httpRoleInfo!.Exists(hero => (hero.heroId, hero.level, hero.star) == (heroId, level, star)));
    }
}
