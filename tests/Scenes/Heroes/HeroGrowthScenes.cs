using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A scene with the growth screen for heroes and a real server.</summary>
public abstract class HeroScreenScene : PlayerScene<HeroGrowthUI>
{
    /// <summary>Heroes, by the id of their rows.</summary>
    protected const int Scout = 10001, ChangE = 10401, Laozi = 10601, BullKing = 20401, Mulan = 30401, Student = 40001, LiBai = 40403;

    /// <summary>The hero on the screen.</summary>
    protected static HttpRoleInfo Shown => NetworkMgr.inst.getRoleInfo(Screen.m_roleInfo.m_httpInfo!.id)!;

    protected static long Owned(int item) => NetworkMgr.inst.getItemCount(item);

    /// <summary>Opens the screen with these heroes and shows the first one.</summary>
    protected static void OpenGrowth(params string[] uids)
    {
        // The hero page of the hub adds empty records at the end of its list.
        List<HttpRoleInfo> heroes = [.. uids.Select(static uid => NetworkMgr.inst.getRoleInfo(uid)!), new() { id = null! }];
        UIMgr.Ins.OpenView<HeroGrowthUI>(view => view.onOpened(heroes, index: 0));
    }

    protected static void ExpectText(string text) => Assert.Contains(UiReader.Texts(), seen => seen.Contains(text, StringComparison.Ordinal));

    /// <summary>Taps several elements in order, and gives each dialog and answer time to arrive.</summary>
    protected void Play(params string[] paths)
    {
        foreach (string path in paths)
        {
            Tap(path);
            Wait(600);
        }
    }

    /// <summary>Opens the selection for a material slot, and fills the slot with one tap.</summary>
    protected void FillSlot(string slot) => Play(slot, "SelectHeroUI.m_okSelectBtn", "SelectHeroUI.m_okBtn");
}

/// <summary>A hero needs a rank to go beyond level 10.</summary>
public sealed class HeroRankScene : HeroScreenScene
{
    protected override void Steps()
    {
        Step("a hero at level 7", () =>
        {
            Player.Item(E_ITEM_EASY.gold, 50_000).Item(E_ITEM_EASY.heroExp, 50_000).Item(E_ITEM_EASY.lvStone, 5);
            OpenGrowth(Player.Hero(Mulan, level: 7));
        });
        Step("one tap buys only the three levels before the rank", () =>
        {
            Assert.Equal("×3", Screen.m_upgradeBtn.m_meat.text);
            Tap(Screen.m_upgradeBtn);
        });
        Step("the preview of the rank", () =>
        {
            // The effects of the new levels end first, so that they aren't in the picture of this step.
            Wait(1500);
            Tap(Screen.m_upgradeBtn);
        });
        Step("level stones are missing", () =>
        {
            Play("HeroUpRankPreUI.m_uprankBtn");
            Assert.True(UIMgr.Ins.isOpen<itemFromWindow>());
            Assert.True(Screen.m_skillRoot.m_skill2.IsLocked);
        });
        Step("with enough stones, the rank unlocks a skill", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Player.Item(E_ITEM_EASY.lvStone, 30);
            Play("HeroGrowthUI.m_upgradeBtn", "HeroUpRankPreUI.m_uprankBtn");
            Assert.Equal((1, 0, false), (Shown.advance, Owned(E_ITEM_EASY.lvStone), Screen.m_skillRoot.m_skill2.IsLocked));
        });
        Step("more levels can be bought", () => Play("HeroUpRankUI.m_okBtn"));
    }
}

/// <summary>The page on which a hero gets more stars. They cost other heroes.</summary>
public sealed class HeroStarScene : HeroScreenScene
{
    /// <summary>A copy of the first hero, which is spent for his third star.</summary>
    private string copy = "";

