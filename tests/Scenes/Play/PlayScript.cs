using System.Globalization;
using System.IO.Compression;
using SkiaSharp;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>A line of a script has failed.</summary>
public sealed class PlayException(string place, string line, string reason) : Exception($"{place}: {line}{Environment.NewLine}  {reason}");

/// <summary>
/// Plays the real game with a text script, line by line, on its own server. Elements have the same names as in the code:
/// <c>ShopUI.m_shopList[2].m_buyBtn</c>. The script waits a moment for elements that aren't there yet. The hub doesn't open any windows by
/// itself.
/// </summary>
public sealed class PlayScript : IDisposable
{
    // As long as a player would look before he thinks that something is wrong.
    private const double Patience = 3_000, LongestWait = 60_000, ReactionMs = 400;

    public const string Words = """
        start --no-tutorial --seed 7  options of the program, only as the first line: five heroes and no guide; the server's dice
        world FILE.db.gz 3          before the program runs: begins with this world, so many days after the usual date
        play FILE                   plays the lines of another script
        stage 40                    the account stands at this stage, with the player level that belongs to it
        team 60                     five good heroes of this level, with fitting stars and ranks, in every line-up
        grown                       an account of some months: every feature open, a strong team, and some of everything
        give item 204 10            also: give hero 30001 [N], give gear 5 [N], give rune ID [N]
        type LoginUI.m_name 云中     types into a field, in place of what it holds
        tap LoginUI.m_startBtn      taps like a finger: what is covered, hidden or switched off can't be tapped
        tap 360 300                 taps a place of the canvas, for what stands in the world behind it
        drag MapUI.m_map -200 0     drags by so many pixels of the canvas
        drag A B                    drags from one element to another
        until StartUI               waits until a screen or an element is there; with a text behind it, until it says that
        gone LoadingUI              waits until it is not there any more
        expect StartUI.m_level 1    an element says exactly this
        see 体力不足                 this can be read somewhere
        through GuidePlotUI ReadyUI taps what comes in between, as often as it comes, until the last one named is there
        hand                        does what the guide asks for now: taps or drags what its hand shows, or taps away the
                                    card, reward or dialogue that waits
        guide 60                    begins anew with an account that has come to this feature by playing, from the server's seed,
                                    and follows the hand to the end of the feature's guide
        try RewardUI.m_okBtn        taps it if that is possible just now
        repeat 4 ... end            plays the lines between them so often; with an element and its text behind the number,
                                    at most so often, until it says that
        wait 500                    lets milliseconds pass
        rest 30                     moves the date of server and game by so many minutes
        wander 60 7                 taps, drags and types for so many minutes, from a seed, while the server stops and midnights
                                    pass; takes shortcuts to the deepest screens, must find back to the hub, and says which
                                    screens it never reached
        fight                       goes to the fight of the player's present stage
        shot hub.png                keeps a picture
        restart                     closes the program and opens it again; the account stays
        server stop, server start
        """;

    private readonly string? pictures;
    private readonly Func<GameOptions, GameProgram> open;
    private readonly Func<ulong, int, Arrival>? findArrival;
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-play").FullName;
    private string name;
    private GameOptions options;
    private GameProgram? program;

    /// <param name="name">Only used in messages.</param>
    /// <param name="pictures">The folder for pictures; if null, none are taken.</param>
    /// <param name="open">Starts the program, with a window or without.</param>
    /// <param name="findArrival">Simulates a player, with a given seed, until he unlocks a feature. Null in tests.</param>
    public PlayScript(string name, string? pictures, Func<GameOptions, GameProgram> open, Func<ulong, int, Arrival>? findArrival = null)
    {
        (this.name, this.pictures, this.open, this.findArrival) = (name, pictures, open, findArrival);
        options = new() { Folder = folder, Inhabitants = 20, NoPopUps = true, Seed = 7, ClockOffset = TestDate.ClockOffset(TimeZoneInfo.Local) };
    }

    public GameProgram Program => program ??= open(options);

    /// <exception cref="PlayException">The first line that failed.</exception>
    public void Play(string text)
    {
        string[] lines = text.ReplaceLineEndings("\n").Split('\n');
        Play(lines, 0, lines.Length);
    }

