using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>Opens every feature of the game with an advanced account. Each must show a real screen, with a way back.</summary>
public sealed class DoorTests : HubGame
{
    private const int LateStage = 100;

    /// <summary>Features without a screen of their own: their jumps lead to the story page of the hub.</summary>
    private static readonly E_SYSTEM_TYPE[] OnStoryPage = [Story, StroyBattle, Afk, AfkQuick];

    public DoorTests() => Player.Stage(LateStage).Team(100);

    [Fact]
    public void Every_jump_opens_a_screen_with_a_way_back_to_the_hub()
    {
        foreach (var feature in Enum.GetValues<E_SYSTEM_TYPE>().Where(static feature => FeatureWays.Exists((int)feature)))
        {
            Game(() => UIMgr.Ins.jumpSystem((int)feature));
            program.Pass(3_000);
            if (OnStoryPage.Contains(feature)) Assert.Equal(StartUI.E_Start_sBtn.Story, Game(() => Hub.curBtnType));
            else if (feature is >= Hero and <= HeroLimit) Assert.Equal(StartUI.E_Start_sBtn.Hero, Game(() => Hub.curBtnType));
            else CheckScreenAndLeave($"{feature}");
            Tap("StartUI.m_mainBtn", thenMs: 2_000);
        }
    }

    [Theory]
    // The houses are the summoning hall, the shop, the hero hall and the beasts; the arena, the tower, the adventures and the resonance.
    [InlineData("m_mainBtn", "m_zh m_sd m_yxcz m_sqgf")]
    [InlineData("m_trailBtn", "m_jjc m_wjjq m_mxtz m_wg")]
    [InlineData("m_mainBtn", "m_headBtn m_goldBtn m_gemBtn m_eventBtn m_growBtn m_onlineBtn m_mailBtn")]
    [InlineData("m_mainBtn", "m_friendBtn m_rankBtn m_bagBtn m_missionBtn m_shopBtn m_chatTitle.m_chatBtn")]
    [InlineData("m_storyBtn", "m_mapUI.m_searchBtn m_mapUI.m_customButton m_mapUI.m_afkBtn m_mapUI.m_quickBtn")]
    public void Every_house_and_button_of_the_hub_opens_a_screen_with_a_way_back(string tab, string buttons)
    {
        foreach (string button in buttons.Split(' '))
        {
            Tap("StartUI." + tab, thenMs: 2_500);
            Tap("StartUI." + button, thenMs: 3_000);
            CheckScreenAndLeave(button);
        }
    }

    /// <summary>From a screen to a shop, from there to where its currency is won, and from there to the screen again.</summary>
    [Fact]
    public void A_jump_back_to_an_open_screen_leaves_nothing_over_the_hub()
    {
        // The type of features that are opened on the hub itself.
        const int OnHub = 2;
        var features = Enum.GetValues<E_SYSTEM_TYPE>()
            .Where(static feature => FeatureWays.Exists((int)feature) && UsefulStuff.toSystemCfg((int)feature).systemType != OnHub);
        foreach (var feature in Game(features.ToList))
        {
            Jump(feature);
            // Any shop will do. Only from a shop, the way leads to the tasks first.
            Jump(feature is >= E_SYSTEM_TYPE.Shop and <= Shop8 ? E_SYSTEM_TYPE.Task : Shop7);
            Game(static () => UIMgr.Ins.openFromWindow(E_ITEM_EASY.gold));
            program.Pass(1_000);
            Jump(feature);
            CheckScreenAndLeave($"{feature} at the second time");
        }

        void Jump(E_SYSTEM_TYPE feature)
        {
            Game(() => UIMgr.Ins.jumpSystem((int)feature));
            program.Pass(1_000);
        }
    }

    [Fact]
    public void From_its_shop_the_player_can_return_to_the_expedition_and_then_to_the_hub()
    {
        string[] wayToShopAndBack =
        [
            "StartUI.m_trailBtn", "StartUI.m_mxtz", "AdventureUI.m_list[1]", "ExploreUI.m_shop",
            "ShopUI.m_coin", "itemFromWindow.m_jumpList[0].m_jumpBtn",
        ];
        foreach (string target in wayToShopAndBack) Tap(target, thenMs: 2_500);
        Assert.True(IsOpen<ExploreUI>() && !IsOpen<ShopUI>());
        Tap("ExploreUI.m_closeButton", thenMs: 2_500);
        Tap("AdventureUI.m_closeButton", thenMs: 2_500);
        Assert.Equal(["StartUI"], Game(static () => Views().Select(static view => view.LayoutName).ToArray()));
    }

    /// <summary>Checks that a screen covers the hub, and that its exit leads back to the hub.</summary>
    /// <param name="source">What has opened the screen.</param>
    private void CheckScreenAndLeave(string source)
    {
        var screen = Game(Topmost);
        Assert.True(screen is not (null or StartUI), $"{source} opens nothing.");
        var exit = Game(() => Exits(screen).LastOrDefault());
        Assert.True(exit != null, $"{screen.LayoutName} has no way back.");
        Game(() => new TouchSimulator(program.Pass).Tap(exit));
        program.Pass(3_000);
        // A shop leads to the overview of all shops first.
        if (Game(Topmost) == screen && screen.LayoutName == "ShopUI") Tap("ShopUI.m_back", thenMs: 3_000);
        Assert.True(Game(Topmost) is StartUI, $"{screen.LayoutName} ({source}) doesn't lead back to the hub, but to {Game(Topmost)}.");
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }
}
