using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A game with the toolkit in it and nothing else.</summary>
public abstract class ToolkitTest : IDisposable
{
    private readonly GameContext.Scope entered;

    protected readonly HeadlessHost host = new();
    protected readonly List<string> log = [];

    protected ToolkitTest()
    {
        entered = host.Enter();
        TestBinder.BindAll();
    }

    protected static UiRoot Root => UiRoot.Ins;
    protected static UiStage Stage => UiStage.Current;
    protected TouchSimulator Finger => new(ms => host.Advance(ms));

    protected static T Add<T>(T element, float x = 0, float y = 0, float width = 100, float height = 100, UiComponent? to = null) where T : UiObject
    {
        element.SetPosition(x, y);
        element.SetSize(width, height);
        (to ?? Root).AddChild(element);
        return element;
    }

    public virtual void Dispose()
    {
        entered.Dispose();
        host.Dispose();
        GC.SuppressFinalize(this);
    }
}