    protected override void Steps()
    {
        Step("a hero with two stars, and no material picked", () =>
        {
            copy = Player.Hero(Student, star: 2);
            Player.Hero(ChangE, star: 5);
            Player.Item(E_ITEM_EASY.shen5, 2);
            OpenGrowth(Player.Hero(Student, level: 5, star: 2), copy, Player.Hero(ChangE, level: 50, star: 5), Player.Hero(LiBai, star: 14),
                Player.Hero(BullKing, star: 15));
            Play("HeroGrowthUI.m_upstarTag", "HeroGrowthUI.m_upstarBtn");
            ExpectText("点击英雄图标放入材料");
        });
        Step("showing another hero clears the picked material", () =>
        {
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Assert.Equal("1/1", Screen.m_heroNeed1.m_needCount.text);
            Play("HeroGrowthUI.m_leftBtn", "HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_upstarBtn");
            Assert.Equal(2, Shown.star);
        });
        Step("a hero of the line-up can only be picked by hand, and needs the player's consent", () =>
        {
            Assert.True(Player.Await(() => NetworkMgr.inst.CommitFormation(formID: 0, [copy, "", "", "", ""], E_BATTLE_STAGE.Story)));
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Assert.Equal("open", Screen.m_heroNeed1.m_fill.SelectedPage);
            Play("HeroGrowthUI.m_heroNeed1", "SelectHeroUI.m_heroList[0]", "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
            Assert.Equal(2, Shown.star);
        });
        Step("the third star, paid with the copy", () =>
        {
            Play("ccWindow.m_confirmBtn");
            Assert.Equal((3, "/60"), (Shown.star, Screen.m_lvLimitText.text));
            Assert.Null(NetworkMgr.inst.getRoleInfo(copy));
        });
        Step("the arrow skips the spent copy; the next hero has two material slots", () =>
        {
            UIMgr.Ins.CloseView<HeroUpStarUI>();
            Play("HeroGrowthUI.m_rightBtn");
            FillSlot("HeroGrowthUI.m_heroNeed2");
            Assert.Equal(ChangE, Shown.heroId);
        });
        Step("the sixth star, paid with a copy and a token", () =>
        {
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Play("HeroGrowthUI.m_upstarBtn");
            Assert.Equal((6, 1), (Shown.star, Owned(E_ITEM_EASY.shen5)));
        });
        Step("a hero with three material slots", () =>
        {
            UIMgr.Ins.CloseView<HeroUpStarUI>();
            Play("HeroGrowthUI.m_rightBtn");
        });
        Step("a hero with all stars", () =>
        {
            Play("HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_upstarBtn");
            ExpectText("当前英雄已满星");
        });
        Step("a mythic hero in a slot for any hero needs the player's consent", () =>
        {
            Player.Hero(Laozi);
            Player.Hero(Laozi);
            OpenGrowth(Player.Hero(Laozi));
            Play("HeroGrowthUI.m_upstarTag");
            FillSlot("HeroGrowthUI.m_heroNeed1");
            Play("HeroGrowthUI.m_heroNeed2", "SelectHeroUI.m_heroList[1]", "SelectHeroUI.m_okBtn", "HeroGrowthUI.m_upstarBtn");
            ExpectText("含有神话英雄");
        });
    }
}

/// <summary>The page for a hero's equipment and runes.</summary>
public sealed class HeroGearScene : HeroScreenScene
{
    private const int StarSpear = 17;

    protected override void Steps()
    {
        Step("empty and locked slots", () =>
        {
            Player.Gear(StarSpear).Rune(runeId: 4);
            int neededLevel = CfgMgr.inst.Numbers(E_GLOBALPAR.runeLevel)[0];
            OpenGrowth(Player.Hero(BullKing, level: neededLevel - 1, star: 5), Player.Hero(LiBai, level: 30, star: 5));
            Play("HeroGrowthUI.m_equipTag", "HeroGrowthUI.m_runeBtn1");
            ExpectText($"{neededLevel}级解锁");
            ExpectText("6星解锁");
            Assert.False(UIMgr.Ins.isOpen<SelectEquipUI>());
        });
        Step("a weapon increases the combat power", () =>
        {
            double power = Screen.m_roleInfo.roleCE;
            Play("HeroGrowthUI.m_equipBtn1");
            Tap("SelectEquipUI.m_equipList[0].m_equipBtn");
            Wait(100);
            Assert.True(Screen.m_roleInfo.roleCE > power);
        });
        Step("at level 30, the hero can wear a rune", () =>
        {
            Play("HeroGrowthUI.m_rightBtn", "HeroGrowthUI.m_runeBtn1", "SelectEquipUI.m_equipList[0].m_equipBtn");
            Assert.Equal("filled", Screen.m_runeBtn1.m_state.SelectedPage);
        });
        Step("taking off all gear includes the rune", () =>
        {
            Play("HeroGrowthUI.m_okUnwieldBtn");
            Assert.Equal(["", ""], Shown.runes);
            Assert.True(Screen.m_runeBtn1.m_red.visible);
        });
    }
}

/// <summary>The page for a hero's talents: learning one, improving it and forgetting it.</summary>
public sealed class HeroTalentScene : HeroScreenScene
{
    /// <summary>The first talent that is recommended for the hero, and the book that teaches it.</summary>
    private const int Talent = 25, TalentBook = 325;

