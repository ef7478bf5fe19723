using Test;

namespace Toybox.Tests;

// Three pages that together show all styles of the theme, to check how they look after a change. They have no function.

public sealed class PartsSheet1Scene : ElementScene<PartsSheet1>
{
    protected override void Steps() => Step("cells, cards, buttons, marks", () => Open());
}

public sealed class PartsSheet2Scene : ElementScene<PartsSheet2>
{
    protected override void Steps()
    {
        Step("tabs, inputs, bars, hints", () => Open());
        Step("type a name", () =>
        {
            Type(Screen.m_typed, "云小福");
            Assert.Equal("云小福", Screen.m_typed.text);
        });
    }
}

public sealed class PartsSheet3Scene : ElementScene<PartsSheet3>
{
    protected override void Steps() => Step("texts, colours, windows", () => Open());
}
