using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The growth screen over a real server.</summary>
public abstract class HeroScreenScene : PlayerScene<HeroGrowthUI>
{
    protected const int Scout = 10001, ChangE = 10401, Laozi = 10601, BullKing = 20401, Mulan = 30401, Student = 40001, LiBai = 40403;

    protected static HttpRoleInfo Shown => NetworkMgr.inst.getRoleInfo(Screen.m_roleInfo.m_httpInfo!.id)!;

    protected static long Held(int item) => NetworkMgr.inst.getItemCount(item);

    protected static void OpenGrowth(params string[] uids) =>
        UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened([.. uids.Select(static uid => NetworkMgr.inst.getRoleInfo(uid)!),
            new() { id = null! }], 0));

    protected static void Says(string text) => Assert.Contains(UiReader.Texts(), seen => seen.Contains(text, StringComparison.Ordinal));

    /// <summary>Taps several elements in order, and gives each dialog and answer time to arrive.</summary>
    protected void Play(params string[] paths)
    {
        foreach (string path in paths)
        {
            Tap(path);
            Wait(600);
        }
    }

    protected void FillSlot(string slot) => Play(slot, "SelectHeroUI.m_okSelectBtn", "SelectHeroUI.m_okBtn");
}

public sealed class HeroRankScene : HeroScreenScene
{
    protected override void Steps()
    {
        Step("a hero just short of level 10", () =>
        {
            Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 50_000).Item(E_ITEM_EASY.lvStone, 5);
            OpenGrowth(Player.Hero(Mulan, level: 7));
        });
        Step("the levels stop before the rank", () =>
        {
            Assert.Equal("×3", Screen.m_upgradeBtn.m_meat.text);
            Tap(Screen.m_upgradeBtn);
        });
        Step("before and after", () =>
        {
            Wait(1500);
            Tap(Screen.m_upgradeBtn);
        });
        Step("stones are missing", () =>
        {
            Play("HeroUpRankPreUI.m_uprankBtn");
            Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
            Assert.True(Screen.m_skillRoot.m_skill2.IsLocked);
        });
        Step("with them the rank teaches a skill", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Item(E_ITEM_EASY.lvStone, 30);
            Play("HeroGrowthUI.m_upgradeBtn", "HeroUpRankPreUI.m_uprankBtn");
            Assert.Equal((1, 0, false), (Shown.advance, Held(E_ITEM_EASY.lvStone), Screen.m_skillRoot.m_skill2.IsLocked));
        });
        Step("levels again", () => Play("HeroUpRankUI.m_okBtn"));
    }
}

public sealed class HeroStarScene : HeroScreenScene
{
    private string copy = "";

