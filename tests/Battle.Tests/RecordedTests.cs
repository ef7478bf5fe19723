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
    public void A_fight_goes_as_it_was_recorded(string name)
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, name + ".txt"));
        Assert.Equal(recorded.Text, recorded.Play());
    }

    [Fact]
    public void Reading_the_steps_adds_lines_and_changes_nothing()
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, "brawl.txt"));
        var lines = recorded.Play(withSteps: true).Split('\n').ToLookup(line => line.StartsWith(' '));
        Assert.Equal(recorded.Text, string.Join('\n', lines[false]));
        Assert.Contains(lines[true], step => step.EndsWith("未通过额外效果条件判断"));
    }

    [Fact]
    public void Another_seed_gives_another_fight()
    {
        var recorded = RecordedFight.Read(Path.Combine(Folder, "brawl.txt"));
        Assert.NotEqual(recorded.Play(), (recorded with { Script = recorded.Script.Replace("seed 7", "seed 8") }).Play());
    }
}
