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
            GuideFinger.Due()?.Invoke(Finger);
            Wait(200);
        }
    }
}

public sealed class TutorialScene : GuideScene
{
    private static readonly (int Node, int From, int To)[] Script =
        [(2, 0, 4), (3, 0, 4), (4, 0, 5), (5, 0, 3), (6, 2, 4), (7, 0, 3), (8, 0, 3), (9, -1, 4), (10, 0, 3), (11, 1, 1)];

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
            Assert.True(Guide.CheckForcedGuide(1, 0));
            Tap("GuideName.m_random");
        });
        Step("Enter confirms a name", () =>
        {
            Type(UIMgr.Ins.getView<GuideName>()!.m_input, "小满");
            UiStage.Current.PressKey(UiKey.Enter);
            Wait(2000);
            Assert.Equal("小满", NetworkMgr.inst.NickName);
        });
        foreach (var (node, from, to) in Script)
            for (int step = from; step <= to; step++) Show(node, step);
    }

    private void Show(int node, int step) => Step($"node {node} step {step}", () =>
    {
        // Choosing the name has already led to the first step.
        if ((node, step) != (2, 0)) FollowToNextStep();
        // Chooses taps that are neither in the hole nor on a tip that asks for a tap, because those would complete the step.
        var overlay = GuideFinger.Overlay!;
        var hole = overlay.m_maskNode.m_maskNode.CanvasBox;
        var inviting = overlay.guideInfo!.message == GuideManager.GoOn ? overlay.m_tips.CanvasBox : default;
        for (int x = 40; x < 720; x += 160)
            for (int y = 60; y < 1280; y += 290)
                if (!hole.Contains(x, y) && !inviting.Contains(x, y)) Finger.Tap(new System.Numerics.Vector2(x, y));
        Assert.Equal((node, step), (Guide.guideNodeIndex, Guide.guideDetailsIndex));
        Assert.NotNull(GuideFinger.Overlay);
    });
}

/// <summary>Each optional guide appears at the stage that unlocks its feature, can be completed, and never appears again.</summary>
public sealed class WeakGuidesScene : GuideScene
{
    private static readonly int[] ByStage =
        [WeakGuide.QuickClaim, WeakGuide.Tower, WeakGuide.Instances, WeakGuide.Arena, WeakGuide.Dispatch, WeakGuide.Expedition,
            WeakGuide.Boss, WeakGuide.Phantom];

    private GameWithServer game = null!;

    public override void Prepare() => game = new(Wait);

    protected override void Steps()
    {
        Step("a player who has seen none", () =>
        {
            game.OpenHub();
            Guide.ReadProgress("12_-1|");
        });
        foreach (int guide in ByStage)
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
                GuideFinger.Due()!(Finger);
                Wait(3000);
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
        if (StartMgr.inst.battleScene != null) StartMgr.inst.EndBattle(static () => { });
        game.Player.Stage(stage - 1);
        StartUI.Open(3);
        Wait(1000);
        Assert.False(Guide.IsLeading);

        game.Player.Stage(stage).Item(E_ITEM_EASY.explorePoint, 4000);
        StartUI.Open(3);
        FollowToNextStep();
        Assert.Equal([guide, 0], Guide.curweakGuidesIndex);
    }
}
