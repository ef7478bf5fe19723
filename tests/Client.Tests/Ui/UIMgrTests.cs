/*
 * Checks how UIMgr opens, reopens, orders, keeps and closes views, and also the wait overlay of
 * NetworkScreensOnStage and the dialog animations of PubUtils. Small view classes such as Probe
 * take the place of real screens and record or provoke what a test needs. Each test runs in the
 * context of its own headless host, entered by the constructor and left by Dispose. Time is moved
 * by host.Advance, so delays can be checked shortly before and shortly after they end.
 */
using Main;
using Toybox.Client;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Opening and closing views, the wait overlay, and the animations of dialogs.</summary>
public sealed class UIMgrTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;
    /// <summary>
    /// What the callbacks of a test report, in their order. Probe has a separate log for the calls
    /// of its own methods.
    /// </summary>
    private readonly List<string> log = [];

    public UIMgrTests()
    {
        // The context is entered before the UI classes are bound, and Dispose goes the opposite
        // way: it leaves the context before it disposes the host.
        entered = host.Enter();
        MainBinder.BindAll();
    }

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    /// <summary>A view that is created by code and records which of its methods are called.</summary>
    private class Probe : UiComponent
    {
        public static Probe CreateInstance() => new();
        public readonly List<string> log = [];
        public void onOpened(int data) => log.Add($"opened {data}, in the tree: {Parent != null}");
        public override void onOpened() => log.Add($"opened without data, in the tree: {Parent != null}");
        public override void onClosed()
        {
            log.Add($"closed, in the tree: {Parent != null}");
            // The message for the opener: how many calls there were, this one included.
            deadMsg = log.Count;
        }
    }

    private sealed class OtherProbe : Probe
    {
        /// <summary>
        /// Hides the inherited factory, which would create a plain Probe instead of this class.
        /// </summary>
        public static new OtherProbe CreateInstance() => new();
    }

    private sealed class Failing : UiComponent
    {
        public static Failing CreateInstance() => new();
        public override void onOpened() => throw new InvalidDataException("no data");
    }

    [Fact]
    public void A_view_that_is_opened_again_moves_to_the_top_and_gives_its_result_to_the_last_opener()
    {
        var ui = UIMgr.Ins;
        EventMgr.Ins.On(E_UIEvent.CloseView, this, () => log.Add("event"));
        var probe = ui.OpenView<Probe>(view => view.onOpened(7), closeEvent: _ => log.Add("replaced callback"));
        ui.OpenView<OtherProbe>();
        Assert.Same(probe, ui.OpenView<Probe>(closeEvent: message => log.Add($"result {message}, disposed: {probe.IsDisposed}")));
        // With an opening lambda, only the lambda runs, before the view joins the tree. Without
        // one, onOpened without data runs while the view is in the tree.
        Assert.Equal(["opened 7, in the tree: False", "opened without data, in the tree: True"], probe.log);
        Assert.Same(probe, UiRoot.Ins._children[^1]);
        Assert.Equal(UiRoot.Ins.Size, probe.Size);

        int received = 0;
        // The view is the owner of this subscription, so closing it must end the subscription: the
        // event sent below is not counted.
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, probe, () => received++);
        probe.close();
        // A second call has no effect.
        probe.close();
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        // The 3 stands for two openings and one closing, so onClosed ran before the callback, and
        // the callback before the view was disposed. The callback of the first opener was
        // replaced, and the second close sent no further event.
        Assert.Equal(["result 3, disposed: False", "event"], log);
        Assert.True(probe.IsDisposed);
        Assert.Equal(0, received);
        Assert.Null(ui.getView<Probe>());
    }

    [Fact]
    public void Subscriptions_end_when_a_view_is_opened_again_and_when_a_widget_is_disposed()
    {
        var hook = ActionHandler.Create();
        // The three ways in which views and widgets subscribe.
        void Subscribe(UiObject owner, string name)
        {
            EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, owner, () => log.Add(name + " event"));
            hook.On(owner, () => log.Add(name + " hook"));
            owner.Every(1000, () => log.Add(name + " timer"));
        }
        UIMgr.Ins.OpenView<Probe>(view => Subscribe(view, "first"));
        // The view is the same object as before, but what it subscribed to during its first
        // opening must be gone. Otherwise each reopening would add another set of handlers.
        UIMgr.Ins.OpenView<Probe>(view => Subscribe(view, "second"));
        var widget = new UiGraph();
        Subscribe(widget, "widget");
        widget.Dispose();

        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        hook.Invoke();
        // Just past the period of 1000 ms, so a living timer fires once.
        host.Advance(1100);
        Assert.Equal(["second event", "second hook", "second timer"], log);
    }

    [Fact]
    public void A_view_that_needs_data_is_not_opened_without_it() =>
        Assert.Contains("without its data", Assert.Throws<InvalidOperationException>(() => UIMgr.Ins.OpenView<NeedsData>()).Message);

    /// <summary>
    /// It has only the onOpened with data, so UIMgr cannot open it unless the caller passes a
    /// lambda that supplies the data.
    /// </summary>
    private sealed class NeedsData : UiComponent
    {
        public static NeedsData CreateInstance() => new();
        public void onOpened(int data) { }
    }

    [Fact]
    public void A_kept_view_is_opened_again_and_closing_by_class_sends_no_event()
    {
        var ui = UIMgr.Ins;
        EventMgr.Ins.On(E_UIEvent.CloseView, this, () => log.Add("event"));
        var probe = ui.OpenView<Probe>();
        // With this flag, closing takes the view off the screen but keeps the object: isOpen is
        // false while getView still finds it, and the next opening returns the same instance.
        probe.needCache = true;
        probe.close();
        Assert.False(ui.isOpen<Probe>());
        Assert.Equal(probe, ui.getView<Probe>());
        Assert.Same(probe, ui.OpenView<Probe>());
        // This class was never opened here, and closing it must simply do nothing.
        ui.CloseView<OtherProbe>();
        ui.CloseView<Probe>();
        Assert.Equal(["event"], log);
        Assert.False(probe.IsDisposed);
        // Without the flag, CloseAllView disposes the view even though it is already closed.
        probe.needCache = false;
        ui.CloseAllView();
        Assert.True(probe.IsDisposed);
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(2, 3)]
    [InlineData(9, 0)]
    public void The_order_is_the_number_of_views_above(int zOrder, int expectedIndex)
    {
        // The five graphs have the indexes 0 to 4. An order of 2 leaves two of them above the
        // view, which gives index 3; an order of 9 exceeds their number and ends at the bottom,
        // index 0.
        for (int i = 0; i < 5; i++) UiRoot.Ins.AddChild(new UiGraph());
        var probe = UIMgr.Ins.OpenView<Probe>(zOrder: zOrder);
        Assert.Equal(expectedIndex, UiRoot.Ins.IndexOfChild(probe));
    }

    [Fact]
    public void The_opener_may_open_the_same_view_again_while_it_closes()
    {
        void OpenAgain(object? message) => UIMgr.Ins.OpenView<Probe>(view => view.onOpened(2));
        // The callback runs inside close(), so the rest of the closing must not remove or dispose
        // the view that has just been opened.
        var first = UIMgr.Ins.OpenView<Probe>(view => view.onOpened(1), closeEvent: OpenAgain);
        first.close();
        Assert.True(UIMgr.Ins.isOpen<Probe>());
        Assert.False(UIMgr.Ins.getView<Probe>()!.IsDisposed);
    }

    [Fact]
    public void A_view_that_fails_to_open_leaves_nothing_behind()
    {
        // The exception from onOpened reaches the caller, but the view must be neither registered
        // in UIMgr nor left on the root.
        Assert.Throws<InvalidDataException>(() => UIMgr.Ins.OpenView<Failing>());
        Assert.Null(UIMgr.Ins.getView<Failing>());
        Assert.Equal(0, UiRoot.Ins.ChildCount);
    }

    [Fact]
    public void The_wait_overlay_appears_five_seconds_after_the_first_of_several_calls()
    {
        var screens = new NetworkScreensOnStage();
        // The overlay exists as soon as a wait begins; only its root is hidden during the delay.
        // That is why it can block touches while nothing is seen.
        bool IsVisible() => UIMgr.Ins.getView<ConnectingUI>()!.m_root.visible;
        screens.OpenWait("A");
        // It blocks touches immediately.
        Assert.NotEqual(UiRoot.Ins, UiStage.Current.HitTest(new(300, 300)));
        host.Advance(3000);
        screens.OpenWait("B");
        host.Advance(1900);
        // An answer, and the next call in the same moment.
        screens.CloseWait();
        // 4900 ms have passed since A. Because no time lies between the closing and this call, the
        // count goes on, and the overlay appears 5100 ms after A although C has waited only 200
        // ms.
        screens.OpenWait("C");
        Assert.False(IsVisible());
        Assert.Equal("C", screens.WaitingFor);
        host.Advance(200);
        Assert.True(IsVisible());

        // The player could tap in the meantime, so this is a new wait.
        screens.CloseWait();
        host.Advance(200);
        screens.OpenWait("D");
        // The pause of 200 ms has ended the old count, so D starts from zero and 4900 ms are not
        // enough.
        host.Advance(4900);
        Assert.False(IsVisible());
        // It closes by itself after thirty seconds, even while game time stands still.
        host.Clock.TimeScale = 0;
        // Together with the 4900 ms before, D has waited 30,900 ms, just over the limit. The limit
        // has to run on real time, since the time scale is 0.
        host.Advance(26_000);
        Assert.Null(screens.WaitingFor);
        // The answer may still come after the wait has ended by itself. Closing once more must not
        // log an error.
        screens.CloseWait();
        Assert.Empty(host.Log.Errors);
    }

    [Fact]
    public void The_wait_overlay_stays_invisible_while_each_of_many_taps_is_answered_quickly()
    {
        var screens = new NetworkScreensOnStage();
        UiButton upgrade = new() { TakesQuickTaps = true };
        upgrade.SetSize(100, 100);
        upgrade.onClick.Add(() => screens.OpenWait("hero.LevelUp"));
        UiRoot.Ins.AddChild(upgrade);
        // The pauses alone add up to 60 * 100 ms = 6 seconds, more than the delay of the overlay.
        // It would appear if the waits of successive taps were counted as one.
        for (int taps = 0; taps < 60; taps++)
        {
            new TouchSimulator(ms => host.Advance(ms)).Tap(upgrade);
            host.Advance(80);
            Assert.False(UIMgr.Ins.getView<ConnectingUI>()!.m_root.visible);
            screens.CloseWait();
            // The game does this when the answer to a tap has arrived.
            screens.EndTap();
            host.Advance(20);
        }
    }

    /// <summary>The frame of a dialog, without a layout.</summary>
    private sealed class Frame : UiComponent, IViewFrame
    {
        public ViewFrameKind FrameKind { get; init; }
        public Action? onClose { get; set; }
        public void Init() { }
    }

    [Fact]
    public void Dialogs_grow_and_shrink_even_while_game_time_stands_still()
    {
        var dialog = UIMgr.Ins.OpenView<Probe>();
        // Dialogs find their frame by this name.
        var frame = new Frame { Name = "dialog" };
        dialog.AddChild(frame);
        host.Clock.TimeScale = 0;
        PubUtils.openDialog(dialog, onFinish: () => log.Add("open"), onClose: Close);
        // The dialog starts transparent and takes no touches until it has finished growing.
        Assert.Equal(0f, dialog.alpha);
        Assert.False(dialog.touchable);
        host.Advance(100);
        // The upper limit is above 1 because the scale may overshoot before it settles.
        Assert.InRange(dialog.ScaleX, .6f, 1.1f);
        host.Advance(200);
        Assert.Equal(1f, dialog.ScaleX);
        Assert.Equal(1f, dialog.alpha);
        Assert.True(dialog.touchable);
        // PubUtils.openDialog has put Close into the frame. Closing removes it at once, so a
        // second tap during the shrinking finds no handler and "closed" is logged a single time.
        frame.onClose!();
        Assert.Null(frame.onClose);
        host.Advance(300);
        Assert.Equal(["open", "closed"], log);
        Assert.Equal(0f, dialog.alpha);

        void Close() => PubUtils.closeDialog(dialog, onFinish: () => log.Add("closed"), onClose: Close);
    }
}
