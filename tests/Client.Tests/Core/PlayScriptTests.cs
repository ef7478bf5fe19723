using Toybox.Game;

namespace Toybox.Tests;

public sealed class PlayScriptTests
{
    [Fact]
    public void A_line_that_does_not_come_true_says_what_was_there()
    {
        Fails("line 3", "expect LoginUI.m_startBtn 再见", "Expected \"再见\", there is \"开始游戏\".");
        Fails("line 3", "see 再见", "What can be read: ", "开始游戏");
        Fails("line 3", "tap LoadingUI.m_start", "can't be tapped", "hidden");
        Fails("line 3", "tap LoginUI.m_nothing", "LoginUI has no m_nothing", "m_startBtn");
        Fails("line 3", "tap ShopUI", "ShopUI is not open. Open are: ", "LoginUI");
        Fails("line 3", "type LoginUI.m_startBtn x", "takes no text");
        Fails("line 3", "repeat 2", "\"end\" is missing");
        Fails("line 3", "dance", "is not understood");
    }

    [Fact]
    public void Options_are_read_and_nonsense_is_named()
    {
        var options = GameOptions.Read(["--developer", "--user", "云中的旅人甲", "--server", "https://example.org:7352"]);
        Assert.True(options is { Developer: true, NewPlayer: false, User: "云中的旅人甲", Server.Port: 7352 });
        Assert.Contains("--fast", Assert.Throws<FormatException>(() => GameOptions.Read(["--fast"])).Message);
        Assert.Contains("--user", Assert.Throws<FormatException>(() => GameOptions.Read(["--user"])).Message);
        Assert.Contains("example", Assert.Throws<FormatException>(() => GameOptions.Read(["--server", "example"])).Message);
    }

    private static void Fails(string place, string line, params string[] reasons)
    {
        using var script = new PlayScript("road.txt", "", static options => new(options));
        var failure = Assert.Throws<PlayException>(() => script.Play($"# a comment\nuntil LoginUI\n{line}"));
        foreach (string part in (string[])["road.txt, " + place, line, .. reasons]) Assert.Contains(part, failure.Message);
    }
}
