/*
 * Checks the rules of event subscriptions and callback lists by noting in "calls" which callbacks
 * ran, and in which order. The constructor enters the context of a new headless game, which
 * EventMgr.Ins needs, and Dispose leaves it before the host goes away. A test subscribes with an
 * owner, sends, and compares the whole list, so a missing call, an extra one and a wrong order all
 * fail. Send reaches its subscribers within the call, while a callback of OnceAFrame waits until
 * the host advances.
 */
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Events between the parts of the game (<see cref="EventMgr"/>), and lists of callbacks (<see cref="ActionHandler"/>).</summary>
public sealed class EventTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so a test starts with its own host
    /// and an empty list of calls.
    /// </summary>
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
    public void A_subscriber_gets_the_argument_of_the_sender_or_else_its_own()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, x => calls.Add($"{x}"), "stored");
        EventMgr.Ins.On(E_HttpEvent.REFRESH_RES, this, x => calls.Add($"{x}"));
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES, "sent");
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        // The argument "sent" wins over "stored". Without an argument, the first subscriber gets
        // "stored" and the second one null, which is formatted as an empty string.
        Assert.Equal(["sent", "sent", "stored", ""], calls);
    }

    [Fact]
    public void RemoveAll_removes_all_subscriptions_of_one_owner_and_no_others()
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
    public void Subscribers_added_or_removed_during_an_event_only_change_later_events()
    {
        void First(object? _)
        {
            calls.Add("first");
            // The delegate made here equals the one passed to On below, because both have the same
            // target and method. That is how the subscription is found.
            EventMgr.Ins.Remove(E_UIEvent.InputEmoji, this, First);
            EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("new"));
        }
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, First);
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("second"));
        EventMgr.Ins.On(E_UIEvent.InputEmoji, this, () => calls.Add("third"));
        EventMgr.Ins.Send(E_UIEvent.InputEmoji);
        // Although the first entry removes itself during the call, "second" isn't skipped, and
        // "new" has to wait for another event.
        Assert.Equal(["first", "second", "third"], calls);
    }

    [Fact]
    public void A_redraw_runs_once_per_frame_and_not_after_its_owner_was_removed()
    {
        void Redraw() => calls.Add("redraw");
        EventMgr.Ins.OnceAFrame(this, Redraw, E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS);
        foreach (var type in (E_HttpEvent[])[E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS, E_HttpEvent.REFRESH_RES]) EventMgr.Ins.Send(type);
        host.Advance(100);
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_RES);
        // The event just sent has already asked for a redraw in the next frame. Removing the owner
        // must cancel that as well, or "redraw" would be listed twice.
        EventMgr.Ins.RemoveAll(this);
        host.Advance(100);
        Assert.Equal(["redraw"], calls);
    }

    [Fact]
    public void If_a_subscriber_fails_the_error_is_logged_and_the_next_one_is_called()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, () => throw new InvalidOperationException("broken"));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_AFK, this, () => calls.Add("next"));
        EventMgr.Ins.Send(E_HttpEvent.REFRESH_AFK);
        Assert.Equal(["next"], calls);
        Assert.Contains("REFRESH_AFK", host.Log.Errors.Single().Origin);
    }

    [Fact]
    public void A_callback_list_calls_in_order_and_removes_by_owner_and_callback()
    {
        object a = new(), b = new();
        var list = ActionHandler.Create();
        void AddedTwice() => calls.Add("added twice");
        void RemovesItself()
        {
            calls.Add("removes itself");
            // Changes the list in the middle of Invoke. The entry after this one must still be
            // called in the same round.
            list.Clear(a, RemovesItself);
        }
        list.On(a, AddedTwice);
        list.On(b, () => calls.Add("b"));
        list.On(a, RemovesItself);
        list.On(a, AddedTwice);
        list.Invoke();
        Assert.Equal(["added twice", "b", "removes itself", "added twice"], calls);
        calls.Clear();
        // Removes both.
        list.Clear(a, AddedTwice);
        // An unknown owner has no callbacks, so nothing is removed.
        list.Clear(new object());
        list.Invoke();
        Assert.Equal(["b"], calls);
        list.Clear();
        list.Invoke();
        // The "b" of the round before is still listed, so a single entry means that the emptied
        // list called nothing.
        Assert.Single(calls);
    }
}