    private void Play(string[] lines, int from, int to)
    {
        for (int i = from; i < to; i++)
        {
            string line = lines[i].Trim();
            if (line.Length == 0 || line[0] == '#') continue;
            if (Cut(line) is ("repeat", var times))
            {
                int end = i, open = 1;
                while (open > 0 && ++end < to) open += lines[end].Trim() switch { "end" => -1, ['r', 'e', 'p', 'e', 'a', 't', ' ', ..] => 1, _ => 0 };
                if (open > 0) throw new PlayException($"{name}, line {i + 1}", line, "Its \"end\" is missing.");
                var (most, goal) = Cut(times);
                var (element, text) = Cut(goal);
                bool IsReached() => Program.Host.Run(() => UiPath.FindOrNull(element) is { } found && UiReader.TextOf(found) == text);
                for (int n = int.Parse(most, CultureInfo.InvariantCulture); n > 0 && !(goal.Length > 0 && IsReached()); n--) Play(lines, i + 1, end);
                if (goal.Length > 0) Play([$"expect {goal}"], 0, 1);
                i = end;
                continue;
            }
            string place = $"{name}, line {i + 1}";
            try
            {
                Do(line);
            }
            catch (Exception e) when (e is InvalidOperationException or TimeoutException or FormatException or IOException)
            {
                throw new PlayException(place, line, e.Message);
            }
            if (Program.Host.Log.Errors.FirstOrDefault() is { } error) throw new PlayException(place, line, "The game has logged an error: " + error);
        }
    }

    private void Do(string line)
    {
        var (word, rest) = Cut(line);
        var (first, second) = Cut(rest);
        if (word == "start")
        {
            if (program != null) throw new FormatException("\"start\" can only be the first line.");
            var asked = GameOptions.Read(rest.Split(' ', StringSplitOptions.RemoveEmptyEntries));
            options = asked with
            {
                Folder = folder,
                Inhabitants = options.Inhabitants,
                NoPopUps = true,
                ClockOffset = options.ClockOffset,
                Seed = asked.Seed ?? options.Seed
            };
            return;
        }
        if (word == "world")
        {
            if (program != null) throw new FormatException("\"world\" must come before the program runs.");
            Unpack(first);
            options = options with { ClockOffset = options.ClockOffset + TimeSpan.FromDays(Number(second)) };
            return;
        }
        var finger = new TouchSimulator(ms => Program.Pass(ms));
        switch (word)
        {
            case "tap":
                var at = float.TryParse(first, CultureInfo.InvariantCulture, out float left)
                    ? new(left, float.Parse(second, CultureInfo.InvariantCulture))
                    : PlaceSeen(first);
                Program.Host.Run(() => finger.Tap(at));
                break;
            case "type":
                Place(first);
                Program.Host.Run(() => finger.Type(Find(first) as UiInput ?? throw new InvalidOperationException($"{first} takes no text."), second));
                break;
            case "drag":
                var from = Place(first);
                var by = Way(from, second);
                Program.Host.Run(() => finger.Drag(from, by));
                break;
            case "stage": Grant(account => account.SetStage(Number(rest))); break;
            case "team": Grant(account => account.SetTeam(Number(rest))); break;
            case "grown": Grant(AccountGrants.MakeVeteran); break;
            case "play": PlayPart(rest); break;
            case "give": Give(first, second); break;
            case "until": Await(first, second, LongestWait); break;
            case "expect": Await(first, second, Patience); break;
            case "try": Program.Host.Run(() => Try(first, finger)); break;
            case "hand": Hand(finger); break;
            case "guide": FollowGuide(Number(rest)); break;
            case "through": Through(rest.Split(' '), finger); break;
            case "gone": WaitFor(LongestWait, () => !IsThere(first), () => $"{first} is still there."); break;
            case "see":
                WaitFor(Patience, () => UiReader.Texts().Any(text => text.Contains(rest, StringComparison.Ordinal)),
                    () => $"It can't be read anywhere. What can be read: {string.Join(" | ", UiReader.Texts())}");
                break;
            case "wait": Program.Pass(double.Parse(rest, CultureInfo.InvariantCulture)); break;
            case "rest": Program.MoveClocks(TimeSpan.FromMinutes(Number(first))); break;
            case "fight":
                Program.Host.Run(static () => StartMgr.inst.LoadBattleScene(CfgMgr.inst.mapCfg.getItem(NetworkMgr.inst.m_HttpAfkCheck!.stageId).scence, E_BATTLE_STAGE.Story));
                break;
            case "wander": new RandomPlayer(() => Program, Restart, second.Length == 0 ? 1 : (ulong)Number(second)).Wander(Number(first)); break;
            case "shot": Shoot(rest); break;
            case "restart": Restart(); break;
            case "server" when rest == "stop": Server.Stop(); break;
            case "server" when rest == "start": Server.Start().GetAwaiter().GetResult(); break;
            default: throw new FormatException($"\"{line}\" is not understood. There are:{Environment.NewLine}{Words}");
        }
    }

