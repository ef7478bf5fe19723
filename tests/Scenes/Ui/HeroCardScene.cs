/*
 * Shows hero cards in rows on a single page, then opens explanations of skills over it. Card and
 * TableCard create the two kinds of card and leave caption, scale and position to Put, while each
 * call site fills its card and switches the pages for its state. The heroes come from the role
 * table, which Prepare has to load first. The tap in the second step needs the skill widget from
 * the first.
 */
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Cards of heroes in all states, and the widgets for their names, qualities and skills.</summary>
public sealed class HeroCardScene : WidgetScene
{
    protected override void Steps()
    {
        Step("cards", () =>
        {
            StartPage("英雄卡");
            // The cards show different heroes; which ones doesn't matter.
            int[] heroes = [.. CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero).Select(static row => row.id)];
            AddHeading("星级", 104);
            int[] stars = [1, 3, 5, 7, 15];
            // The indices are 0, 7, 14, 21 and 28, so the table must hold at least 29 heroes. The
            // levels run from 80 to 84.
            for (int i = 0; i < stars.Length; i++) Card(i, 152, $"{stars[i]}星").init(heroes[i * 7], level: 80 + i, stars[i]);
            AddHeading("状态", 362);
            // The hero must belong to the player before initRole, which gets only the uid. Its own
            // level is 60, while Prepare sets the shared level to 240.
            AddHero("resonant", heroes[3], level: 60, star: 6, sync: 1);
            Card(0, 410, "共鸣等级").initRole("resonant");
            // This card is kept in a variable because its four stars are measured at the end of
            // the step.
            var chosen = Card(1, 410, "选中");
            chosen.init(heroes[8], level: 70, star: 4);
            chosen.m_button.SelectedPage = "selected";
            chosen.m_red.visible = chosen.m_fight.visible = true;
            var dead = Card(2, 410, "倒下");
            dead.init(heroes[12], level: 255, star: 9);
            dead.greyed = true;
            dead.m_isMask.SelectedPage = "YES";
            var hurt = Card(3, 410, "受伤");
            hurt.init(heroes[16], level: 99, star: 10);
            hurt.m_withBlood.SelectedPage = "YES";
            (hurt.m_blood.max, hurt.m_blood.value) = (100, 35);
            hurt.m_blood.m_Status.SelectedPage = "Red";
            // This card is never given a hero; only the page marks it as empty.
            Card(4, 410, "空位").m_emptyState.SelectedPage = "YES";
            AddHeading("图鉴与奖励", 620);
            TableCard(0, 668, "图鉴").initRole(heroes[20]);
            TableCard(1, 668, "英雄卡").initMirror(E_ITEM_EASY.mo5);
            const int unknownHero = 99_999;
            TableCard(2, 668, "不认识的").initRole(unknownHero);
            // Place is called directly, so this cell has neither a caption nor the scale that Put
            // applies.
            var reward = Place(heroItemCell.CreateInstance(), 444, 668);
            reward.init(TestReward.Hero(heroes[5], stars: 12));
            AddHeading("名字与品质", 880);
            for (int quality = 0; quality < 7; quality++)
                Place(heroQuality.CreateInstance(), 40 + quality * 66, 926).m_quality.selectedIndex = quality;
            Place(heroName.CreateInstance(), 520, 926).init(ChangE);
            AddHeading("技能", 1004);
            Place(skillInfo.CreateInstance(), 40, 1050).init(ChangE);
            Place(rankLine.CreateInstance(), 470, 1080).setRank(4);
            // Four stars are centred: the middle of the row, less half a star's width for each.
            Assert.Equal(80 - 15 * 4, chosen.m_starRoot.m_starRoot.x);
        });
        Step("a tap explains a skill", () => Tap("skillInfo.m_skill2"));
        Step("the skill with the longest text", () =>
        {
            // On a tie MaxBy takes the first skill. It gives null only for an empty table.
            int skillId = CfgMgr.inst.skillCfg.cfgData.MaxBy(static skill => skill.des.Length)!.id;
            UIMgr.Ins.openDialog<skillTip>(view => view.onOpened(skillId, skillIndex: 2, isLocked: false));
        });
    }

    /// <summary>A card for one of the player's heroes, in one of five columns.</summary>
    private heroCell Card(int column, float y, string caption) => Put(heroCell.CreateInstance(), column, y, caption);
    /// <summary>A card for a hero from the tables.</summary>
    private heroCfgCell TableCard(int column, float y, string caption) => Put(heroCfgCell.CreateInstance(), column, y, caption);

    private T Put<T>(T card, int column, float y, string caption) where T : UiComponent
    {
        // Captions are 130 wide, the same as the column step, so neighbours touch but don't
        // overlap. For column 4 the caption starts at 558 and the card at 562.
        AddCaption(caption, 38 + column * 130, y + 166);
        // The pivot is reset to zero before scaling, so all cards are scaled and placed from the
        // same reference point, whatever their layout sets.
        card.pivot = default;
        card.SetScale(.92f, .92f);
        return Place(card, 42 + column * 130, y);
    }
}
