using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>What a double tap does on screens where its second half would land on something else.</summary>
public sealed class DoubleTapOnScreensTests : PlayerTest
{
    private const int ChangE = 10401, Talent = 25, OwnBook = 325;

    private static NetworkMgr Net => NetworkMgr.inst;

    [Theory]
    [InlineData("the tag of the awakening", 3)]
    [InlineData("the tag of the talents", 1)]
    [InlineData("an empty talent slot", 7)]
    [InlineData("a studied talent", 1)]
    [InlineData("a locked resonance slot", 5000)]
    [InlineData("a filled resonance slot", 1)]
    [InlineData("a milestone", 1)]
    [InlineData("the way to the next level", 3)]
    public void Only_what_the_first_tap_met_is_tapped(string target, long expected)
    {
        Player.Stage(75).Team(60).Item(E_ITEM_EASY.gem, 5000).Item(OwnBook, 7).Item(E_ITEM_EASY.book, 40);
        var (element, state) = Prepare(target);
        var place = UiFinger.PlaceOn(element);
        Finger.Tap(place);
        Wait(100);
        Finger.Tap(place);
        Wait(1500);
        Assert.Equal(expected, state());
    }

    private (UiObject Element, Func<long> State) Prepare(string target)
    {
        switch (target)
        {
            case "the tag of the awakening":
                string awakened = Player.Hero(ChangE, level: 50, star: 10);
                Player.Change(account => account.Hero(awakened).setPointLv(1, 3));
                return (Grow(awakened).m_awakeBtn, () => Net.getRoleInfo(awakened)!.getTotalLv());
            case "the tag of the talents":
                return (Grow(Player.Hero(ChangE, level: 50, star: 6)).m_talentTag, () => UIMgr.Ins.isOpen<HeroGrowthUI>() ? 1 : 0);
            case "an empty talent slot":
                return (Talents(Player.Hero(ChangE, level: 50, star: 6)).m_talentCell1, () => Net.getItemCount(OwnBook));
            case "a studied talent":
                string student = Player.Hero(ChangE, level: 50, star: 6);
                Assert.True(Player.Await(() => Net.studyHeroTalent(student, 1, Talent)));
                return (Talents(student).m_talentCell1, () => CfgMgr.inst.runeSkillCfg.getItem(Net.getRoleInfo(student)!.talent_id_1).lv);
            case "a locked resonance slot":
                return (Resonance().m_syncCellList.ChildAt(2), () => Net.getItemCount(E_ITEM_EASY.gem));
            case "a filled resonance slot":
                string guest = Player.Hero(ChangE);
                Assert.True(Player.Await(() => Net.setSyncCellHero(Net.m_syncCells![0].pos, guest)));
                return (Resonance().m_syncCellList.ChildAt(0), () => Net.getRoleInfo(guest)!.sync > 0 ? 1 : 0);
            case "a milestone":
                UIMgr.Ins.openDialog<CustomsUI>();
                Wait(600);
                int claimed = Claimed();
                return (UiPath.Find("CustomsUI.m_list[0].m_receiveBtn"), () => Claimed() - claimed);
            default:
                Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 200);
                string beginner = Player.Hero(ChangE);
                return (Grow(beginner).m_upgradeBtn, () => Net.getRoleInfo(beginner)!.level);
        }
    }

    private static int Claimed() => NetworkTask.inst.customTasks.Count(static task => task.rewarded);

    private HeroGrowthUI Grow(string uid)
    {
        var screen = UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([Net.getRoleInfo(uid)!], 0));
        Wait(600);
        return screen;
    }

    private HeroGrowthUI Talents(string uid)
    {
        var screen = Grow(uid);
        Tap(screen.m_talentTag);
        return screen;
    }

    private SyncInfoUI Resonance()
    {
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Sync);
        Host.Until(static () => UIMgr.Ins.isOpen<SyncInfoUI>(), what: "the resonance hall");
        Wait(600);
        return UIMgr.Ins.getView<SyncInfoUI>()!;
    }
}
