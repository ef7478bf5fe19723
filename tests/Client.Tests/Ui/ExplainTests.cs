using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Opens the dialogs that explain items, skills and equipment with every text of the tables.</summary>
public sealed class ExplainTests
{
    private const int ChangE = 10401;

    [Fact]
    public void No_explanation_is_cut_off_or_covers_another_text()
    {
        using var host = new HeadlessHost();
        using var entered = host.Enter();
        MainBinder.BindAll();
        GameContext.Current.Set(TableSet.Load(GameTables.Text));
        var tables = CfgMgr.inst;
        var faults = new HashSet<string>();

        foreach (var item in tables.itemCfg.cfgData)
        {
            Check<itemWindow>(view => view.onOpened(TestReward.Item(item.id)));
            if (item.source.Length > 0) Check<itemFromWindow>(view => view.onOpened(item.id));
        }
        foreach (var hero in tables.roleCfg.cfgData) Check<itemWindow>(view => view.onOpened(TestReward.Hero(hero.id)));
        foreach (var skill in tables.skillCfg.cfgData) Check<skillTip>(view => view.onOpened(skill.id, skillIndex: 2, isLocked: false));
        foreach (var hero in tables.roleCfg.cfgData.Where(static hero => hero.Skill.Length > 1))
            Check<skillTip>(view => view.onOpened(hero.Skill[1], skillIndex: 1, isLocked: false, plainAttack: hero.Skill[0]));
        foreach (var piece in tables.equipCfg.cfgData)
            Check<EquipInfoUI>(view => view.onOpened(new HttpEquipInfo { id = "e", equipmentId = piece.id, star = 5, exclusive = ChangE }));
        foreach (var ability in tables.runeSkillCfg.cfgData)
            Check<RuneInfoUI>(view => view.onOpened(new HttpRuneInfo { id = "r", runeId = 5, baseAbility1 = ability.id, baseAbility2 = ability.id }));
        Assert.Empty(faults);

        void Check<T>(Action<T> open) where T : UiComponent
        {
            UIMgr.Ins.openDialog(open);
            faults.UnionWith(UiStage.Current.Review());
            UIMgr.Ins.CloseView<T>();
        }
    }
}
