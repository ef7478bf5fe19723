/*
 * Follows scene objects through their life: waking, frames, clips, loading and destruction. The
 * constructor enters a headless game, so new objects land in its scene world without host.Run.
 * Recorder is the common probe: the engine calls its hooks, clip events call its methods by name,
 * and the tests compare what it has noted. Nothing moves on by itself, so a test has to call
 * Frame, Advance or Wait before it looks for results that need a frame.
 */
using System.Numerics;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Scene objects with their components, animation clips, and the loading of scenes and assets.</summary>
public sealed class SceneTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public SceneTests() => entered = host.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    /// <summary>Records the calls that it gets from the engine. OnHit and OnFinish are called by events of animation clips.</summary>
    private sealed class Recorder : SceneComponent
    {
        /// <summary>
        /// Holds one-time hooks in the order of their calls. Frames and fixed steps are counted
        /// instead, as they would flood the list.
        /// </summary>
        public readonly List<string> Hooks = [];
        public int Frames, Steps, Hits;
        protected override void OnWake() => Hooks.Add("wake");
        protected override void OnEnabled() => Hooks.Add("on");
        protected override void OnStart() => Hooks.Add("start");
        protected override void OnFrame() => Frames++;
        protected override void OnFixedStep() => Steps++;
        protected override void OnDisabled() => Hooks.Add("off");
        protected override void OnDestroyed() => Hooks.Add("destroyed");
        /// <summary>
        /// The engine finds it by the name in the clip event, although it is private. A renamed
        /// method would no longer match the clips below.
        /// </summary>
        private void OnHit(int count) => Hits += count;
        private void OnFinish() => Hooks.Add("finish");
    }

    private sealed class Broken : SceneComponent
    {
        /// <summary>
        /// Fails in its frame hook so that the test can show that other objects still get theirs.
        /// </summary>
        protected override void OnFrame() => throw new InvalidOperationException("broken");
    }

    [Fact]
    public void Hooks_run_in_order_and_only_while_the_object_is_active()
    {
        // Inactive before the child exists, so the child isn't active either and isn't even woken.
        var parent = new SceneObject("parent") { Active = false };
        new SceneObject("neighbour").Add<Broken>();
        var recorder = new SceneObject("child", parent).Add<Recorder>();
        host.Advance(100);
        Assert.Empty(recorder.Hooks);
        parent.Active = true;
        host.Frame(0.1);
        // A fixed step takes 0.02 seconds.
        Assert.Equal((1, 5), (recorder.Frames, recorder.Steps));
        parent.Active = false;
        host.Frame(0.1);
        parent.Active = true;
        host.Frame(0.1);
        parent.Destroy();
        // Counts as destroyed right after the call, without waiting for a frame.
        Assert.True(recorder.IsNullOrDestroyed());
        host.Frame(0.1);
        // "wake" and "start" come once. Switching the parent back on adds just another "on", and
        // destroying an active object turns it off first.
        Assert.Equal(["wake", "on", "start", "off", "on", "off", "destroyed"], recorder.Hooks);
        Assert.Contains("Broken.OnFrame of neighbour", host.Log.Errors.First().Origin);
    }

    [Fact]
    public void Angles_keep_their_values_and_a_new_parent_does_not_move_the_object()
    {
        var parent = new SceneObject("parent") { Position = new(1, 2, 3), Angles = new(20, 30, 0), Scale = new(2) };
        // No parent is given yet, so these are also the values in the world that SetParent has to
        // keep.
        var child = new SceneObject("child") { Position = new(5, 0, 0), Angles = new(40, 0, -15) };
        // From 0 to 360 degrees.
        Assert.Equal(new Vector3(40, 0, 345), child.Angles);
        Vector3 forward = child.Forward;
        // The parent is moved, turned and doubled in size. To stay where it is, the child needs a
        // new local position and rotation.
        child.SetParent(parent);
        AssertNear(new(5, 0, 0), child.WorldPosition);
        AssertNear(forward, child.Forward);
        // Straight ahead along -Z from its place at (5, 0, 0). The turn of the parent must be
        // taken out of the local angles for this to hold.
        child.LookAt(new(5, 0, -10));
        AssertNear(-Vector3.UnitZ, child.Forward);
        child.WorldAngles = new(10, 200, 0);
        // A wider tolerance, since the values are degrees that went through the rotation of the
        // parent and back.
        AssertNear(new(10, 200, 0), child.WorldAngles, tolerance: 0.01f);

        static void AssertNear(Vector3 expected, Vector3 actual, float tolerance = 0.0001f) =>
            Assert.True((expected - actual).Length() < tolerance, $"{expected} expected, {actual} found");
    }

    // Lengths and times are in seconds. OnHit gets the last number as its argument.
    // A flag plays its first clip while it is set, and its second one when it is cleared. "dir" is the speed of "Glide".
    private static readonly ClipSet Clips = new(first: "Wait",
        new("Wait", 2, Loop: true),
        new("Skill01", 1, Loop: false, new ClipEvent(0.4, "OnHit", 2), new ClipEvent(1, "OnFinish")) { Next = "Wait" },
        new("Glide", 1, Loop: false, new ClipEvent(0, "OnFinish"), new ClipEvent(1, "OnHit", 1)) { SpeedParameter = "dir" },
        new("Death", 1))
    { Flags = { ["Death"] = ("Death", "Wait") }, Triggers = { ["go"] = "Glide" } };

    /// <summary>
    /// Runs at normal, higher and lower speed. All host times are divided by the speed, so the same
    /// game time passes in each case.
    /// </summary>
    [Theory]
    [InlineData(1f)]
    [InlineData(1.5f)]
    [InlineData(0.5f)]
    public void A_clip_calls_its_events_in_game_time_and_then_the_next_clip_follows(float speed)
    {
        var o = new SceneObject("fighter");
        var recorder = o.Add<Recorder>();
        var animator = o.Add(new Animator(Clips));
        host.Clock.TimeScale = speed;
        animator.Play("Skill01");
        // 390 milliseconds of game time, 10 before the event at 0.4 seconds. At a speed of 1.5,
        // that is 260 for the host.
        host.Advance(390 / speed);
        Assert.Equal(0, recorder.Hits);
        // The clip is already playing, so it isn't started again.
        animator.Play("Skill01");
        host.Advance(20 / speed);
        // At 410 milliseconds, the event has come once, with its argument 2. Had the second Play
        // restarted the clip, the count would still be 0.
        Assert.Equal(2, recorder.Hits);
        host.Advance(600 / speed);
        // At 1010 milliseconds, the clip has passed its end. Its last event must be called before
        // "Wait" takes over.
        Assert.Equal(("Wait", "finish"), (animator.State, recorder.Hooks[^1]));
        animator.SetFlag("Death", true);
        host.Advance(2000 / speed);
        // "Death" neither loops nor names a next clip, so it stays in place after its one second
        // and counts as finished.
        Assert.Equal(("Death", true), (animator.State, animator.IsFinished));
        animator.SetFlag("Death", false);
        // Clearing the flag changes the clip within the call; no frame is needed.
        Assert.Equal("Wait", animator.State);
    }

    [Fact]
    public void A_clip_can_be_played_backwards_to_the_event_at_its_start()
    {
        var o = new SceneObject("camera");
        var recorder = o.Add<Recorder>();
        var animator = o.Add(new Animator(Clips));
        // The trigger starts "Glide". With "dir" not set, it runs forwards and reaches the event
        // at 1 second.
        animator.SetTrigger("go");
        host.Advance(1100);
        Assert.Equal(1, recorder.Hits);
        // Drops the hooks of waking and whatever the way forwards has added, so that the next
        // entries belong to the way back.
        recorder.Hooks.Clear();
        animator.SetNumber("dir", -1);
        host.Advance(500);
        // Halfway back, at about 0.5 seconds, no event has been passed.
        Assert.Empty(recorder.Hooks);
        host.Advance(600);
        // The time stops at 0 instead of going below it, and the event there is called once,
        // although 1.1 seconds have passed for a clip of one.
        Assert.Equal((0.0, "finish"), (animator.Time, recorder.Hooks.Single()));
    }

    [Fact]
    public void A_loop_continues_if_a_frame_ends_exactly_at_its_end()
    {
        var animator = new SceneObject("fighter").Add(new Animator(new ClipSet("Wait", new Clip("Wait", 1.2, Loop: true))));
        // 60 frames of 0.1 seconds are five rounds of 1.2 seconds, so every twelfth frame ends on
        // the border of the loop, give or take rounding.
        for (int i = 0; i < 60; i++) host.Frame(.1);
        Assert.False(animator.IsFinished);
    }

    [Fact]
    public void A_loaded_scene_replaces_the_old_ones_and_another_can_wait_until_it_is_activated()
    {
        var assets = AssetCatalog.Current;
        // A scene is built by an iterator: objects created between two yields go into the scene
        // being loaded, and the number yielded is the progress.
        IEnumerable<float> Build(Scene scene)
        {
            new SceneObject("Control").Add<Recorder>();
            // Half of the scene is built; the rest follows in a later frame.
            yield return 0.5f;
            new SceneObject("Late");
        }
        assets.AddScene("town", Build);
        assets.AddScene("map2", Build);
        var old = new SceneObject("old");
        var kept = new SceneObject("kept");
        kept.KeepAcrossScenes();
        // Is built to the end but held back: the progress is 1, the task stays open, and its
        // components aren't woken.
        var waiting = SceneWorld.Current.Load("map2", additive: true, activate: false);
        host.Advance(100);
        Assert.Equal(1, waiting.Progress);
        Assert.False(waiting.Task.IsCompleted);
        Assert.Empty(waiting.Scene.FindRoot("Control")!.Get<Recorder>()!.Hooks);

        // Without "additive", the objects of the old scene go, except those that were kept. The
        // scene still waiting must survive too, as it is activated further down.
        var town = host.Wait(() => SceneWorld.Current.Load("town", additive: false).Task);
        host.Advance(50);
        Assert.Equal((true, false), (old.IsNullOrDestroyed(), kept.IsNullOrDestroyed()));
        // Activation completes the load. The first hook of the recorder comes now and not during
        // the build.
        var battle = host.Wait(waiting.Activate);
        Assert.Equal("wake", battle.FindRoot("Control")!.Get<Recorder>()!.Hooks[0]);
        SceneWorld.Current.Unload(battle);
        // Both scenes have a root named "Control". Unloading one must not touch the other's.
        Assert.False(town.FindRoot("Control").IsNullOrDestroyed());
        Assert.Throws<MissingAssetException>(() => host.Wait(() => SceneWorld.Current.Load("nowhere").Task));
    }

    [Fact]
    public void Assets_are_loaded_by_key_or_label_and_never_within_the_call_itself()
    {
        var assets = AssetCatalog.Current;
        // The last argument is a label, under which several templates can be loaded together. The
        // first one is the key.
        assets.AddTemplate("Eff_hit", () => new SceneObject("Eff_hit"), "Effects");
        assets.AddText("map", () => "[]");
        var parent = new SceneObject("parent") { Position = new(3, 0, 0) };
        var call = assets.LoadObject("Eff_hit", parent);
        // The template is already at hand, yet the task is open. Callers can rely on the result
        // arriving later.
        Assert.False(call.IsCompleted);
        // The new object has no offset, so it stands at the place of its parent.
        Assert.Equal(new Vector3(3, 0, 0), host.Wait(() => call).WorldPosition);
        Assert.Equal("[]", host.Wait(() => assets.LoadText("map")));
        var names = new List<string>();
        host.Wait(() => assets.LoadLabel("Effects", template => names.Add(template.Name)));
        // A label without assets is no error, unlike a missing key: the callback simply isn't
        // called.
        host.Wait(() => assets.LoadLabel("Nothing", template => names.Add(template.Name)));
        Assert.Equal(["Eff_hit"], names);
        // Upper and lower case matter.
        Assert.Throws<MissingAssetException>(() => host.Wait(() => assets.LoadText("Map")));
    }
}
