using System.Numerics;
using Toybox.Engine;

namespace Toybox.Tests;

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

    [Theory]
    [InlineData(999, "999", "")]
    [InlineData(1000, "0.10", "万")]
    [InlineData(12345, "1.23", "万")]
    [InlineData(123456789, "1.23", "亿")]
    [InlineData(-5000, "-0.50", "万")]
    public void Big_numbers_get_a_unit(long value, string number, string unit) =>
        Assert.Equal([number, unit], PubUtils.SimplifyNum(value));

    [Fact]
    public void Angles_take_the_short_way_round()
    {
        Assert.Equal(90, PubUtils.angle(Vector2.UnitX, Vector2.UnitY), 3);
        Assert.Equal(1.146, PubUtils.angle(new Vector2(-1, 0.01f), new(-1, -0.01f)), 2);
        Assert.Equal(-90, PubUtils.angle(Vector3.UnitX, Vector3.UnitZ, Vector3.UnitY), 3);
        Assert.Equal(new(10, -10, 0), PubUtils.Regular(new(370, -370, 720)));
    }

    [Fact]
    public void Time_stamps_become_local_time_with_the_offset_of_their_own_day()
    {
        var summerTime = TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(DateTime.MinValue.Date, DateTime.MaxValue.Date, TimeSpan.FromHours(1),
            TimeZoneInfo.TransitionTime.CreateFixedDateRule(new(1, 1, 1, 2, 0, 0), 4, 1),
            TimeZoneInfo.TransitionTime.CreateFixedDateRule(new(1, 1, 1, 3, 0, 0), 10, 1));
        GameClock.Current.SetDate(GameClock.Current.UtcNow,
            TimeZoneInfo.CreateCustomTimeZone("test", TimeSpan.FromHours(8), "test", "test", "summer", [summerTime]));
        Assert.Equal(new DateTime(2024, 1, 15, 20, 0, 0), PubUtils.GetTime("1705320000123"));
        Assert.Equal(new DateTime(2024, 7, 15, 21, 0, 0), PubUtils.ConvertToDateTime("1721044800"));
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
        Assert.Equal(["heroid", "heroid_Newbee", "main_ui"], events.Select(e => e.Id));
        Assert.Equal("1001", events[1].Parameters["label"]);
    }

    private sealed class Row
    {
        public int id;
        public string name = "default";
        public int Type;
        public List<int>? list;
        public string type { set => Type = int.Parse(value) + 100; }
        public long big;
    }

    [Fact]
    public void Json_fills_fields_and_setters_by_exact_name()
    {
        var row = Json.Read<List<Row>>("""[{"id":"7","type":"3","Name":"no","other":{},"big":9007199254740993}]""")!.Single();
        Assert.Equal((7, 103, "default", 9007199254740993), (row.id, row.Type, row.name, row.big));
        Assert.Equal("""{"id":0,"name":"云\"","Type":1,"big":0}""", Json.Write(new Row { name = "云\"", Type = 1 }));
    }

    [Fact]
    public void Preferences_survive_the_program_and_a_broken_file()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "settings.json");
        try
        {
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            Preferences.SetFloat("BattleSpeed", 1.5f);
            Preferences.SetString("userName", "云中的旅人甲");
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            Assert.Equal((1.5f, "云中的旅人甲", 4),
                (Preferences.GetFloat("BattleSpeed"), Preferences.GetString("userName"), Preferences.GetInt("none", 4)));
            if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
            File.WriteAllText(file, "{broken");
            GameContext.Current.Set<IPreferenceStore>(new FilePreferences(file));
            Assert.False(Preferences.HasKey("userName"));
            Preferences.SetString("userName", "another");
            Assert.Equal("{broken", File.ReadAllText(file + ".damaged"));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void Preferences_that_can_not_be_read_are_not_written_over()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "keys.json");
        new FilePreferences(file).Set("first", "1");
        FilePreferences later;
        using (File.Open(file, FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        {
            later = new(file);
            later.Set("second", "2");
            Assert.False(later.IsSaved);
        }
        Assert.True(later.TryGet("first", out _));
        later.Set("second", "2");
        Assert.True(new FilePreferences(file).TryGet("first", out _) && later.IsSaved);
        Directory.Delete(folder, true);
    }

    [Fact]
    public async Task Preferences_are_saved_as_soon_as_another_program_lets_go_of_the_file()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "keys.json");
        var preferences = new FilePreferences(file);
        // Stands for a file that is in use, which only Windows refuses to replace.
        Directory.CreateDirectory(file);
        var release = Task.Run(async () =>
        {
            await Task.Delay(100);
            Directory.Delete(file);
        });
        Assert.True(preferences.TryAdd("first", "1"));
        await release;
        Assert.True(new FilePreferences(file).TryGet("first", out _));
        Directory.Delete(folder, true);
    }

    [Fact]
    public void Two_games_on_one_computer_keep_each_others_preferences()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "keys.json");
        FilePreferences one = new(file), two = new(file);
        one.Set("first", "1");
        Assert.True(two.TryGet("first", out _));
        two.Set("second", "2");
        one.Set("third", "3");
        var later = new FilePreferences(file);
        Assert.Equal(["1", "2", "3"], ((string[])["first", "second", "third"]).Select(key => later.TryGet(key, out var value) ? value : null));
        Directory.Delete(folder, true);
    }
}
