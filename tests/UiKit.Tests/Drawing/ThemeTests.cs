using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

public sealed class ThemeTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Entered entered;

    public ThemeTests() => entered = host.Context.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    [Fact]
    public void The_theme_has_no_mistakes() => Assert.Empty(Theme.Current.Check());
}
