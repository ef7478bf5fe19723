using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

public abstract class HeroHallScene : HouseScene<HeroMgrUI>
{
    private List<rewardItem> preview = [];

    /// <summary>Stores what a preview has shown, to compare it with the result.</summary>
    protected void Remember(IEnumerable<rewardItem> promised) => preview = [.. promised];

    protected bool IsPaidAsPromised() => IsOpen<RewardUI>() && preview.Count > 0
        && Sums(preview).SetEquals(Sums(Net.m_HttpResultItems!.Select(heroItemListController.ToReward)));

    private static HashSet<(int, int, long)> Sums(IEnumerable<rewardItem> lines) =>
        [.. lines.GroupBy(static line => (line.type, line.id))
            .Select(static same => (same.Key.type, same.Key.id, same.Sum(static line => line.count)))];
}

public sealed class HeroDismissalScene : HeroHallScene
{
    private string inResonance = "", epic = "";

    protected override void Steps()
    {
        Step("a crowded hall", () =>
        {
            Player.Stage(40).Team(20);
            (inResonance, epic) = (Player.Hero(10001, star: 1), Player.Hero(10401, star: 1));
            Player.Await(() => Net.setSyncCellHero(1, inResonance));
            Player.Change(static account =>
            {
                // Together with the three first heroes there are thirty, from which on the red dots appear.
                for (int i = 0; i < 27; i++) account.AddHero(((int[])[10002, 20002, 30001, 40001, 20001])[i % 5]);
            });
            Enter(E_SYSTEM_TYPE.HeroDelete);
        });
        Step("nobody is chosen", () => Tap(Screen.m_deleteBtn));
        Until("the dot of the town leads to a button with one", () => RedDots.Current.IsLit(Dot.HeroHall) && Screen.m_okSelectBtn.m_red.visible);
        Step("the quick choice", () => Tap(Screen.m_okSelectBtn));
        Until("takes fifteen spare ones",
            () => Screen.m_delSelectCount.text == "已选择 15/15" && !Screen.selectUids.Intersect([inResonance, epic]).Any());
        Step("a sixteenth", () =>
        {
            // The strongest hero is the one who fights at the resonance level.
            int last = Screen.m_heroList1.numItems - 1;
            Screen.m_heroList1.ScrollToItem(last);
            Wait(400);
            Tap(Screen.m_heroList1.RowOrNull(last)!);
        });
        Step("another camp", () => Tap(Screen.m_chooseRace.m_raceList.ChildAt(2)));
        Until("keeps the choice", () => Screen.selectUids.Count == 15 && !Screen.selectUids.Contains(inResonance));
        Step("dismiss", () =>
        {
            Remember(Screen.selectUids.SelectMany(static uid => UsefulStuff.toRewardBoxCfg(HeroReturn.DismissalBox(Roster.Find(uid), CfgMgr.inst))
                .rewards(0)));
            Tap(Screen.m_deleteBtn);
        });
        Until("pays", () => IsPaidAsPromised() && Screen.m_delSelectCount.text == "已选择 0/15");
        Step("an epic hero is picked by hand", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Screen.selectUids.Add(epic);
            Tap(Screen.m_deleteBtn);
        });
        Until("and asked about", () => UiReader.Texts().Contains("含有史诗以上的英雄,是否确认遣返？"));
        Step("a locked page", () =>
        {
            Tap("ccWindow.m_cancelBtn");
            Tap(Screen.m_rebornTagBtn);
            Tap(Screen.m_revivesTagBtn);
        });
        Until("is not shown", () => Screen.m_rebornState.selectedIndex == 0);
    }
}

public sealed class HeroReturnScene : HeroHallScene
{
    protected override void Steps()
    {
        Step("nobody is chosen", () =>
        {
            Player.Stage(80).Item(E_ITEM_EASY.gem, 1000);
            Player.Hero(20501, level: 45);
            Player.Hero(10601, level: 170, star: 9);
            Player.Hero(40602, level: 210, star: 12);
            Enter(E_SYSTEM_TYPE.HeroDelete);
            Tap(Screen.m_rebornTagBtn);
        });
        Step("a hero in resonance", () =>
        {
            Resonate(1);
            Tap(Screen.m_heroList2.ChildAt(0));
        });
        Until("isn't offered", () => Screen.selectHero == null && UiReader.Texts().Contains(HeroReturn.InResonance));
        Step("he has left his slot", () => Resonate(0));
        TakeBack(HeroReturnRule.Reborn, "reborns", "reborn", 20501, level: 1, star: 5);
        TakeBack(HeroReturnRule.ToSixStars, "rollbacks", "rollback", 10601, level: 120, star: 6);
        TakeBack(HeroReturnRule.ToNineStars, "revives", "revive", 40602, level: 180, star: 9);
        Until("all three were paid for", () => Net.getItemCount(E_ITEM_EASY.gem) == 450);
    }

    private void Resonate(int sync) =>
        Player.Change(account => account.Heroes.Find(account.Heroes.First(static hero => hero.heroId == 20501).id)!.sync = sync);

    private void TakeBack(HeroReturnRule rule, string tab, string action, int heroId, int level, int star)
    {
        Step($"{action}: the preview", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            Tap($"HeroMgrUI.m_{tab}TagBtn");
            Tap(Screen.m_heroList2.ChildAt(0));
            Remember(rule.Result(Screen.selectHero!, CfgMgr.inst).Refund);
            Wait(1500);
        });
        Step("confirm", () =>
        {
            TapAndWait($"HeroMgrUI.m_{action}Btn");
            Tap("bbWindow.m_confirmBtn");
        });
        Until("pays", () => IsPaidAsPromised() && Net.m_httpRoleInfo!.Exists(hero => (hero.heroId, hero.level, hero.star) == (heroId, level, star)));
    }
}
