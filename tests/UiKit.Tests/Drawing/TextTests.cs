using SkiaSharp;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.UiKit.Tests.Drawing;

/// <summary>How texts are measured, wrapped, shrunk and coloured, and how fonts are found.</summary>
public sealed class TextTests : IDisposable
{
    // A Chinese character is as wide as the font size: 20. A digit is 10 to 14 wide, depending on the font. A line is 30 high.
    private static readonly TextStyle style = new() { Size = 20, LineHeight = 1.5f };
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope contextScope;

    public TextTests() => contextScope = host.Context.Enter();

    public void Dispose()
    {
        contextScope.Dispose();
        host.Dispose();
    }

    [Theory]
    [InlineData("一二三四五六七", 60, "一二三|四五六|七")]
    [InlineData("一二三，四五", 70, "一二三，|四五")] // The empty half of a comma may extend beyond the line,
    [InlineData("一二三，四五六。", 70, "一二三，|四五六。")] // and also that of the last full stop.
    [InlineData("一二「三四」五", 70, "一二|「三四」|五")]
    [InlineData("伤害1.5倍", 60, "伤害|1.5倍")]
    [InlineData("one two three", 95, "one two |three")]
    [InlineData("12345", 29, "12|34|5")]
    [InlineData("一\n\n二\n", 60, "一||二|")]
    [InlineData("", 60, "")]
    public void Lines_are_broken_by_the_rules_of_Chinese_and_Latin_texts(string text, float width, string expected)
    {
        var layout = new TextLayout(text, [], style, new() { Wrap = true, MaxWidth = width });
        Assert.Equal(expected, string.Join("|", layout.Lines.Select(line => text[line.First..line.End])));
        Assert.Equal(layout.Lines.Count * 30, layout.Height, .1);
        Assert.True(layout.Width <= width + .1);
    }

    [Fact]
    public void A_long_name_shrinks_to_80_percent_and_then_ends_in_dots()
    {
        TextBlock FitInto(float width) => TextBlock.Make("一二三四五六七八九十", style, new() { MaxWidth = width, Shrink = true });

        Assert.Equal(200, FitInto(300).Size.Width, .1);
        Assert.Equal(170, FitInto(170).Size.Width, .1);
        // At 80 %, each character is 16 wide. The dots are as wide or a little narrower, depending on the font.
        float dots = TextBlock.Make("…", style).Size.Width * .8f;
        var cut = FitInto(100);
        Assert.Equal(5 * 16 + dots, cut.Size.Width, .1);
        Assert.Equal(5 * 16, cut.CaretAt(10).Left, .1);
        // At least the dots remain.
        Assert.Equal(dots, FitInto(5).Size.Width, .1);
    }

    [Fact]
    public void A_wrapped_text_that_is_too_high_shrinks_and_then_loses_its_last_lines()
    {
        var block = TextBlock.Make(new string('字', 40), style, new() { Wrap = true, MaxWidth = 100, MaxHeight = 60, Shrink = true });
        Assert.Equal(2, block.LineCount);
        Assert.True(block.Size.Height <= 60);
    }

    [Theory]
    [InlineData(TextAlign.Left, 0)]
    [InlineData(TextAlign.Center, 30)]
    [InlineData(TextAlign.Right, 60)]
    public void The_caret_follows_the_alignment_and_a_touch_finds_its_nearest_position(TextAlign align, float left)
    {
        var block = TextBlock.Make("一二", style, new() { MaxWidth = 100, Align = align });
        for (int i = 0; i <= 2; i++)
        {
            var caret = block.CaretAt(i);
            Assert.Equal(left + i * 20, caret.Left, .1);
            Assert.Equal(i, block.IndexAt(new(caret.Left + 3, 10)));
        }
        Assert.Equal(0, block.IndexAt(new(-50, -50)));
        Assert.Equal(2, block.IndexAt(new(500, 500)));
    }

    [Fact]
    public void The_caret_is_never_inside_a_character()
    {
        // The emoji consists of four chars of the string, and the é of two.
        const string text = "a👍🏽e\u0301b";
        var block = TextBlock.Make(text, style);
        var caretIndexes = Enumerable.Range(0, 200).Select(x => block.IndexAt(new(x, 10))).Distinct();
        Assert.Equal([0, 1, 5, 7, 8], caretIndexes);
    }

