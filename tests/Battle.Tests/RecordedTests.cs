namespace Toybox.Battle.Tests;

/// <summary>
/// Compares complete fights with their recordings, one per file. After an intended change of the rules, "./dev fight --accept" updates
/// them; check the differences first.
/// </summary>
public class RecordedTests
{
    private static string Folder => Path.Combine(AppContext.BaseDirectory, "Recorded");

    public static TheoryData<string> Names => [.. Directory.GetFiles(Folder, "*.txt").Select(file => Path.GetFileNameWithoutExtension(file)).Order()];

    [Theory]
    [MemberData(nameof(Names))]
    public void A_fight_is_the_same_as_its_recording(string name)
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, name + ".txt"));
        Assert.Equal(recorded.Text, recorded.Play());
    }

    [Fact]
    public void Logging_the_steps_adds_lines_and_changes_nothing_else()
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, "brawl.txt"));
        string[] lines = recorded.Play(withSteps: true).Split('\n');
        static bool IsStep(string line) => line.StartsWith(' ');
        Assert.Equal(recorded.Text, string.Join('\n', lines.Where(line => !IsStep(line))));
        // For example, the conditions of an extra result weren't met.
        Assert.Contains(lines, line => IsStep(line) && line.EndsWith("未通过额外效果条件判断"));
    }

    [Fact]
    public void Another_seed_gives_another_fight()
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, "brawl.txt"));
        Assert.NotEqual(recorded.Play(), (recorded with { Script = recorded.Script.Replace("seed 7", "seed 8") }).Play());
    }
}