    /// <summary>The distance of a drag: either a number of pixels, or up to the centre of an element.</summary>
    private System.Numerics.Vector2 Way(System.Numerics.Vector2 from, string goal)
    {
        var (x, y) = Cut(goal);
        if (float.TryParse(x, CultureInfo.InvariantCulture, out float right))
            return new(right, y.Length == 0 ? right : float.Parse(y, CultureInfo.InvariantCulture));
        Await(goal, "", Patience);
        var box = Program.Host.Run(() => Find(goal).CanvasBox);
        return new System.Numerics.Vector2(box.MidX, box.MidY) - from;
    }

    private void Give(string kind, string what)
    {
        var (row, times) = Cut(what);
        int id = Number(row);
        long count = times.Length == 0 ? 1 : long.Parse(times, CultureInfo.InvariantCulture);
        int type = kind switch
        {
            "item" => 1,
            "hero" => 2,
            "gear" => 3,
            "rune" => 6,
            _ => throw new FormatException("What can be given: item, hero, gear, rune."),
        };
        Grant(account =>
        {
            if (type == 1) account.AddItem(id, count);
            else account.Give(new rewardItem(type, id, count, 0));
        });
    }

    private void Grant(Action<Toybox.Server.Player> change)
    {
        WaitFor(LongestWait, static () => NetworkMgr.inst.isLoginin, static () => "Nobody is logged in.");
        PlayerSetup.Of(Program).Change(change);
    }

    private static int Number(string text) => int.Parse(text, CultureInfo.InvariantCulture);

    private void PlayPart(string file)
    {
        string whole = name;
        name = $"{whole} > {Path.GetFileName(file)}";
        try
        {
            Play(File.ReadAllText(file));
        }
        finally
        {
            name = whole;
        }
    }

    private void Unpack(string file)
    {
        using var packed = new GZipStream(File.OpenRead(file), CompressionMode.Decompress);
        using var world = File.Create(Path.Combine(folder, "world.db"));
        packed.CopyTo(world);
    }

    private void Restart()
    {
        // Keeps the clock's offset. Otherwise the new program would start at the script's original date, and days that have passed would be lost.
        options = options with { NewPlayer = false, ClockOffset = Program.Server?.ClockOffset ?? TimeSpan.Zero };
        Program.Dispose();
        program = null;
    }

    private void Through(string[] path, TouchSimulator finger)
    {
        WaitFor(LongestWait * 3, () =>
        {
            if (IsThere(path[^1])) return true;
            foreach (string between in path[..^1]) Try(between, finger);
            return false;
        }, () => Reason(path[^1]));
    }

    private void Hand(TouchSimulator finger)
    {
        Action<TouchSimulator>? deed = null;
        WaitFor(LongestWait * 3, () => (deed = GuideFinger.Due()) != null,
            static () => $"No guide asks for anything. What can be read: {string.Join(" | ", UiReader.Texts())}");
        Program.Host.Run(() => deed!(finger));
        // Gives the effects of the action time to appear before the next line.
        Program.Pass(1_500);
    }