    [Fact]
    public void Markup_sets_colours_and_images_and_takes_no_space_itself()
    {
        const string text = "攻[color=#FF0000]击[color=#00ff00]力[/color]强[/color]！<img src='kit://Main/gold'width='24' height='30'/>";
        var rich = TextBlock.Make(text, style, new() { Rich = true });
        Assert.Equal(5 * 20 + 24, rich.Size.Width, .1);
        Assert.Equal(text.Length, rich.IndexAt(new(500, 10)));
        Assert.Equal(text.IndexOf('力'), rich.IndexAt(new(41, 10)));

        var markup = TextMarkup.Parse(text);
        Assert.Equal("攻击力强！" + TextMarkup.ImagePlaceholder, markup.Text);
        // The index of the first character of each colour.
        Assert.Equal([(1, new SKColor(0xFFFF0000)), (2, new SKColor(0xFF00FF00)), (3, new SKColor(0xFFFF0000)), (4, null)], markup.Colors);
        Assert.Equal([new("kit://Main/gold", 24, 30)], markup.Images);
    }

    [Theory]
    [InlineData("[color=red]x[/color]")]
    [InlineData("[color=#12345]x")]
    [InlineData("[color=#FF0000")]
    [InlineData("[笑] 3<5 <img nothing/> [")]
    public void Invalid_markup_is_shown_as_text(string text) => Assert.Equal(text, TextMarkup.Parse(text).Text);

    [Fact]
    public void Markup_typed_by_a_player_is_shown_as_typed()
    {
        const string typed = "[color=#FF0000]我<img src='kit://Main/gold'/>[/color]";
        var shown = TextMarkup.Parse("[color=#00FF00]" + RichText.Plain(typed) + "[/color]");
        Assert.Equal(typed, shown.Text.Replace("\u2060", ""));
        Assert.Empty(shown.Images);
        // Where the green text begins, and where it ends.
        Assert.Equal(2, shown.Colors.Count);
    }

    [Fact]
    public void A_game_without_fonts_tells_the_player_and_draws_boxes()
    {
        var fonts = host.Context.Set(new Fonts(new FontFiles("/there/is/no/such/folder")));
        Assert.Contains("fonts-noto-cjk", fonts.Problem);
        Assert.Contains(host.Log.Errors, entry => entry.Message == fonts.Problem);

        using var surface = SKSurface.Create(new SKImageInfo(60, 30));
        var block = TextBlock.Make("英雄", style);
        block.Draw(surface.Canvas, 0, 0);
        Assert.True(block.Size.Width > 20);
        using var pixels = surface.PeekPixels();
        Assert.Contains(Enumerable.Range(0, 60), x => pixels.GetPixelColor(x, 15).Alpha > 0);
    }

    [Fact]
    public void The_font_folders_are_searched_if_the_list_of_the_system_has_no_Chinese_font()
    {
        IFontSource withChinese = new FontFiles("/usr/share/fonts"), withoutChinese = new FontFiles("/there/is/no/such/folder");
        Assert.Same(withChinese, FontFinder.Choose(systemList: withoutChinese, files: withChinese));
        Assert.Same(withChinese, FontFinder.Choose(systemList: null, files: withChinese));
        Assert.Same(withChinese, FontFinder.Choose(systemList: withChinese, files: new FontFiles("/usr/share/fonts")));
    }

    [Fact]
    public void A_font_file_with_all_weights_is_bold()
    {
        // Like Fedora's Chinese font, AllWeights.ttc begins with the thinnest weight. Its only character is a bar that is as wide as the weight, from
        // 100 to 900. In the faces for other regions than mainland China, the bar is always 100 wide.
        var fonts = new Fonts(new FontFiles(Path.Combine(AppContext.BaseDirectory, "Drawing")));
        using var bar = fonts.Font(0, size: 1000).GetGlyphPath(fonts.Find('英').Id);
        Assert.Equal(700, bar.Bounds.Width, 1f);
    }

    // The last characters of Unicode are for private use, so no font has them.
    private const int PrivateCharacter = 0x10FFFD;

    [Fact]
    public void Several_threads_can_search_for_fonts_at_the_same_time()
    {
        for (int round = 0; round < 3; round++)
        {
            var files = new FontFiles("/usr/share/fonts");
            Parallel.For(0, 32, i => Assert.Null(files.FindWith(PrivateCharacter - i)));
        }
    }

    [Fact]
    public void The_main_font_has_Chinese_characters_and_no_font_has_private_ones()
    {
        var fonts = Fonts.Current;
        Assert.Null(fonts.Problem);
        Assert.Equal(0, fonts.Find('英').Face);
        Assert.Equal(Glyph.NoFace, fonts.Find(PrivateCharacter).Face);
    }
}