    protected override void Steps()
    {
        Step("one of two slots is unlocked", () =>
        {
            Player.Stage(40).Item(TalentBook, 4).Item(E_ITEM_EASY.book, 40).Item(E_ITEM_EASY.gem, 100);
            OpenGrowth(Player.Hero(ChangE, level: 50, star: 6));
            Play("HeroGrowthUI.m_talentTag", "HeroGrowthUI.m_talentCell2");
            ExpectText("9星解锁");
        });
        // The list has two sections: the recommended talents [0] and all others [1].
        Step("a talent whose book the player doesn't have", () =>
        {
            Play("HeroGrowthUI.m_talentCell1", "TalentStudyUI.m_talentList[1].m_talentList[0]", "TalentStudyUI.m_studyBtn");
            ExpectText("道具不足");
            Assert.Equal(-1, Find<UiList>("TalentStudyUI.m_talentList[0].m_talentList").selectedIndex);
        });
        Step("the list of talents can be scrolled", () =>
        {
            var list = Find<UiList>("TalentStudyUI.m_talentList");
            Drag(list, x: 0, y: -300);
            Assert.True(list.scrollPane!.ScrollY > 200);
        });
        Step("the hero learns a talent", () =>
        {
            Find<UiList>("TalentStudyUI.m_talentList").scrollPane!.ScrollToTop();
            Play("TalentStudyUI.m_talentList[0].m_talentList[0]");
            Tap("TalentStudyUI.m_studyBtn");
        });
        Step("the next level of the talent", () =>
        {
            Assert.Equal(Talent, Shown.talent_id_1);
            Play("HeroGrowthUI.m_talentCell1");
        });
        Step("the talent at its highest level, after two upgrades", () =>
        {
            Play("TalentInfoUI.m_upgradeBtn", "HeroGrowthUI.m_talentCell1", "TalentInfoUI.m_upgradeBtn");
            Assert.Equal(("3", 0, 0), (Screen.m_talentCell1.m_talentLv.text, Owned(TalentBook), Owned(E_ITEM_EASY.book)));
        });
        // The left button of this question says 遗忘 (forget), and the right one cancels.
        Step("the hero can only forget it now", () => Play("HeroGrowthUI.m_talentCell1", "ttWindow.m_cancelBtn"));
        Step("the player gets all books back, and has paid the diamonds", () =>
        {
            Play("bbWindow.m_confirmBtn");
            Assert.Equal((0, 4, 40, 0), (Shown.talent_id_1, Owned(TalentBook), Owned(E_ITEM_EASY.book), Owned(E_ITEM_EASY.gem)));
        });
        Step("the list of all talents", () =>
        {
            // The messages about the books disappear first, so that they aren't in the picture of this step.
            Wait(2000);
            Play("HeroGrowthUI.m_talentBookBtn");
            Assert.True(UIMgr.Ins.isOpen<RuneSkillUI>());
        });
        Step("opening the shop closes the growth screen", () =>
        {
            Play("RuneSkillUI.m_backBtn", "HeroGrowthUI.m_talentShopBtn");
            ExpectText("天赋");
            Assert.False(UIMgr.Ins.isOpen<HeroGrowthUI>());
        });
    }
}

/// <summary>The page for awakening (觉醒), with the tree of each camp.</summary>
public sealed class HeroAwakeScene : HeroScreenScene
{
    private const string Panel = "HeroGrowthUI.m_awakeUI";

    private static HeroAwakeUI Awake => Screen.m_awakeUI;

