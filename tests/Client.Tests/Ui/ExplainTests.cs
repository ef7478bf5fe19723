using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The texts come from tables, so each is checked in the dialog that shows it.</summary>
public sealed class ExplainTests
{
    [Fact]
    public void No_explanation_is_cut_or_lies_over_another()
    {
        using var host = new HeadlessHost();
        using var entered = host.Enter();
        MainBinder.BindAll();
        GameContext.Current.Set(TableSet.Load(GameTables.Text));
        var tables = CfgMgr.inst;
        var found = new HashSet<string>();

        foreach (var item in tables.itemCfg.cfgData)
        {
            Look<itemWindow>(view => view.onOpened(new rewardItem(1, item.id, 1, 0)));
            if (item.source.Length > 0) Look<itemFromWindow>(view => view.onOpened(item.id));
        }
        foreach (var hero in tables.roleCfg.cfgData) Look<itemWindow>(view => view.onOpened(new rewardItem(2, hero.id, 1, 0)));
        foreach (var skill in tables.skillCfg.cfgData) Look<skillTip>(view => view.onOpened(skill.id, 2, false));
        foreach (var hero in tables.roleCfg.cfgData.Where(static hero => hero.Skill.Length > 1))
            Look<skillTip>(view => view.onOpened(hero.Skill[1], 1, false, hero.Skill[0]));
        foreach (var piece in tables.equipCfg.cfgData)
            Look<EquipInfoUI>(view => view.onOpened(new HttpEquipInfo { id = "e", equipmentId = piece.id, star = 5, exclusive = 10401 }));
        foreach (var ability in tables.runeSkillCfg.cfgData)
            Look<RuneInfoUI>(view => view.onOpened(new HttpRuneInfo { id = "r", runeId = 5, baseAbility1 = ability.id, baseAbility2 = ability.id }));
        Assert.Empty(found);

        void Look<T>(Action<T> open) where T : UiComponent
        {
            UIMgr.Ins.openDialog(open);
            found.UnionWith(UiStage.Current.Review());
            UIMgr.Ins.CloseView<T>();
        }
    }
}
