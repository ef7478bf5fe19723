using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Heroes on cards, their stars, seals and skills.</summary>
public sealed class HeroCardScene : WidgetScene
{
    protected override void Steps()
    {
        Step("cards", () =>
        {
            Page("英雄卡");
            int[] heroes = [.. CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero).Select(static row => row.id)];
            Heading("星级", 104);
            int[] stars = [1, 3, 5, 7, 15];
            for (int i = 0; i < stars.Length; i++) Card(i, 152, $"{stars[i]}星").init(heroes[i * 7], 80 + i, stars[i]);
            Heading("状态", 362);
            HasHero("a", heroes[3], 60, 6, sync: 1);
            Card(0, 410, "共鸣等级").initRole("a");
            var chosen = Card(1, 410, "选中");
            chosen.init(heroes[8], 70, 4);
            chosen.m_button.SelectedPage = "selected";
            chosen.m_red.visible = chosen.m_fight.visible = true;
            var dead = Card(2, 410, "倒下");
            dead.init(heroes[12], 255, 9);
            dead.greyed = true;
            dead.m_isMask.selectedIndex = 1;
            var hurt = Card(3, 410, "受伤");
            hurt.init(heroes[16], 99, 10);
            hurt.m_withBlood.SelectedPage = "YES";
            (hurt.m_blood.max, hurt.m_blood.value) = (100, 35);
            hurt.m_blood.m_Status.SelectedPage = "Red";
            Card(4, 410, "空位").m_emptyState.selectedIndex = 1;
            Heading("图鉴与奖励", 620);
            Config(0, 668, "图鉴").initRole(heroes[20]);
            Config(1, 668, "英雄卡").initMirror(E_ITEM_EASY.mo5);
            Config(2, 668, "不认识的").initRole(99_999);
            var reward = Place(heroItemCell.CreateInstance(), 444, 668);
            reward.init(new rewardItem(2, heroes[5], 1, 12));
            Heading("名字与品质", 880);
            for (int q = 0; q < 7; q++) Place(heroQuality.CreateInstance(), 40 + q * 66, 926).m_quality.selectedIndex = q;
            Place(heroName.CreateInstance(), 520, 926).init(10401);
            Heading("技能", 1004);
            Place(skillInfo.CreateInstance(), 40, 1050).init(10401);
            Place(rankLine.CreateInstance(), 470, 1080).setRank(4);
            Assert.Equal(80 - 15 * 4, chosen.m_starRoot.m_starRoot.x);
        });
        Step("a tap explains a skill", () => Tap("skillInfo.m_skill2"));
        Step("one with much to say",
            () => UIMgr.Ins.openDialog<skillTip>(view => view.onOpened(CfgMgr.inst.skillCfg.cfgData.MaxBy(static skill => skill.des.Length)!.id,
                2, false)));
    }

    private heroCell Card(int column, float y, string caption) => Put(heroCell.CreateInstance(), column, y, caption);
    private heroCfgCell Config(int column, float y, string caption) => Put(heroCfgCell.CreateInstance(), column, y, caption);

    private T Put<T>(T card, int column, float y, string caption) where T : UiComponent
    {
        Caption(caption, 38 + column * 130, y + 166);
        card.pivot = default;
        card.SetScale(.92f, .92f);
        return Place(card, 42 + column * 130, y);
    }
}