    private void FollowGuide(int feature)
    {
        if (findArrival == null) throw new FormatException("Nobody is here who could play to that feature.");
        var arrival = findArrival(options.Seed ?? 0, feature);
        program?.Dispose();
        program = null;
        foreach (string rest in Directory.EnumerateFiles(folder, "world.db*")) File.Delete(rest);
        File.Copy(arrival.World, Path.Combine(folder, "world.db"));
        options = options with { User = null, ClockOffset = arrival.Now - DateTimeOffset.UtcNow };
        Play($"""
            until LoginUI
            type LoginUI.m_usernameInput {arrival.Name}
            type LoginUI.m_passwordInput {Arrival.Secret}
            tap LoginUI.m_startBtn
            through LoadingUI.m_start StartUI
            gone LoadingUI
            tap StartUI.m_storyBtn
            """);

        int last = Program.Host.Run(() => GuideManager.inst.guideMessages2[feature].Length - 1);
        for (int step = 0; step <= last; step++)
        {
            WaitFor(LongestWait, () => GuideFinger.Overlay != null && GuideManager.inst.curweakGuidesIndex.SequenceEqual([feature, step]),
                () => $"Step {step} doesn't come. What can be read: {string.Join(" | ", UiReader.Texts())}");
            Hand(new TouchSimulator(ms => Program.Pass(ms)));
        }
    }

    private static void Try(string path, TouchSimulator finger)
    {
        if (!IsThere(path)) return;
        try
        {
            finger.Tap(TouchSimulator.PlaceOn(Find(path)));
        }
        catch (InvalidOperationException)
        {
            // The element is still moving, or another one covers it.
        }
    }

    private LocalServer Server => Program.Server ?? throw new InvalidOperationException("The game plays on a server elsewhere.");

    /// <summary>
    /// A player doesn't tap something that he hasn't seen yet, and the game would ignore such a tap as the second one of a double tap.
    /// </summary>
    private System.Numerics.Vector2 PlaceSeen(string path)
    {
        Place(path);
        Program.Pass(ReactionMs);
        return Place(path);
    }

    /// <summary>The point where a finger can touch the element. Waits a moment while it is moving or covered.</summary>
    private System.Numerics.Vector2 Place(string path)
    {
        System.Numerics.Vector2 at = default;
        string reason = "";
        WaitFor(Patience, () =>
        {
            try
            {
                at = TouchSimulator.PlaceOn(Find(path));
                return true;
            }
            catch (InvalidOperationException e)
            {
                reason = e.Message;
                return false;
            }
        }, () => reason);
        return at;
    }

    private void Await(string path, string text, double limit)
    {
        if (text.Length == 0) WaitFor(limit, () => IsThere(path), () => Reason(path));
        else WaitFor(limit, () => UiPath.FindOrNull(path) is { } element && UiReader.TextOf(element) == text,
            () => UiPath.FindOrNull(path) is { } element ? $"Expected \"{text}\", there is \"{UiReader.TextOf(element)}\"." : Reason(path));
    }

    private void WaitFor(double limit, Func<bool> condition, Func<string> reason)
    {
        try
        {
            Program.Until(condition, limit, "");
        }
        catch (TimeoutException e) when (e is not ExternalWorkTimeoutException)
        {
            throw new InvalidOperationException(Program.Host.Run(reason));
        }
    }

    private void Shoot(string file)
    {
        if (pictures == null) return;
        Directory.CreateDirectory(pictures);
        string path = Path.Combine(pictures, file);
        using var picture = Program.Shot();
        using var data = picture.Encode(SKEncodedImageFormat.Png, 90);
        File.WriteAllBytes(path, data.ToArray());
        Console.WriteLine(path);
    }

    private static UiObject Find(string path) => UiPath.Find(path);

    private static bool IsThere(string path) => UiPath.FindOrNull(path) is { } element && UiReader.IsVisible(element);

    private static string Reason(string path)
    {
        try
        {
            return Find(path).Path + " is hidden.";
        }
        catch (InvalidOperationException e)
        {
            return e.Message;
        }
    }

    private static (string Word, string Others) Cut(string text) =>
        text.IndexOf(' ') is > 0 and var at ? (text[..at], text[(at + 1)..].Trim()) : (text, "");

    public void Dispose()
    {
        program?.Dispose();
        Directory.Delete(folder, true);
    }
}
