using Toybox.Engine;

namespace Toybox.Tests;

public sealed class EventTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;
    private readonly List<string> calls = [];

    public EventTests() => entered = host.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    [Fact]
    public void The_senders_argument_wins_over_the_one_stored_at_subscription()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, x => calls.Add($"{x}"), "stored");
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, x => calls.Add($"{x}"));
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES, "sent");
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        Assert.Equal(["sent", "sent", "stored", ""], calls);
    }

    [Fact]
    public void An_owner_loses_all_its_subscriptions_and_nobody_elses()
    {
        object a = new(), b = new();
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, a, () => calls.Add("a1"));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, a, () => calls.Add("a2"));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, b, () => calls.Add("b"));
        EventMgr.Ins.On(E_UIEvent.CloseView, a, () => calls.Add("a3"));
        EventMgr.Ins.RemoveAll(a);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        EventMgr.Ins.Send(E_UIEvent.CloseView);
        Assert.Equal(["b"], calls);
    }

    [Fact]
    public void A_subscriber_who_leaves_takes_nobodys_turn()
    {
        void First(object? _)
        {
            calls.Add("first");
            EventMgr.Ins.Remove(E_UIEvent.InputEmoji, this, First);
            EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("new"));
        }
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, First);
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("second"));
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("third"));
        EventMgr.Ins.Send(E_UIEvent.InputEmoji);
        Assert.Equal(["first", "second", "third"], calls);
    }

    [Fact]
    public void A_redraw_runs_once_a_frame_and_not_after_its_owner_has_left()
    {
        void Redraw() => calls.Add("redraw");
        EventMgr.Ins.OnceAFrame(this, Redraw, E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS);
        foreach (var type in (E_HttpEvent[])[E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS, E_HttpEvent.REFRESH_RES]) EventMgr.Ins.Send(type);
        host.Advance(100);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        EventMgr.Ins.RemoveAll(this);
        host.Advance(100);
        Assert.Equal(["redraw"], calls);
    }

    [Fact]
    public void A_failing_subscriber_is_logged_and_the_next_one_is_told()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, () => throw new InvalidOperationException("broken"));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, () => calls.Add("next"));
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
        Assert.Equal(["next"], calls);
        Assert.Contains("REFRESH_AFK", host.Log.Errors.Single().Origin);
    }

    [Fact]
    public void Callback_lists_keep_order_owners_and_the_running_invocation()
    {
        object a = new(), b = new();
        var list = ActionHandler.Create();
        void Twice() => calls.Add("twice");
        void Leaves()
        {
            calls.Add("leaves");
            list.Clear(a, Leaves);
        }
        list.On(a, Twice);
        list.On(b, () => calls.Add("b"));
        list.On(a, Leaves);
        list.On(a, Twice);
        list.Invoke();
        Assert.Equal(["twice", "b", "leaves", "twice"], calls);
        calls.Clear();
        list.Clear(a, Twice);
        list.Clear(new object());
        list.Invoke();
        Assert.Equal(["b"], calls);
        list.Clear();
        list.Invoke();
        Assert.Single(calls);
    }
}
