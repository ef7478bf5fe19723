using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;
using Toybox.Server;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The way from the program's start to the hub, in the real program.</summary>
[Collection(WithWindow)]
public sealed class StartTests : IDisposable
{
    /// <summary>For all classes that open a window: only one can be open at a time, so they run one after another.</summary>
    public const string WithWindow = "with a window";

    private readonly TimeSpan clockOffset = TestDate.ClockOffset(TimeZoneInfo.Local);
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-start").FullName;
    private GameProgram program;

    public StartTests() => program = Open();

    [Fact]
    public void A_new_player_comes_to_the_hub_and_his_name_is_proposed_at_the_next_start()
    {
        // At the first start, the login screen proposes a random number as the name.
        Assert.Matches("^[0-9]{6,9}$", ProposedName);
        Assert.True(Game(() => TrakMgr.inst.isNewbee));
        // The bar begins at two of the six loading steps.
        Assert.Equal(2 / 6f, Game(() => LoadingManager.inst.OnGetProgress()), 3);

        var finger = new TouchSimulator(program.Pass);
        Game(() => finger.Type(Login.m_usernameInput, "云中的旅人甲"));
        // A double tap begins only one login.
        Tap("LoginUI.m_startBtn");
        Tap("LoginUI.m_startBtn");
        program.Until(() => Game(() => LoadingManager.inst.OnGetProgress()) >= 1, 30_000, "everything is loaded");
        double loadedAt = program.Host.Clock.Time;
        Assert.False(IsOpen<StartUI>());
        program.Until(() => IsOpen<StartUI>(), 5_000, "the hub");
        // The full bar is shown for a second.
        Assert.InRange(program.Host.Clock.Time - loadedAt, .98, 1.05);
        Assert.False(IsOpen<LoadingUI>());
        Assert.False(IsOpen<LoginUI>());
        Assert.Single(Events, id => id == "login_start");
        Assert.Single(Events, id => id == "start_game");
        Assert.Equal(["loading_end", "main_ui"], Events.Where(id => id is "loading_end" or "main_ui"));

        program.Dispose();
        program = Open();
        Assert.Equal("云中的旅人甲", ProposedName);
        Assert.False(Game(() => TrakMgr.inst.isNewbee));
    }

    [Fact]
    public void A_failed_loading_step_shows_its_error_and_can_be_retried()
    {
        int workingStarts = 0, failingStarts = 0;
        Game(() =>
        {
            StartServices.Current.Add(LoadingStep.UserInfo, "好友", () => Task.FromResult(++workingStarts));
            // Fails only the first time.
            StartServices.Current.Add(LoadingStep.UserInfo, "商店",
                () => ++failingStarts == 1 ? throw new InvalidOperationException("没有开门") : Task.CompletedTask);
        });
        Tap("LoginUI.m_startBtn");
        program.Until(() => UiReader.Texts().Contains("商店：没有开门"), 20_000, "the reason");
        program.Pass(5_000);
        Tap("LoadingUI.m_retry");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        // The retry starts only the service that has failed.
        Assert.Equal((1, 2), (workingStarts, failingStarts));
    }

    [Fact]
    public void A_restarted_game_continues_with_the_same_player()
    {
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        var (host, player) = (program.Host, Game(() => NetworkMgr.inst.GetUserId()));
        Game(NetworkMgr.ResartApp);
        program.Until(() => IsOpen<StartUI>() && program.Host != host, 20_000, "the hub of the new game");
        Assert.Equal(player, Game(() => NetworkMgr.inst.GetUserId()));
        // The player didn't have to tap start.
        Assert.DoesNotContain("start_game", Events);
    }

    [Fact]
    public void Rewards_that_were_claimed_just_before_the_game_was_closed_are_shown_over_the_hub()
    {
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        // Two gift codes with five different rewards. The server sends each claim as a notification of its own.
        Game(() =>
        {
            foreach (int giftCode in (int[])[8001, 8888]) NetworkMgr.inst.addRewardPool(giftCode).Forget();
        });
        program.Until(() => ShownRewards == 5, 5_000, "the rewards");
        program.Dispose();
        program = Open();
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        program.Pass(1_000);
        Assert.Contains(Game(() => UIMgr.Ins.getView<RewardUI>()), Game(() => UIMgr.Ins.ViewsOver(UIMgr.Ins.getView<StartUI>()!).ToList()));
        Assert.Equal(5, ShownRewards);
    }

