using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The base class for tests with an empty canvas, in a game that contains only the toolkit.</summary>
public abstract class ToolkitTest : IDisposable
{
    private readonly GameContext.Scope contextScope;

    /// <summary>Advance(milliseconds) lets game time pass.</summary>
    protected readonly HeadlessHost host = new();
    /// <summary>For whatever a test wants to record.</summary>
    protected readonly List<string> log = [];

    protected ToolkitTest()
    {
        contextScope = host.Enter();
        TestBinder.BindAll();
    }

    protected static UiRoot Root => UiRoot.Ins;
    protected static UiStage Stage => UiStage.Current;
    protected TouchSimulator Finger => new(ms => host.Advance(ms));

    /// <summary>Adds an element to the canvas, or to another component.</summary>
    protected static T Add<T>(T element, float x = 0, float y = 0, float width = 100, float height = 100, UiComponent? to = null) where T : UiObject
    {
        element.SetPosition(x, y);
        element.SetSize(width, height);
        (to ?? Root).AddChild(element);
        return element;
    }

    public virtual void Dispose()
    {
        contextScope.Dispose();
        host.Dispose();
        GC.SuppressFinalize(this);
    }
}
