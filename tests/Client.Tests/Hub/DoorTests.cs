using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.UiKit;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Tests;

/// <summary>Walks through every door of the game with a grown account: each arrives at a real screen, which has a way back.</summary>
public sealed class DoorTests : HubGame
{
    private const int LateStage = 100;

    private static readonly E_SYSTEM_TYPE[] OnTheStoryPage = [Story, StroyBattle, Afk, AfkQuick];

    public DoorTests() => Player.Stage(LateStage).Team(100);

    [Fact]
    public void Every_jump_arrives()
    {
        foreach (var feature in Enum.GetValues<E_SYSTEM_TYPE>().Where(static feature => FeatureWays.Exists((int)feature)))
        {
            Game(() => UIMgr.Ins.jumpSystem((int)feature));
            program.Pass(3_000);
            if (OnTheStoryPage.Contains(feature)) Assert.Equal(StartUI.E_Start_sBtn.Story, Game(() => Hub.curBtnType));
            else if (feature is >= Hero and <= HeroLimit) Assert.Equal(StartUI.E_Start_sBtn.Hero, Game(() => Hub.curBtnType));
            else LookAndLeave($"{feature}");
            Tap("StartUI.m_mainBtn", 2_000);
        }
    }

    [Theory]
    [InlineData("m_mainBtn", "m_zh m_sd m_yxcz m_sqgf")]
    [InlineData("m_trailBtn", "m_jjc m_wjjq m_mxtz m_wg")]
    [InlineData("m_mainBtn", "m_headBtn m_goldBtn m_gemBtn m_eventBtn m_growBtn m_onlineBtn m_mailBtn m_friendBtn m_rankBtn m_bagBtn m_missionBtn m_shopBtn m_chatTitle.m_chatBtn")]
    [InlineData("m_storyBtn", "m_mapUI.m_searchBtn m_mapUI.m_customButton m_mapUI.m_afkBtn m_mapUI.m_quickBtn")]
    public void Every_house_and_button_of_the_hub_opens(string tab, string doors)
    {
        foreach (string door in doors.Split(' '))
        {
            Tap("StartUI." + tab, 2_500);
            Tap("StartUI." + door, 3_000);
            LookAndLeave(door);
        }
    }

    private void LookAndLeave(string door)
    {
        var screen = Game(Topmost);
        Assert.True(screen is not (null or StartUI), $"{door} opens nothing.");
        var exit = Game(() => Exits(screen).LastOrDefault());
        Assert.True(exit != null, $"{screen.LayoutName} has no way back.");
        Game(() => new UiFinger(program.Pass).Tap(exit));
        program.Pass(3_000);
        // A shop leads to the overview of all shops first.
        if (Game(Topmost) == screen && screen.LayoutName == "ShopUI") Tap("ShopUI.m_back", 3_000);
        Assert.True(Game(Topmost) is StartUI, $"{screen.LayoutName} doesn't lead back to the hub.");
        Assert.Empty(Game(() => program.Host.Log.Errors));
    }
}