    protected override void Steps()
    {
        Step("at first only the first point of the tree is visible", () =>
        {
            Player.Stage(75).Team(100).Item(E_ITEM_EASY.all5, 6);
            OpenGrowth(Player.Hero(ChangE, star: 6), Awakened(BullKing), Awakened(Mulan), Awakened(LiBai), Player.Hero(Scout));
            Play("HeroGrowthUI.m_awakeBtn", Panel + ".m_upgradeBtn");
            ExpectText("点击英雄图标放入材料");
            Assert.False(Awake.m_awakeTree.m_point2.visible);
        });
        Step("after its first level, the next points are visible", () => BuyLevels(1));
        Step("the second point gives a skill, and needs more levels of the first one", () =>
        {
            Play(Panel + ".m_awakeTree.m_point2");
            ExpectText("前置穴位等级不足");
        });
        Step("the point is bought, and the second of its two skills chosen", () =>
        {
            Play(Panel + ".m_awakeTree.m_point1");
            BuyLevels(3);
            ExpectText("该穴位已满级");
            Play(Panel + ".m_awakeTree.m_point2");
            BuyLevels(1);
            Play(Panel + ".m_nikeBtn2");
            Assert.Equal(("5/45", 1, 0), (Awake.m_awakeLv.text, Shown.awake_skill_1, Shown.awake_skill_2));
        });
        Step("the question before a reset", () => Play(Panel + ".m_rollbackBtn"));
        Step("the reset gives the tokens back", () =>
        {
            Play("ccWindow.m_confirmBtn");
            Assert.Equal((0, 6, 0), (Shown.getTotalLv(), Owned(E_ITEM_EASY.all5), Awake.selectPointIndex));
        });
        Step("the next hero, without the material picked for the first one", () =>
        {
            UIMgr.Ins.CloseView<RewardUI>();
            FillSlot(Panel + ".m_heroNeed1");
            Play("HeroGrowthUI.m_rightBtn");
            Assert.Equal((BullKing, 0), (Awake.m_roleinfo!.m_roleID, Awake.costHeros.Length));
        });
        Step("the tree of the camp 凡人", () => Play("HeroGrowthUI.m_rightBtn", Panel + ".m_awakeTree.m_point9"));
        Step("the tree of the camp 名士", () => Play("HeroGrowthUI.m_rightBtn", Panel + ".m_awakeTree.m_point11"));
        Step("for a hero who can't awaken, the page for levels is shown", () =>
        {
            Play("HeroGrowthUI.m_rightBtn");
            Assert.Equal(("level", false), (Screen.m_growthState.SelectedPage, Screen.m_awakeBtn.visible));
        });
    }

    /// <summary>Buys levels of the selected point.</summary>
    private void BuyLevels(int count)
    {
        for (int i = 0; i < count; i++)
        {
            FillSlot(Panel + ".m_heroNeed1");
            Play(Panel + ".m_upgradeBtn");
        }
    }

    /// <summary>Adds a hero with ten points of his tree at level 1.</summary>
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

/// <summary>The hero page of the hub with its strip of cards, and the hero book that it opens.</summary>
public sealed class HeroBookScene : HeroScreenScene
{
    private const string Page = "StartUI.m_heroUI";

    private static HeroUI Strip => UIMgr.Ins.getView<StartUI>()!.m_heroUI;
    private static HeroBookUI Book => UIMgr.Ins.getView<HeroBookUI>()!;

    protected override void Steps()
    {
        Step("the player's heroes", () =>
        {
            OpenHub();
            Play("StartUI.m_heroBtn");
            Assert.False(Strip.m_rightArrow.visible);
        });
        Step("after choosing a camp without heroes, the book contains only the hero whose model is shown", () =>
        {
            const int fullLevel = 255, allStars = 15;
            int shown = Strip.curRoleInfo!.m_roleID;
            int emptyCamp = Strip.m_filterListDic.First(static heroes => heroes.Value.Count == 0).Key;
            Play($"{Page}.m_chooseRace.m_raceList[{emptyCamp}]", Page + ".m_checkBtn", "HeroBookUI.m_rightBtn");
            Assert.Equal((shown, fullLevel, allStars), (Book.m_roleInfo.m_roleID, Book.m_roleInfo.m_level, Book.m_roleInfo.m_star));
        });
        Step("the hero as he is now", () =>
        {
            Play("HeroBookUI.m_oriTagBtn");
            Assert.Equal("1", Book.m_levelText.text);
        });
        Step("the arrow scrolls the list of all heroes without selecting another one", () =>
        {
            Play("HeroBookUI.m_backBtn", Page + ".m_chooseRace.m_raceList[0]", Page + ".m_bookBtn", Page + ".m_rightArrow");
            Assert.Equal(0, Strip.curSelectID);
            Assert.True(Strip.m_heroList1.scrollPane!.ScrollX > 400);
        });
        Step("a hero whom the player doesn't own, with ten stars", () =>
        {
            Play(Page + ".m_checkBtn", "HeroBookUI.m_levelTagBtn", "HeroBookUI.m_rightBtn");
            Assert.Equal((1, 10, "no"), (Book.curSelectID, Book.m_roleInfo.m_star, Book.m_owned.SelectedPage));
        });
    }
}