    protected override void Steps()
    {
        Step("two stars, and nothing picked", () =>
        {
            copy = Player.Hero(Student, star: 2);
            Player.Hero(ChangE, star: 5);
            Player.Item(E_ITEM_EASY.shen5, 2);
            OpenGrowth(Player.Hero(Student, level: 5, star: 2), copy, Player.Hero(ChangE, level: 50, star: 5), Player.Hero(LiBai, star: 14),
                Player.Hero(BullKing, star: 15));
            Play("HeroGrowthUI.m_upstarTag", "HeroGrowthUI.m_upstarBtn");
            Says("点击英雄图标放入材料");
        });
        Step("picks don't follow to another hero", () =>
        {
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Assert.Equal("1/1", Screen.m_heroNeed1.m_needCount.text);
            Play("HeroGrowthUI.m_leftBtn", "HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_upstarBtn");
            Assert.Equal(2, Shown.star);
        });
        Step("who fights is picked by hand, and asked about", () =>
        {
            Assert.True(Player.Await(() => NetworkMgr.inst.CommitFormation(0, [copy, "", "", "", ""], E_BATTLE_STAGE.Story)));
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Assert.Equal("open", Screen.m_heroNeed1.m_fill.SelectedPage);
            Play("HeroGrowthUI.m_heroNeed1", "SelectHeroUI.m_heroList[0]", "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
            Assert.Equal(2, Shown.star);
        });
        Step("he eats a copy", () =>
        {
            Play("ccWindow.m_confirmBtn");
            Assert.Equal((3, "/60"), (Shown.star, Screen.m_lvLimitText.text));
            Assert.Null(NetworkMgr.inst.getRoleInfo(copy));
        });
        Step("the arrow passes the spent copy; two slots", () =>
        {
            UIMgr.Ins.CloseView<HeroUpStarUI>();
            Play("HeroGrowthUI.m_rightBtn");
            FillSlot("HeroGrowthUI.m_heroNeed2");
            Assert.Equal(ChangE, Shown.heroId);
        });
        Step("six stars for a copy and a card", () =>
        {
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Play("HeroGrowthUI.m_upstarBtn");
            Assert.Equal((6, 1), (Shown.star, Held(E_ITEM_EASY.shen5)));
        });
        Step("three slots", () =>
        {
            UIMgr.Ins.CloseView<HeroUpStarUI>();
            Play("HeroGrowthUI.m_rightBtn");
        });
        Step("all stars", () =>
        {
            Play("HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_upstarBtn");
            Says("当前英雄已满星");
        });
        Step("a copy of the rarest is asked about where it isn't asked for", () =>
        {
            Player.Hero(Laozi);
            Player.Hero(Laozi);
            OpenGrowth(Player.Hero(Laozi));
            Play("HeroGrowthUI.m_upstarTag");
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Play("HeroGrowthUI.m_heroNeed2", "SelectHeroUI.m_heroList[1]", "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
            Says("含有神话英雄");
        });
    }
}

public sealed class HeroGearScene : HeroScreenScene
{
    protected override void Steps()
    {
        Step("empty and locked slots", () =>
        {
            Player.Gear(17).Rune(4);
            int least = CfgMgr.inst.Numbers(E_GLOBALPAR.runeLevel)[0];
            OpenGrowth(Player.Hero(BullKing, level: least - 1, star: 5), Player.Hero(LiBai, level: 30, star: 5));
            Play("HeroGrowthUI.m_equipTag", "HeroGrowthUI.m_runeBtn1");
            Says($"{least}级解锁");
            Says("6星解锁");
            Assert.False(UIMgr.Ins.isOpen<SelectEquipUI>());
        });
        Step("a weapon raises the power", () =>
        {
            double power = Screen.m_roleInfo.roleCE;
            Play("HeroGrowthUI.m_equipBtn1");
            Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
            Wait(100);
            Assert.True(Screen.m_roleInfo.roleCE > power);
        });
        Step("at level 30 the slot takes a rune", () =>
        {
            Play("HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_runeBtn1", "SelectEquipUI.m_equipList[0].m_equipBtn");
            Assert.Equal("filled", Screen.m_runeBtn1.m_state.SelectedPage);
        });
        Step("taking all off takes the rune too", () =>
        {
            Play("HeroGrowthUI.m_okUnwieldBtn");
            Assert.Equal(["", ""], Shown.runes);
            Assert.True(Screen.m_runeBtn1.m_red.visible);
        });
    }
}

public sealed class HeroTalentScene : HeroScreenScene
{
    // The first one recommended for this hero.
    private const int Talent = 25, OwnBook = 325;

    protected override void Steps()
    {
        Step("one slot is open", () =>
        {
            Player.Stage(40).Item(OwnBook, 4).Item(E_ITEM_EASY.book, 40).Item(E_ITEM_EASY.gem, 100);
            OpenGrowth(Player.Hero(ChangE, level: 50, star: 6));
            Play("HeroGrowthUI.m_talentTag", "HeroGrowthUI.m_talentCell2");
            Says("9星解锁");
        });
        Step("a talent without its book", () =>
        {
            Play("HeroGrowthUI.m_talentCell1", "TalentStudyUI.m_talentList[1].m_talentList[0]", "TalentStudyUI.m_studyBtn");
            Says("道具不足");
            Assert.Equal(-1, Find<UiList>("TalentStudyUI.m_talentList[0].m_talentList").selectedIndex);
        });
        Step("the other talents scroll", () =>
        {
            var list = Find<UiList>("TalentStudyUI.m_talentList");
            Drag(list, 0, -300);
            Assert.True(list.scrollPane!.ScrollY > 200);
        });
        Step("studied", () =>
        {
            Find<UiList>("TalentStudyUI.m_talentList").scrollPane!.ScrollToTop();
            Play("TalentStudyUI.m_talentList[0].m_talentList[0]");
            Tap("TalentStudyUI.m_studyBtn");
        });
        Step("its next level", () =>
        {
            Assert.Equal(Talent, Shown.talent_id_1);
            Play("HeroGrowthUI.m_talentCell1");
        });
        Step("raised twice", () =>
        {
            Play("TalentInfoUI.m_upgradeBtn", "HeroGrowthUI.m_talentCell1", "TalentInfoUI.m_upgradeBtn");
            Assert.Equal(("3", 0, 0), (Screen.m_talentCell1.m_talentLv.text, Held(OwnBook), Held(E_ITEM_EASY.book)));
        });
        Step("at the top it can only be forgotten", () => Play("HeroGrowthUI.m_talentCell1", "ttWindow.m_cancelBtn"));
        Step("the books return", () =>
        {
            Play("bbWindow.m_confirmBtn");
            Assert.Equal((0, 4, 40, 0), (Shown.talent_id_1, Held(OwnBook), Held(E_ITEM_EASY.book), Held(E_ITEM_EASY.gem)));
        });
        Step("the catalogue", () =>
        {
            Wait(2000);
            Play("HeroGrowthUI.m_talentBookBtn");
            Assert.True(UIMgr.Ins.isOpen<RuneSkillUI>());
        });
        Step("the shop takes the screen's place", () =>
        {
            Play("RuneSkillUI.m_backBtn", "HeroGrowthUI.m_talentShopBtn");
            Says("天赋");
            Assert.False(UIMgr.Ins.isOpen<HeroGrowthUI>());
        });
    }
}

public sealed class HeroAwakeScene : HeroScreenScene
{
    private const string Panel = "HeroGrowthUI.m_awakeUI";

    private static HeroAwakeUI Awake => Screen.m_awakeUI;

    protected override void Steps()
    {
        Step("only the first point is there", () =>
        {
            Player.Stage(75).Team(100).Item(E_ITEM_EASY.all5, 6);
            OpenGrowth(Player.Hero(ChangE, star: 6), Awakened(BullKing), Awakened(Mulan), Awakened(LiBai), Player.Hero(Scout));
            Play("HeroGrowthUI.m_awakeBtn", Panel + ".m_upgradeBtn");
            Says("点击英雄图标放入材料");
            Assert.False(Awake.m_awakeTree.m_point2.visible);
        });
        Step("a level opens the next points", () => BuyLevels(1));
        Step("the skill asks for more", () =>
        {
            Play(Panel + ".m_awakeTree.m_point2");
            Says("前置穴位等级不足");
        });
        Step("the skill is bought and chosen", () =>
        {
            Play(Panel + ".m_awakeTree.m_point1");
            BuyLevels(3);
            Says("该穴位已满级");
            Play(Panel + ".m_awakeTree.m_point2");
            BuyLevels(1);
            Play(Panel + ".m_nikeBtn2");
            Assert.Equal(("5/45", 1, 0), (Awake.m_awakeLv.text, Shown.awake_skill_1, Shown.awake_skill_2));
        });
        Step("a reset is asked about", () => Play(Panel + ".m_rollbackBtn"));
        Step("and gives the cards back", () =>
        {
            Play("ccWindow.m_confirmBtn");
            Assert.Equal((0, 6, 0), (Shown.getTotalLv(), Held(E_ITEM_EASY.all5), Awake.selectPointIndex));
        });
        Step("the panel follows the arrow, without the picks", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            FillSlot(Panel + ".m_heroNeed1");
            Play("HeroGrowthUI.m_rightBtn");
            Assert.Equal((BullKing, 0), (Awake.m_roleinfo!.m_roleID, Awake.costHeros.Length));
        });
        Step("the mortals' tree", () => Play("HeroGrowthUI.m_rightBtn", Panel + ".m_awakeTree.m_point9"));
        Step("the sages' tree", () => Play("HeroGrowthUI.m_rightBtn", Panel + ".m_awakeTree.m_point11"));
        Step("who may not awaken shows his level", () =>
        {
            Play("HeroGrowthUI.m_rightBtn");
            Assert.Equal(("level", false), (Screen.m_growthState.SelectedPage, Screen.m_awakeBtn.visible));
        });
    }

    private void BuyLevels(int count)
    {
        for (int i = 0; i < count; i++)
        {
            FillSlot(Panel + ".m_heroNeed1");
            Play(Panel + ".m_upgradeBtn");
        }
    }

    private string Awakened(int heroId)
    {
        string uid = Player.Hero(heroId, star: 10);
        Player.Change(account =>
        {
            for (int point = 1; point <= 10; point++) account.Hero(uid).setPointLv(point, 1);
        });
        return uid;
    }
}

/// <summary>The hub's strip of heroes, and the book that it opens.</summary>
public sealed class HeroBookScene : HeroScreenScene
{
    private const string Page = "StartUI.m_heroUI";

