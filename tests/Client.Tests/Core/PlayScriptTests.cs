using Toybox.Game;

namespace Toybox.Tests;

/// <summary>The text scripts that play the game, and the options of the program.</summary>
public sealed class PlayScriptTests
{
    [Fact]
    public void A_script_line_that_fails_says_what_was_on_the_screen()
    {
        CheckFailure("expect LoginUI.m_startBtn 再见", "Expected \"再见\", there is \"开始游戏\".");
        CheckFailure("see 再见", "What can be read: ", "开始游戏");
        CheckFailure("tap LoadingUI.m_start", "can't be tapped", "hidden");
        CheckFailure("tap LoginUI.m_nothing", "LoginUI has no m_nothing", "m_startBtn");
        CheckFailure("tap ShopUI", "ShopUI is not open. Open are: ", "LoginUI");
        CheckFailure("type LoginUI.m_startBtn x", "takes no text");
        CheckFailure("repeat 2", "\"end\" is missing");
        CheckFailure("dance", "is not understood");
    }

    [Fact]
    public void Options_are_read_and_unknown_ones_are_named_in_the_error()
    {
        var options = GameOptions.Read(["--developer", "--user", "云中的旅人甲", "--server", "https://example.org:7352"]);
        Assert.True(options is { Developer: true, NewPlayer: false, User: "云中的旅人甲", Server.Port: 7352 });
        // Another user's program may listen at the other address that "localhost" has, ::1.
        Assert.Equal("http://127.0.0.1:7352/", GameOptions.Read(["--server", "http://localhost:7352"]).Server!.AbsoluteUri);
        Assert.Contains("--fast", Assert.Throws<FormatException>(() => GameOptions.Read(["--fast"])).Message);
        Assert.Contains("--user", Assert.Throws<FormatException>(() => GameOptions.Read(["--user"])).Message);
        Assert.Contains("example", Assert.Throws<FormatException>(() => GameOptions.Read(["--server", "example"])).Message);
    }

    /// <summary>Plays a line that must fail. The message must name the file, the number of the line, the line itself and the reasons.</summary>
    private static void CheckFailure(string line, params string[] reasons)
    {
        using var script = new PlayScript("road.txt", pictures: null, static options => new(options));
        var failure = Assert.Throws<PlayException>(() => script.Play($"# a comment\nuntil LoginUI\n{line}"));
        string[] expectedParts = ["road.txt, line 3", line, .. reasons];
        foreach (string part in expectedParts) Assert.Contains(part, failure.Message);
    }
}
