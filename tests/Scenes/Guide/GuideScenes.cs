using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A picture of every step that the hand shows.</summary>
public abstract class GuideScene : GalleryScene
{
    protected static GuideManager Guide => GuideManager.inst;

    /// <summary>Does what the guide asks for, until it waits with another step.</summary>
    protected void FollowToNextStep()
    {
        var before = GuideFinger.Overlay?.guideInfo;
        for (int i = 0; GuideFinger.Overlay?.guideInfo is not { } step || ReferenceEquals(step, before); i++)
        {
            Assert.True(i < 1000, "No step follows.");
            GuideFinger.NextAction()?.Invoke(Finger);
            Wait(200);
        }
    }
}

/// <summary>All steps of the forced guide, from the first login to the fight at 1-5.</summary>
public sealed class TutorialScene : GuideScene
{
    /// <summary>
    /// The steps that a player sees who makes no mistake. Some are left out, because he is already at the place to which they
    /// lead. -1 is the hand that leads back to the hub before the node begins.
    /// </summary>
    private static readonly (int Node, int FirstStep, int LastStep)[] ShownSteps =
    [
        (ForcedGuide.FirstFight, 0, 4), (ForcedGuide.Summon, 0, 4), (ForcedGuide.SecondFight, 0, 5), (ForcedGuide.LevelUp, 0, 3),
        (ForcedGuide.Gear, 2, 4), (ForcedGuide.ThirdFight, 0, 3), (ForcedGuide.Shards, 0, 3), (ForcedGuide.FourthFight, -1, 4),
        (ForcedGuide.IdleRewards, 1, 3), (ForcedGuide.LastFight, 1, 1),
    ];

    private GameWithServer game = null!;

    public override void Prepare() => game = new(Wait, tutorial: true);

    protected override void Steps()
    {
        Step("the name is asked for, and taps beside the dialog do nothing", () =>
        {
            game.OpenHub();
            Wait(1000);
            Finger.Tap(new System.Numerics.Vector2(30, 1100));
            Wait(600);
            Assert.True(UIMgr.Ins.isOpen<GuideName>());
        });
        Step("a refused name keeps dialog and node", () =>
        {
            Type(UIMgr.Ins.getView<GuideName>()!.m_input, " ");
            Tap("GuideName.m_confirm");
            Wait(600);
            Assert.True(Guide.CheckForcedGuide(ForcedGuide.Name, 0));
            Tap("GuideName.m_random");
        });
        Step("Enter confirms a name", () =>
        {
            Type(UIMgr.Ins.getView<GuideName>()!.m_input, "小满");
            UiStage.Current.PressKey(UiKey.Enter);
            Wait(2000);
            Assert.Equal("小满", NetworkMgr.inst.NickName);
        });
        foreach (var (node, firstStep, lastStep) in ShownSteps)
            for (int step = firstStep; step <= lastStep; step++) Show(node, step);
    }

    private void Show(int node, int step) => Step($"node {node} step {step}", () =>
    {
        // Choosing the name has already led to the first step.
        if ((node, step) != (ForcedGuide.FirstFight, 0)) FollowToNextStep();
        // Taps all over the screen must not end the step, except in the hole and on a tip that asks for a tap.
        var overlay = GuideFinger.Overlay!;
        var hole = overlay.m_maskNode.m_maskNode.CanvasBox;
        var tipThatAsksForTap = overlay.guideInfo!.message == GuideManager.GoOn ? overlay.m_tips.CanvasBox : default;
        for (int x = 40; x < 720; x += 160)
            for (int y = 60; y < 1280; y += 290)
                if (!hole.Contains(x, y) && !tipThatAsksForTap.Contains(x, y)) Finger.Tap(new System.Numerics.Vector2(x, y));
        Assert.Equal((node, step), (Guide.guideNodeIndex, Guide.guideDetailsIndex));
        Assert.NotNull(GuideFinger.Overlay);
    });
}

/// <summary>Each weak guide appears at the stage that unlocks its feature, can be completed, and never appears again.</summary>
public sealed class WeakGuidesScene : GuideScene
{
    /// <summary>In the order in which their features are unlocked.</summary>
    private static readonly int[] GuidesByStage =
        [WeakGuide.QuickClaim, WeakGuide.Tower, WeakGuide.Instances, WeakGuide.Arena, WeakGuide.Dispatch, WeakGuide.Expedition,
            WeakGuide.Boss, WeakGuide.Phantom];

    private GameWithServer game = null!;

    public override void Prepare() => game = new(Wait);

    protected override void Steps()
    {
        Step("a player who has seen none", () =>
        {
            game.OpenHub();
            // The forced guide is finished: its nodes end with 11.
            Guide.ReadProgress("12_-1|");
        });
        foreach (int guide in GuidesByStage)
        {
            Step($"guide {guide} step 0", () => Begin(guide));
            int steps = new GuideManager().guideMessages2[guide].Length;
            foreach (int step in Enumerable.Range(1, steps - 1))
                Step($"guide {guide} step {step}", () =>
                {
                    FollowToNextStep();
                    Assert.Equal([guide, step], Guide.curweakGuidesIndex);
                });
            Step($"guide {guide} ends", () =>
            {
                GuideFinger.NextAction()!(Finger);
                Wait(3000);
                // No guide is running.
                Assert.Equal([0, 0], Guide.curweakGuidesIndex);
                game.Player.Await(Guide.GetGuideProgress);
                Assert.False(Guide.CheckWeakGuide(guide));
            });
        }
    }

    private void Begin(int guide)
    {
        int stage = UsefulStuff.toSystemCfg(guide).openValue;
        UIMgr.Ins.CloseScreens();
        // With this empty callback, no screen opens after the battle. The hub opens below.
        if (StartMgr.inst.battleScene != null) StartMgr.inst.EndBattle(static () => { });
        game.Player.Stage(stage - 1);
        StartUI.Open(StartUI.StoryMap);
        Wait(1000);
        Assert.False(Guide.IsLeading);

        game.Player.Stage(stage).Item(E_ITEM_EASY.explorePoint, 4000);
        StartUI.Open(StartUI.StoryMap);
        FollowToNextStep();
        Assert.Equal([guide, 0], Guide.curweakGuidesIndex);
    }
}
