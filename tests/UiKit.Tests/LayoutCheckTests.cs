/*
 * Gives short layouts to the reader and to the layout check, and compares the mistake that comes
 * back with the expected text and line. Each row is placed in the same component, whose controller
 * c has the pages one and two. Other names are looked up in the small collections of this class,
 * so they decide which rows are right: "panel" is a frame here, "panl" isn't.
 */
using Toybox.UiKit.Layout;

namespace Toybox.Tests;

/// <summary>The messages about mistakes in layouts. The class itself is the theme and the other layouts that a layout can refer to.</summary>
public sealed class LayoutCheckTests : ILayoutWorld
{
    public IReadOnlyCollection<string> Frames => ["panel", "button.primary"];
    public IReadOnlyCollection<string> Texts => ["text.body"];
    public IReadOnlyCollection<string> Icons => ["gold"];
    public IReadOnlyCollection<string> Colors => ["good"];
    public bool IsForeign(string package, string name) => false;

    /// <summary>
    /// The button brings its own controller with the pages yellow and blue, so color=blue is right
    /// for it and color=red is a mistake. "Test" is also the name of the tested layout, so the row
    /// with this tag refers to itself. Null stands for a component that doesn't exist.
    /// </summary>
    public LayoutFile? Component(string package, string name) => name switch
    {
        "bButton" => LayoutFile.Read("Main", "bButton", "<button size='10 10'><controller name='color' pages='yellow blue'/></button>"),
        "Test" => LayoutFile.Read("Main", "Test", "<component size='10 10'/>"),
        _ => null,
    };

    [Theory]
    [InlineData("<frame style='panel' inset='1 2 3 4'/><bButton title='x' pages='color=blue'/><icon icon='gold' color='good'/>", "")]
    [InlineData("<text text='a'><when is='c=one,two' text='b' color='FF0000'/></text><row><text show='c=one'/></row>", "")]
    [InlineData("<bButton pages='color=blue'><when is='c=two' at='1 2' pages='color=yellow'/></bButton>", "")]
    [InlineData("<frame style='panl' inset='1'/>", "no frame of this name. Is \"panel\" meant?")]
    [InlineData("<text style='panel'/>", "no text style")]
    [InlineData("<icon icon='silver'/>", "no icon")]
    [InlineData("<Nothing/>", "no component \"Nothing\"")]
    [InlineData("<Test/>", "can't contain itself")]
    [InlineData("<bButton value='1'/>", "has no \"value\"")]
    [InlineData("<bButton pages='color=red'/>", "no page \"red\"")]
    [InlineData("<text show='c=three'/>", "no page \"three\"")]
    [InlineData("<text show='d=one'/>", "no controller \"d\"")]
    [InlineData("<text><when is='c=one' icon='gold'/></text>", "no \"icon\" to change")]
    [InlineData("<text at='1,2'/>", "A place is written")]
    [InlineData("<graph/>", "needs a size")]
    [InlineData("<graph name='a' size='1'/><transition name='a'/>", "used twice")]
    [InlineData("<transition name='t'><move of='b' by='1 1'/></transition>", "no element of this name")]
    [InlineData("<text text='a'>b</text>", "Text must be in an attribute")]
    [InlineData("<text text='a'>", "does not match")]
    public void Every_mistake_is_reported_with_its_line(string content, string expectedMessage)
    {
        // The tested content is in line 3.
        string xml = $"<component size='720 1280'>\n<controller name='c' pages='one two'/>\n  {content}\n</component>";
        // The reader throws at the first thing that it can't read, while the check returns a list.
        // Both end up in this variable, so the assertions below serve both.
        IReadOnlyList<LayoutMistake> mistakes;
        try
        {
            mistakes = LayoutCheck.Run(LayoutFile.Read("Main", "Test", xml), this);
        }
        catch (LayoutException e)
        {
            mistakes = [e.Mistake];
        }
        if (expectedMessage.Length == 0)
        {
            Assert.Empty(mistakes);
            return;
        }
        // Exactly one, so a mistake must not cause further reports.
        var mistake = Assert.Single(mistakes);
        Assert.Contains(expectedMessage, mistake.Message);
        // For a tag that isn't closed, the reader reports the closing tag in line 4.
        Assert.InRange(mistake.Line, 3, 4);
    }
}
