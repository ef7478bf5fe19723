/*
 * Checks helpers whose results depend on exact formats, limits or files. The constructor enters a
 * headless game, because the clock, the analytics log and the preference store are looked up in
 * the current context. The tests of preferences work on real files in a temporary folder of their
 * own. There, a new FilePreferences on the same path plays the part of a restarted game, and a
 * second one that is used alongside plays another running game.
 */
using System.Numerics;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Small helpers of the whole game: numbers, angles, times, analytics, JSON and stored preferences.</summary>
public sealed class HelperTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameContext.Scope entered;

    public HelperTests() => entered = host.Enter();

    public void Dispose()
    {
        entered.Dispose();
        host.Dispose();
    }

    // 万 is ten thousand, 亿 a hundred million. The unit is already used from a tenth of 万 on.
    [Theory]
    [InlineData(999, "999", "")]
    [InlineData(1000, "0.10", "万")]
    [InlineData(12345, "1.23", "万")]
    [InlineData(123456789, "1.23", "亿")]
    [InlineData(-5000, "-0.50", "万")]
    public void Big_numbers_get_a_unit(long value, string number, string unit) =>
        Assert.Equal([number, unit], PubUtils.SimplifyNum(value));

    [Fact]
    public void Angles_are_measured_in_the_shorter_direction()
    {
        // A turn from X to Y, which is counterclockwise, counts as positive.
        Assert.Equal(90, PubUtils.angle(Vector2.UnitX, Vector2.UnitY), 3);
        // Both point to the left, one slightly upwards and one slightly downwards.
        Assert.Equal(1.146, PubUtils.angle(new Vector2(-1, 0.01f), new(-1, -0.01f)), 2);
        // In space, the third argument is the axis that gives the angle its sign. Around Y, the
        // turn from X to Z is a negative one.
        Assert.Equal(-90, PubUtils.angle(Vector3.UnitX, Vector3.UnitZ, Vector3.UnitY), 3);
        // Full turns are dropped and the sign stays: 370 becomes 10, -370 becomes -10 and not 350,
        // and 720 becomes 0.
        Assert.Equal(new(10, -10, 0), PubUtils.Regular(new(370, -370, 720)));
    }

    [Fact]
    public void Time_stamps_become_local_time_in_winter_and_in_summer()
    {
        // Eight hours ahead of UTC, and nine from April to September.
        var twoOClock = new DateTime(1, 1, 1, 2, 0, 0);
        // The rule accepts dates without a time of day, hence the Date of both limits. The end of
        // summer time is given in summer time, so three o'clock there is two o'clock in winter.
        var summerTime = TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(DateTime.MinValue.Date, DateTime.MaxValue.Date, TimeSpan.FromHours(1),
            TimeZoneInfo.TransitionTime.CreateFixedDateRule(twoOClock, month: 4, day: 1),
            TimeZoneInfo.TransitionTime.CreateFixedDateRule(twoOClock.AddHours(1), month: 10, day: 1));
        // Passes the present time back in, so that nothing but the time zone changes.
        GameClock.Current.SetDate(GameClock.Current.UtcNow,
            TimeZoneInfo.CreateCustomTimeZone("test", TimeSpan.FromHours(8), "test", "test", "summer", [summerTime]));
        // Both time stamps are at noon UTC: the first one in milliseconds, the second one in seconds.
        Assert.Equal(new DateTime(2024, 1, 15, 20, 0, 0), PubUtils.GetTime("1705320000123"));
        // Noon UTC plus nine hours is 21:00. The winter case above adds eight and gets 20:00, with
        // the 123 milliseconds dropped.
        Assert.Equal(new DateTime(2024, 7, 15, 21, 0, 0), PubUtils.ConvertToDateTime("1721044800"));
        // With 12 digits, a time stamp is neither in seconds nor in milliseconds.
        Assert.Equal(DateTime.MinValue, PubUtils.ConvertToDateTime("123456789012"));
    }

    [Fact]
    public void A_new_player_sends_every_event_twice()
    {
        TrakMgr.inst.isNewbee = true;
        TrakMgr.inst.traceEvent("heroid", "1001");
        TrakMgr.inst.isNewbee = false;
        TrakMgr.inst.traceEvent("main_ui");
        var events = GameContext.Current.Get<AnalyticsLog>().Events;
        // The flag is read at the time of the call: "heroid" gets a second entry with the suffix,
        // "main_ui" after the reset doesn't.
        Assert.Equal(["heroid", "heroid_Newbee", "main_ui"], events.Select(e => e.Id));
        // The second entry is the copy for new players, and it has to carry the same parameter as
        // the first.
        Assert.Equal("1001", events[1].Parameters["label"]);
    }

    /// <summary>The field "Type" and the setter "type" only differ in their case, as in some rows of the game's tables.</summary>
    private sealed class Row
    {
        public int id;
        public string name = "default";
        public int Type;
        public List<int>? list;
        /// <summary>
        /// Adds 100 so that the result shows which member was filled: 103 came through this setter,
        /// while 3 would have gone straight to the field.
        /// </summary>
        public string type { set => Type = int.Parse(value) + 100; }
        public long big;
    }

    [Fact]
    public void Json_fills_fields_and_setters_by_exact_name()
    {
        // Numbers in quotes are converted, "Name" doesn't match "name", and the unknown "other" is
        // skipped. The big number is 2^53 + 1, which a double can't hold, so it must be read as a
        // whole number all the way.
        var row = Json.Read<List<Row>>("""[{"id":"7","type":"3","Name":"no","other":{},"big":9007199254740993}]""")!.Single();
        Assert.Equal((7, 103, "default", 9007199254740993), (row.id, row.Type, row.name, row.big));
        // The list that is null and the property without a getter are left out. The Chinese
        // character is written as it is, the quotation mark with a backslash.
        Assert.Equal("""{"id":0,"name":"云\"","Type":1,"big":0}""", Json.Write(new Row { name = "云\"", Type = 1 }));
    }

    [Fact]
    public void Preferences_are_stored_in_a_file_and_a_damaged_file_is_kept_aside()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "settings.json");
        try
        {
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            Preferences.SetFloat("BattleSpeed", 1.5f);
            Preferences.SetString("userName", "云中的旅人甲");
            // A fresh store has nothing in memory, so the values below must come from the file.
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            Assert.Equal((1.5f, "云中的旅人甲", 4),
                (Preferences.GetFloat("BattleSpeed"), Preferences.GetString("userName"), Preferences.GetInt("none", 4)));
            // Just the owner may read and write the file. Windows has no such file modes, and
            // asking for them there would throw.
            if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
            File.WriteAllText(file, "{broken");
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            // Damaged content counts as an empty store instead of stopping the game.
            Assert.False(Preferences.HasKey("userName"));
            Preferences.SetString("userName", "another");
            // Checked after another value was set, because that write replaces the settings file.
            // The old content must have been put aside by then.
            Assert.Equal("{broken", File.ReadAllText(file + ".damaged"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void Preferences_that_can_not_be_read_at_the_moment_are_not_overwritten()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "settings.json");
        new FilePreferences(file).Set("first", "1");
        FilePreferences later;
        // FileShare.None keeps the store from opening the file until the block ends.
        using (File.Open(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            later = new(file);
            // The store couldn't read "first". If it wrote now, the file would be left with
            // "second" alone.
            later.Set("second", "2");
        }
        // The file is free again, so the same store has to find the value that it couldn't read in
        // the beginning.
        Assert.True(later.TryGet("first", out _));
        later.Set("second", "2");
        // "is var" matches whatever it gets; it names the new store so that both keys are looked
        // up in the same one.
        Assert.True(new FilePreferences(file) is var read && read.TryGet("first", out _) && read.TryGet("second", out _));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Preferences_are_saved_as_soon_as_another_program_releases_the_file()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "settings.json");
        var preferences = new FilePreferences(file);
        // Stands for a file that is in use, which only Windows refuses to replace.
        Directory.CreateDirectory(file);
        var otherProgram = new Thread(() =>
        {
            // New content first goes to a file ending in ".new", which then takes the place of the
            // old one. Its appearance shows that the write has got as far as the replacement. The
            // time limit lets the thread end if that doesn't happen.
            SpinWait.SpinUntil(() => File.Exists(file + ".new"), TimeSpan.FromSeconds(10));
            // Leaves time for a first attempt to fail while the directory is still in the way.
            Thread.Sleep(20);
            Directory.Delete(file);
        });
        otherProgram.Start();
        preferences.Set("first", "1");
        // The directory must be gone and the thread finished before the result is read and the
        // folder is deleted.
        otherProgram.Join();
        Assert.True(new FilePreferences(file).TryGet("first", out _));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Two_games_on_one_computer_keep_each_others_preferences()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "settings.json");
        FilePreferences one = new(file), two = new(file);
        one.Set("first", "1");
        // "two" was created before this value was written, so it has to look at the file again.
        Assert.True(two.TryGet("first", out _));
        two.Set("second", "2");
        // "one" hasn't set "second" itself. Writing only what it knew would remove the value of
        // the other game.
        one.Set("third", "3");
        // While one game writes the next file, the other one can't.
        using (File.Open(file + ".new", FileMode.Create, FileAccess.Write, FileShare.Read)) two.Set("fourth", "4");
        var later = new FilePreferences(file);
        // "fourth" isn't asked for, since its write was blocked. What matters is that the attempt
        // left the other three intact.
        Assert.Equal(["1", "2", "3"], ((string[])["first", "second", "third"]).Select(key => later.TryGet(key, out var value) ? value : null));
        Directory.Delete(folder, recursive: true);
    }
}