    [Fact]
    public void After_a_restart_the_memory_of_the_old_game_is_freed()
    {
        Tap("LoginUI.m_startBtn");
        var oldGame = Restart();
        for (int i = 0; i < 10 && oldGame.IsAlive; i++)
        {
            program.Pass(1000);
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        Assert.False(oldGame.IsAlive);

        // A method of its own, so that no variable on the stack keeps the old game alive.
        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        WeakReference Restart()
        {
            program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
            var oldContext = new WeakReference(program.Host.Context);
            Game(NetworkMgr.ResartApp);
            program.Until(() => IsOpen<StartUI>() && program.Host.Context != oldContext.Target, 20_000, "the hub of the new game");
            return oldContext;
        }
    }

    [Fact]
    public void The_program_can_pass_in_the_name_of_the_player()
    {
        program.Dispose();
        program = Open(user: "从外面来的人");
        program.Until(() => IsOpen<LoadingUI>() && UiReader.IsVisible(Game(() => UiPath.Find("LoadingUI.m_start"))), 20_000, "the start button");
        program.Pass(3_000);
        Assert.False(IsOpen<StartUI>());
        Tap("LoadingUI.m_start");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        Assert.Equal("从外面来的人", Game(() => Preferences.GetString("userName")));
        Assert.Single(Events, id => id == "start_game");
    }

    [Fact]
    public void At_home_the_world_itself_knows_its_players()
    {
        foreach (string name in (string[])["家里的旅人甲", "家里的妹妹乙"])
        {
            Game(() => Login.m_usernameInput.text = name);
            Tap("LoginUI.m_startBtn");
            program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
            program.Dispose();
            program = Open();
        }
        program.Dispose();
        // On a new computer, to which only the world was taken.
        File.Delete(Path.Combine(folder, "settings.json"));
        program = Open();
        Assert.Equal("家里的妹妹乙", ProposedName);
        Tap("LoginUI.m_players[1]");
        Assert.Equal("家里的旅人甲", ProposedName);
    }

    [Fact]
    public void Names_from_home_are_still_known_in_a_shared_world_after_a_login_in_a_new_world_at_home()
    {
        program.Dispose();
        new FilePreferences(Path.Combine(folder, "settings.json")).Set("userName own", "家里的妹妹乙\n839201744");
        program = Open();
        Assert.Equal("家里的妹妹乙", ProposedName);
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        program.Dispose();
        // No server is needed there, because the test only opens the login screen.
        program = Open(server: new("http://127.0.0.1:1"));
        Tap("LoginUI.m_players[1]");
        Assert.Equal("839201744", ProposedName);
    }

    [Fact]
    public void A_new_player_is_proposed_a_new_name_and_also_sees_the_only_one_before_him()
    {
        Game(() => Login.m_usernameInput.text = "家里的旅人甲");
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        program.Dispose();
        program = Open(isNewPlayer: true);
        Assert.NotEqual("家里的旅人甲", ProposedName);
        Tap("LoginUI.m_players[0]");
        Assert.Equal("家里的旅人甲", ProposedName);
    }

    /// <param name="here">The names that are stored for the world's address.</param>
    /// <param name="isOldHere">Whether an older version has stored a key for this address.</param>
    [Theory]
    // The world may have moved, or have been the game's own for a while. So all names are there.
    [InlineData("在老朋友家", false, new[] { "在老朋友家", "在朋友家里", "家里的妹妹", "家里的旅人", "839201744" })]
    [InlineData("在老朋友家", true, new[] { "在老朋友家", "839201744", "在朋友家里", "家里的妹妹", "家里的旅人" })]
    [InlineData("", true, new[] { "839201744", "在朋友家里", "在老朋友家", "家里的妹妹", "家里的旅人" })]
    [InlineData("", false, new[] { "在朋友家里", "在老朋友家", "家里的妹妹", "家里的旅人", "839201744" })]
    public void A_shared_world_proposes_the_last_name_there_and_shows_the_others(string here, bool isOldHere, string[] names)
    {
        program.Dispose();
        var settings = new FilePreferences(Path.Combine(folder, "settings.json"));
        settings.Set("userName own", "家里的妹妹");
        settings.Set("userName *", "在朋友家里\n在老朋友家");
        settings.Set("userName 127.0.0.1:1", here);
        string oldKey = new('a', 64), oldHost = isOldHere ? "127.0.0.1:1" : "192.168.1.5:7352";
        File.WriteAllText(Path.Combine(folder, "keys.json"), $$"""{"game.key own 家里的旅人":"{{oldKey}}","game.key {{oldHost}} 839201744":"{{oldKey}}"}""");
        // No server is needed there, because the test only opens the login screen.
        program = Open(server: new("http://127.0.0.1:1"));
        Assert.Equal(names[0], ProposedName);
        Assert.Equal(names, Game(() => Login.m_players._children.Select(static node => ((UiButton)node).title).ToList()));
    }

    [Fact]
    public async Task Two_games_that_are_open_at_once_in_a_shared_world_remember_both_names()
    {
        program.Dispose();
        await using var server = await GameServer.Start(new() { Port = 0, Data = Path.Combine(folder, "shared.db"), Inhabitants = 0 },
            TableSet.Load(GameTables.Text));
        using var other = Open(server: server.Address);
        program = Open(server: server.Address);
        foreach (var (game, name) in new[] { (other, "第一个窗口里"), (program, "第二个窗口里") })
        {
            game.Host.Run(() => Login.startBtnOnClick(Login.m_usernameInput.text = name).Forget());
            game.Until(() => NetworkMgr.inst.isLoginin, 20_000, "the login");
        }
        program.Dispose();
        program = Open(server: server.Address);
        Tap("LoginUI.m_players[1]");
        Assert.Equal("第一个窗口里", ProposedName);
    }

    [Fact]
    public void A_second_program_can_only_open_the_world_when_the_first_one_has_ended()
    {
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
        var first = program;
        program = Open();
        Assert.Contains(Game(UiReader.Texts), static text => text.Contains("另一个窗口"));
        first.Dispose();
        Tap("LoginUI.m_startBtn");
        program.Until(() => IsOpen<StartUI>(), 20_000, "the hub");
    }

    [Fact]
    public void With_a_graphics_card_edges_are_smooth_until_the_player_changes_the_setting()
    {
        // The player switches it off during the first run.
        foreach (bool isSmooth in new[] { true, false })
        {
            program.Dispose();
            program = new(new() { Folder = folder, Inhabitants = 5 }, GameWindow.Offscreen(90, 160, asWithCard: true));
            Assert.Equal((isSmooth, isSmooth), Game(() => (GameSettings.Current.antialiasing, Detail.Current.Smooth)));
            Game(() => GameSettings.Current.antialiasing = false);
        }
    }

    /// <summary>The name in the login screen.</summary>
    private string ProposedName => Game(() => Login.m_usernameInput.text);

    /// <summary>The events so far. A new player's are sent a second time with an ending, which is left out here.</summary>
    private IEnumerable<string> Events =>
        Game(() => GameContext.Current.Get<AnalyticsLog>().Events.Select(entry => entry.Id).Where(id => !id.EndsWith("_Newbee")).ToList());
    private int ShownRewards => Game(() => UIMgr.Ins.getView<RewardUI>()?.rewardList.Count ?? 0);
    private static LoginUI Login => UIMgr.Ins.getView<LoginUI>()!;

    private bool IsOpen<T>() where T : UiComponent => Game(() => UIMgr.Ins.isOpen<T>());
    private T Game<T>(Func<T> action) => program.Host.Run(action);
    private void Game(Action action) => program.Host.Run(action);
    private void Tap(string path) => Game(() => new TouchSimulator(program.Pass).Tap(UiPath.Find(path)));

    private GameProgram Open(string? user = null, Uri? server = null, bool isNewPlayer = false)
    {
        var opened = new GameProgram(new()
        {
            Folder = folder, Inhabitants = 5, User = user, NoTutorial = true, ClockOffset = clockOffset, Server = server,
            NewPlayer = isNewPlayer,
        });
        // It shows who has played, or a message if there is only one player or the game's own server can't start.
        if (user == null)
            opened.Until(() => UIMgr.Ins.isOpen<LoginUI>() && (Login.m_players.numItems > 0 || Login.m_message.text != ""), 20_000, "the login screen");
        return opened;
    }

    public void Dispose()
    {
        program.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
