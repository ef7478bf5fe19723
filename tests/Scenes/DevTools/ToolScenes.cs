using Main;
using Shop;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ConfigCheckerScene : GalleryScene<formTool>
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("open", () => Open());
        Step("the story's keyword comes first", () => Assert.Equal("主线OK", Check("检查主线 主线:5")));
        Step("the materials", () => Assert.Equal("材料OK", Check("检查材料")));
        Step("a stage on its seats", () =>
        {
            var stage = CfgMgr.inst.mapCfg.cfgData[40];
            int formation = CfgMgr.inst.enemyCfg.getItem(stage.enemy_info.Split('|')[0]).formation;
            Assert.StartsWith($"{formation} ", Check($"主线:{stage.id}"));
            Tap($"formTool.m_heroBtn{FieldPlan.formPool[formation][1]}");
            Assert.Equal($"HP:{Screen.m_enemys[1]!.totalHp}", Screen.m_heroHp.text);
        });
        Step("what can't be built changes nothing", () =>
        {
            string before = Screen.m_formText.text;
            CfgMgr.inst.mapCfg.cfgData[^1].enemy_info = "999999|1|1|1";
            foreach (string text in (string[])["主线:x", "主线:999999", "1|2", "检查主线"]) Assert.Equal(before, Check(text));
        });
        Step("close", () => Tap(Screen.m_dialog.m_closeButton));
        Until("it is gone", () => Screen.IsDisposed);
    }

    private string Check(string text)
    {
        Type(Screen.m_infoInput, text);
        Tap(Screen.m_jsonBtn);
        return Screen.m_formText.text;
    }
}

public sealed class ConfigBrowserScene : GalleryScene<ATestHuiZong>
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("open", () => Open());
        Step("an id is found by its beginning", () =>
        {
            var items = Screen.m_items.m_itemList;
            Assert.Empty(Search("01"));
            Assert.Equal(items.configArray.Length, Search("0").Length);
            Assert.Equal([2, 201, 202], Search("2").Intersect([1, 2, 12, 201, 202]));
            Search("");

            int[] Search(string text)
            {
                Type(items.m_searchboxId.m_input, text);
                return [.. items.visCfgArray.Select(static row => row.id)];
            }
        });
        Step("gifts bring their boxes along", () =>
        {
            var items = Screen.m_items.m_itemList;
            Tap(items.m_sliderType);
            Assert.Equal((int)items.m_sliderType.value, Assert.Single(items.visCfgArray.Select(static row => row.type).Distinct()));
        });
        Step("the summoning pools", () => Screen.m_items.m_table.SelectedPage = "draws");
        Step("a box of the filtered list is opened", () =>
        {
            var page = Screen.m_rewards;
            var box = CfgMgr.inst.rewardBoxCfg.cfgData.MaxBy(static row => row.allRewards().DistinctBy(static entry => entry.type).Count())!;
            Screen.m_c1.SelectedPage = "rewards";
            Type(page.m_rewards.m_searchbox.m_input, $"{box.id}");
            Wait(500);
            Tap(page.m_rewards.m_list.ChildAt(0));
            Assert.Equal(box.allRewards().Select(static entry => entry.id), page.allRewardItems.Select(static entry => entry.id));
        });
        Step("every box can be shown", () =>
        {
            foreach (var box in CfgMgr.inst.rewardBoxCfg.cfgData.OrderBy(static row => row.allRewards().Count)) Screen.m_rewards.ShowRewardBox(box);
        });
        Step("a box of heroes", () => Screen.m_rewards.ShowRewardBox(CfgMgr.inst.rewardBoxCfg[7002]));
        Step("a box of gear", () => Screen.m_rewards.ShowRewardBox(CfgMgr.inst.rewardBoxCfg[402]));
        Step("a global parameter", () =>
        {
            var page = Screen.m_globals;
            Screen.m_c1.SelectedPage = "globals";
            Wait(500);
            foreach (var row in page.configArray) page.Describe(row);
            Tap(page.m_list.ChildAt(0));
            Assert.StartsWith("1: 英雄进阶材料道具id\nItemCfg\n{", page.m_descTxt.text);
        });
        Step("the seven days", () => Screen.m_c1.SelectedPage = "sevenDays");
        Step("the shop windows", () => Screen.m_c1.SelectedPage = "windows");
    }
}
