using Main;
using Shop;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The formation checker, with which developers find line-ups in the tables that can't be built.</summary>
public sealed class ConfigCheckerScene : GalleryScene<formTool>
{
    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("open", () => Open());
        // The word for the whole story (检查主线) counts more than the one for a single stage (主线:5).
        Step("check all stages of the story", () => Assert.Equal("主线OK", Check("检查主线 主线:5")));
        Step("check all material instances", () => Assert.Equal("材料OK", Check("检查材料")));
        Step("show a stage, and tap its second enemy", () =>
        {
            var stage = CfgMgr.inst.mapCfg.cfgData[40];
            // A line-up's text begins with its row in the table "enemy".
            int formation = CfgMgr.inst.enemyCfg.getItem(stage.enemy_info.Split('|')[0]).formation;
            Assert.StartsWith($"{formation} ", Check($"主线:{stage.id}"));
            int seat = FieldPlan.formPool[formation][1];
            Tap($"formTool.m_heroBtn{seat}");
            Assert.Equal($"HP:{Screen.m_enemys[1]!.totalHp}", Screen.m_heroHp.text);
        });
        Step("a line-up that can't be built changes nothing", () =>
        {
            string before = Screen.m_formText.text;
            const string UnknownLineUp = "999999|1|1|1";
            // Each game has its own tables, so this changes no other scene.
            CfgMgr.inst.mapCfg.cfgData[^1].enemy_info = UnknownLineUp;
            foreach (string text in (string[])["主线:x", "主线:999999", "1|2", "检查主线"]) Assert.Equal(before, Check(text));
        });
        Step("close", () => Tap(Screen.m_dialog.m_closeButton));
        Until("the checker is closed", () => Screen.IsDisposed);
    }

    /// <summary>Types a text, presses the check button, and returns the result.</summary>
    private string Check(string text)
    {
        Type(Screen.m_infoInput, text);
        Tap(Screen.m_jsonBtn);
        return Screen.m_formText.text;
    }
}

/// <summary>The browser of the tables for developers, page by page.</summary>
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
            // 0 stands for all items.
            Assert.Equal(items.configArray.Length, Search("0").Length);
            // Of these five items, three begin with 2.
            Assert.Equal([2, 201, 202], Search("2").Intersect([1, 2, 12, 201, 202]));
            Search("");

            int[] Search(string text)
            {
                Type(items.m_searchboxId.m_input, text);
                return [.. items.visCfgArray.Select(static row => row.id)];
            }
        });
        Step("a slider filters by type: gifts, with their reward boxes", () =>
        {
            var items = Screen.m_items.m_itemList;
            // A tap on its middle, which is the type of gifts.
            Tap(items.m_sliderType);
            int shownType = Assert.Single(items.visCfgArray.Select(static row => row.type).Distinct());
            Assert.Equal((int)items.m_sliderType.value, shownType);
        });
        Step("the summoning pools", () => Screen.m_items.m_table.SelectedPage = "draws");
        Step("a tap on a reward box shows its content", () =>
        {
            var page = Screen.m_rewards;
            // The box with the most types of rewards.
            var box = CfgMgr.inst.rewardBoxCfg.cfgData.MaxBy(static row => row.allRewards().DistinctBy(static entry => entry.type).Count())!;
            Screen.m_c1.SelectedPage = "rewards";
            Type(page.m_rewards.m_searchbox.m_input, $"{box.id}");
            Wait(ms: 500);
            Tap(page.m_rewards.m_list.ChildAt(0));
            Assert.Equal(box.allRewards().Select(static entry => entry.id), page.allRewardItems.Select(static entry => entry.id));
        });
        Step("every reward box can be shown", () =>
        {
            foreach (var box in CfgMgr.inst.rewardBoxCfg.cfgData.OrderBy(static row => row.allRewards().Count)) Screen.m_rewards.ShowRewardBox(box);
        });
        const int BoxOfHeroes = 7002, BoxOfGear = 402;
        Step("a box of heroes", () => Screen.m_rewards.ShowRewardBox(CfgMgr.inst.rewardBoxCfg[BoxOfHeroes]));
        Step("a box of gear", () => Screen.m_rewards.ShowRewardBox(CfgMgr.inst.rewardBoxCfg[BoxOfGear]));
        Step("a global parameter", () =>
        {
            var page = Screen.m_globals;
            Screen.m_c1.SelectedPage = "globals";
            Wait(ms: 500);
            // Each can be described without an error.
            foreach (var row in page.configArray) page.Describe(row);
            Tap(page.m_list.ChildAt(0));
            Assert.StartsWith("1: 英雄进阶材料道具id\nItemCfg\n{", page.m_descTxt.text);
        });
        Step("the seven-day event", () => Screen.m_c1.SelectedPage = "sevenDays");
        Step("buttons for the windows of the activities", () => Screen.m_c1.SelectedPage = "windows");
    }
}