    private static HeroUI Strip => UIMgr.Ins.getView<StartUI>()!.m_heroUI;
    private static HeroBookUI Book => UIMgr.Ins.getView<HeroBookUI>()!;

    protected override void Steps()
    {
        Step("the player's own", () =>
        {
            OpenHub();
            Play("StartUI.m_heroBtn");
            Assert.False(Strip.m_rightArrow.visible);
        });
        Step("under an empty filter the book shows who is on the stage", () =>
        {
            int shown = Strip.curRoleInfo!.m_roleID;
            int camp = Strip.m_filterListDic.First(static heroes => heroes.Value.Count == 0).Key;
            Play($"{Page}.m_chooseRace.m_raceList[{camp}]", Page + ".m_checkBtn", "HeroBookUI.m_rightBtn");
            Assert.Equal((shown, 255, 15), (Book.m_roleInfo.m_roleID, Book.m_roleInfo.m_level, Book.m_roleInfo.m_star));
        });
        Step("as he is", () =>
        {
            Play("HeroBookUI.m_oriTagBtn");
            Assert.Equal("1", Book.m_levelText.text);
        });
        Step("the arrow scrolls the catalogue and selects nobody", () =>
        {
            Play("HeroBookUI.m_backBtn", Page + ".m_chooseRace.m_raceList[0]", Page + ".m_bookBtn", Page + ".m_rightArrow");
            Assert.Equal(0, Strip.curSelectID);
            Assert.True(Strip.m_heroList1.scrollPane!.ScrollX > 400);
        });
        Step("a hero not yet won", () =>
        {
            Play(Page + ".m_checkBtn", "HeroBookUI.m_levelTagBtn", "HeroBookUI.m_rightBtn");
            Assert.Equal((1, 10, "no"), (Book.curSelectID, Book.m_roleInfo.m_star, Book.m_owned.SelectedPage));
        });
    }
}
