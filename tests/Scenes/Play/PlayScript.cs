using System.Globalization;
using System.IO.Compression;
using System.Numerics;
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
    // How long a line waits, in milliseconds of game time: for elements that should appear at once, and for "until" and everything else that
    // may take long.
    private const double ShortWait = 3_000, LongWait = 60_000;

    // The time that a player needs to react to something that he sees.
    private const double ReactionMs = 400;

    /// <summary>The help text: all words that a script can use.</summary>
    public const string Words = """
        start --no-tutorial --seed 7  only as the first line: options of the program; here an account with five heroes and without
                                    the tutorial, and a server with the same random numbers in every run
        world FILE.db.gz 3          before the program runs: begins with this world, this many days after the usual date
        play FILE                   plays the lines of another script
        stage 40                    makes this the account's next stage, with the player level that belongs to it
        team 60                     five good heroes of this level, with the right stars and ranks, in every line-up
        grown                       an account that is some months old: all features unlocked, a strong team, and some of everything
        give item 204 10            also: give hero 30001 [N], give gear 5 [N], give rune ID [N]
        type LoginUI.m_name 云中     replaces the text of a field
        tap LoginUI.m_startBtn      taps like a finger: elements that are covered, hidden or disabled can't be tapped
        tap 360 300                 taps a point of the canvas, to reach an object of the world behind it
        drag MapUI.m_map -200 0     drags by this many pixels of the canvas
        drag A B                    drags from one element to another
        until StartUI               waits until a screen or an element is visible; with a text after it, until it shows this text
        gone LoadingUI              waits until a screen or an element has disappeared
        expect StartUI.m_level 1    fails unless the element shows exactly this text
        see 体力不足                 fails unless this text can be read somewhere
        through GuidePlotUI ReadyUI waits until the last element is visible, and meanwhile taps the others whenever they appear
        hand                        does what the guide asks for now: taps or drags what its hand shows, or closes the card,
                                    reward or dialogue that waits for a tap
        guide 60                    starts again with an account that has reached this feature by playing, from the server's seed,
                                    and follows the hand to the end of the feature's guide
        try RewardUI.m_okBtn        taps an element if that is possible now
        repeat 4 ... end            plays the lines in between this many times; with an element and a text after the number, stops
                                    as soon as the element shows this text
        wait 500                    lets this many milliseconds pass
        rest 30                     moves the date of server and game forward by this many minutes
        wander 60 7                 taps, drags and types at random for this many minutes, with this seed, while the server stops
                                    and days end; takes shortcuts to the deepest screens, must always find the way back to the
                                    hub, and lists the screens that it never reached
        fight                       starts the fight of the player's current stage
        shot hub.png                saves a picture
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
            string place = $"{name}, line {i + 1}";
            if (Cut(line) is ("repeat", var arguments))
            {
                int end = FindEnd(lines, i, to) ?? throw new PlayException(place, line, "Its \"end\" is missing.");
                Repeat(lines, i + 1, end, arguments);
                i = end;
                continue;
            }
            try
            {
                Do(line);
            }
            catch (Exception e) when (e is InvalidOperationException or TimeoutException or FormatException or IOException)
            {
                throw new PlayException(place, line, e.Message);
            }
            // After the first line, this also opens the program.
            if (Program.Host.Log.Errors.FirstOrDefault() is { } error) throw new PlayException(place, line, "The game has logged an error: " + error);
        }
    }

    /// <summary>The "end" that belongs to a "repeat", although there may be others in between.</summary>
    private static int? FindEnd(string[] lines, int repeat, int to)
    {
        int open = 1;
        for (int i = repeat + 1; i < to; i++)
        {
            string line = lines[i].Trim();
            if (line.StartsWith("repeat ", StringComparison.Ordinal)) open++;
            else if (line == "end") open--;
            if (open == 0) return i;
        }
        return null;
    }

    /// <param name="arguments">How often; optionally followed by an element and a text, to stop as soon as the element shows this text.</param>
    private void Repeat(string[] lines, int from, int to, string arguments)
    {
        var (times, goal) = Cut(arguments);
        var (element, text) = Cut(goal);
        bool IsReached() => Program.Host.Run(() => UiPath.FindOrNull(element) is { } found && UiReader.TextOf(found) == text);
        for (int left = Number(times); left > 0; left--)
        {
            if (goal.Length > 0 && IsReached()) break;
            Play(lines, from, to);
        }
        if (goal.Length > 0) Play([$"expect {goal}"], 0, 1);
    }

    private void Do(string line)
    {
        var (word, rest) = Cut(line);
        var (first, second) = Cut(rest);
        if (word == "start")
        {
            if (program != null) throw new FormatException("\"start\" can only be the first line.");
            var asked = GameOptions.Read(rest.Split(' ', StringSplitOptions.RemoveEmptyEntries));
            // These options always belong to the script.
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
                    : PlaceAfterReaction(first);
                Program.Host.Run(() => finger.Tap(at));
                break;
            case "type":
                // Waits until the field can be touched.
                Place(first);
                Program.Host.Run(() => finger.Type(Find(first) as UiInput ?? throw new InvalidOperationException($"{first} takes no text."), second));
                break;
            case "drag":
                var from = Place(first);
                var by = DragDistance(from, second);
                Program.Host.Run(() => finger.Drag(from, by));
                break;
            case "stage": Grant(account => account.SetStage(Number(rest))); break;
            case "team": Grant(account => account.SetTeam(Number(rest))); break;
            case "grown": Grant(AccountGrants.MakeVeteran); break;
            case "play": PlayPart(rest); break;
            case "give": Give(first, second); break;
            case "until": Await(first, second, LongWait); break;
            case "expect": Await(first, second, ShortWait); break;
            case "try": Program.Host.Run(() => Try(first, finger)); break;
            case "hand": FollowHand(finger); break;
            case "guide": FollowGuide(Number(rest)); break;
            case "through": Through(rest.Split(' '), finger); break;
            case "gone": WaitFor(LongWait, () => !IsVisible(first), () => $"{first} is still visible."); break;
            case "see":
                WaitFor(ShortWait, () => UiReader.Texts().Any(text => text.Contains(rest, StringComparison.Ordinal)),
                    () => $"It can't be read anywhere. {ReadableTexts()}");
                break;
            case "wait": Program.Pass(double.Parse(rest, CultureInfo.InvariantCulture)); break;
            case "rest": Program.MoveClocks(TimeSpan.FromMinutes(Number(first))); break;
            case "fight":
                Program.Host.Run(static () => StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, E_BATTLE_STAGE.Story));
                break;
            case "wander":
                ulong seed = second.Length == 0 ? 1 : (ulong)Number(second);
                new RandomPlayer(() => Program, Restart, seed).Wander(Number(first));
                break;
            case "shot": Shoot(rest); break;
            case "restart": Restart(); break;
            case "server" when rest == "stop": Server.Stop(); break;
            case "server" when rest == "start": Server.Start().GetAwaiter().GetResult(); break;
            default: throw new FormatException($"\"{line}\" is not understood. There are:{Environment.NewLine}{Words}");
        }
    }

    /// <summary>The distance of a drag: either a number of pixels, or up to the centre of an element.</summary>
    private Vector2 DragDistance(Vector2 from, string goal)
    {
        var (x, y) = Cut(goal);
        // A single number counts in both directions.
        if (float.TryParse(x, CultureInfo.InvariantCulture, out float right))
            return new(right, y.Length == 0 ? right : float.Parse(y, CultureInfo.InvariantCulture));
        Await(goal, text: "", ShortWait);
        var box = Program.Host.Run(() => Find(goal).CanvasBox);
        return new Vector2(box.MidX, box.MidY) - from;
    }

    private void Give(string kind, string what)
    {
        var (row, times) = Cut(what);
        int id = Number(row);
        long count = times.Length == 0 ? 1 : long.Parse(times, CultureInfo.InvariantCulture);
        var type = kind switch
        {
            "item" => rewardItem.RewardType.道具1,
            "hero" => rewardItem.RewardType.英雄2,
            "gear" => rewardItem.RewardType.装备3,
            "rune" => rewardItem.RewardType.符文6,
            _ => throw new FormatException("What can be given: item, hero, gear, rune."),
        };
        Grant(account =>
        {
            // AddItem also fails if the item doesn't exist.
            if (kind == "item") account.AddItem(id, count);
            else account.Give(new rewardItem((int)type, id, count, _value: 0));
        });
    }

    /// <summary>Changes the account of the logged-in player.</summary>
    private void Grant(Action<Toybox.Server.Player> change)
    {
        WaitFor(LongWait, static () => NetworkMgr.inst.isLoginin, static () => "Nobody is logged in.");
        PlayerSetup.Of(Program).Change(change);
    }

    private static int Number(string text) => int.Parse(text, CultureInfo.InvariantCulture);

    private void PlayPart(string file)
    {
        string ownName = name;
        name = $"{ownName} > {Path.GetFileName(file)}";
        try
        {
            Play(File.ReadAllText(file));
        }
        finally
        {
            name = ownName;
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
        // The next line that needs the program opens it again.
        program = null;
    }

    private void Through(string[] elements, TouchSimulator finger)
    {
        string goal = elements[^1];
        WaitFor(LongWait * 3, () =>
        {
            if (IsVisible(goal)) return true;
            foreach (string between in elements[..^1]) Try(between, finger);
            return false;
        }, () => WhyNotVisible(goal));
    }

    private void FollowHand(TouchSimulator finger)
    {
        Action<TouchSimulator>? action = null;
        WaitFor(LongWait * 3, () =>
        {
            action = GuideFinger.NextAction();
            return action != null;
        }, static () => $"No guide asks for anything. {ReadableTexts()}");
        Program.Host.Run(() => action!(finger));
        // Gives the effects of the action time to appear before the next line.
        Program.Pass(1_500);
    }

    private void FollowGuide(int feature)
    {
        if (findArrival == null) throw new FormatException("\"guide\" only works in ./dev play.");
        var arrival = findArrival(options.Seed ?? 0, feature);
        program?.Dispose();
        program = null;
        // The database may have written other files beside its own.
        foreach (string old in Directory.EnumerateFiles(folder, "world.db*")) File.Delete(old);
        File.Copy(arrival.World, Path.Combine(folder, "world.db"));
        // Without a user in the options, the login screen opens, where the lines below log in.
        options = options with { User = null, ClockOffset = arrival.Now - DateTimeOffset.UtcNow };
        Play($"""
            until LoginUI
            type LoginUI.m_usernameInput {arrival.Name}
            tap LoginUI.m_startBtn
            through LoadingUI.m_start StartUI
            gone LoadingUI
            tap StartUI.m_storyBtn
            """);

        int last = Program.Host.Run(() => GuideManager.inst.guideMessages2[feature].Length - 1);
        for (int step = 0; step <= last; step++)
        {
            WaitFor(LongWait, () => GuideFinger.Overlay != null && GuideManager.inst.curweakGuidesIndex.SequenceEqual([feature, step]),
                () => $"Step {step} doesn't come. {ReadableTexts()}");
            FollowHand(new TouchSimulator(ms => Program.Pass(ms)));
        }
    }

    /// <summary>Taps an element, unless it can't be tapped now.</summary>
    private static void Try(string path, TouchSimulator finger)
    {
        if (!IsVisible(path)) return;
        try
        {
            finger.Tap(TouchSimulator.PlaceOn(Find(path)));
        }
        catch (InvalidOperationException)
        {
            // The element is still moving, or another one covers it.
        }
    }

    private LocalServer Server => Program.Server ?? throw new InvalidOperationException("The game uses the server of another program.");

    /// <summary>
    /// The point where a finger can touch the element, after the time that a player needs to react. The game would ignore an earlier tap as the
    /// second one of a double tap.
    /// </summary>
    private Vector2 PlaceAfterReaction(string path)
    {
        Place(path);
        Program.Pass(ReactionMs);
        return Place(path);
    }

    /// <summary>The point where a finger can touch the element. Waits a moment while it is moving or covered.</summary>
    private Vector2 Place(string path)
    {
        Vector2 at = default;
        string reason = "";
        WaitFor(ShortWait, () =>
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

    /// <summary>Waits until an element is visible or, with a text, until it shows this text.</summary>
    private void Await(string path, string text, double limitMs)
    {
        if (text.Length == 0)
        {
            WaitFor(limitMs, () => IsVisible(path), () => WhyNotVisible(path));
            return;
        }
        WaitFor(limitMs, () => TextOf(path) == text,
            () => TextOf(path) is { } other ? $"Expected \"{text}\", there is \"{other}\"." : WhyNotVisible(path));

        static string? TextOf(string path) => UiPath.FindOrNull(path) is { } element ? UiReader.TextOf(element) : null;
    }

    /// <param name="reason">Says why the condition isn't true, for the message after the time limit.</param>
    private void WaitFor(double limitMs, Func<bool> condition, Func<string> reason)
    {
        try
        {
            Program.Until(condition, limitMs, what: "");
        }
        // That exception says itself what has taken too long.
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
        using var data = picture.Encode(SKEncodedImageFormat.Png, quality: 90);
        File.WriteAllBytes(path, data.ToArray());
        Console.WriteLine(path);
    }

    private static UiObject Find(string path) => UiPath.Find(path);

    private static bool IsVisible(string path) => UiPath.FindOrNull(path) is { } element && UiReader.IsVisible(element);

    private static string ReadableTexts() => "What can be read: " + string.Join(" | ", UiReader.Texts());

    private static string WhyNotVisible(string path)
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

    /// <summary>The first word of a text, and everything after it.</summary>
    private static (string Word, string After) Cut(string text)
    {
        int space = text.IndexOf(' ');
        return space > 0 ? (text[..space], text[(space + 1)..].Trim()) : (text, "");
    }

    public void Dispose()
    {
        program?.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
