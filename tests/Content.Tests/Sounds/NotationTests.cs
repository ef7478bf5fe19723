using Toybox.Content.Sounds;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>Checks how the notes of music are read. src/Content/Sounds/README.md explains the notation.</summary>
public sealed class NotationTests
{
    /// <summary>Reads a piece. It can quote the phrase "tune".</summary>
    private static Score Read(string text) => Score.Read(
        [.. text.Split('\n').Select((line, i) => NoteLine.Parse("test.txt", i + 1, line)).OfType<NoteLine>()], new() { ["tune"] = "1 2 3 5" });

    /// <summary>A piece with one part, in which the flute plays the given notes. They are in line 7 of the text; more lines can follow.</summary>
    private static Score Play(string notes, string more = "") =>
        Read($"piece test\ntempo 60\nkey C4\na = flute\nb = bass octave -1\npart A\na {notes}\n{more}\nplay A");

    /// <summary>The notes of an instrument as "name@beat+length".</summary>
    private static string Notes(Score score, int instrument = 0) => string.Join(' ', score.Musicians.ElementAt(instrument).Notes
        .Select(note => FormattableString.Invariant($"{Harmony.Name(note.Key)}@{note.Beat:0.##}+{note.Length:0.##}")));

    [Theory]
    [InlineData("1 2' 3, 0", "C4@0+1 D5@1+1 E3@2+1")]
    [InlineData("56 - 5--3 #4b7", "G4@0+0.5 A4@0.5+1.5 G4@2+0.75 E4@2.75+0.25 F#4@3+0.5 Bb4@3.5+0.5")]
    [InlineData("@tune", "C4@0+1 D4@1+1 E4@2+1 G4@3+1")]
    [InlineData("5~ - 0 -", "A4@0+0.11 G4@0.11+1.89")]
    public void Numbers_are_notes(string notes, string expected) => Assert.Equal(expected, Notes(Play(notes)));

    [Fact]
    public void Letters_follow_the_chords_and_short_lines_are_repeated()
    {
        var score = Play("C - - -", "chords 1 | 4 5\nb R F");
        Assert.Equal(8, score.Length);
        // The chord that is held changes with the harmony in the middle of the second bar.
        Assert.Equal("G3@0+4 C4@0+4 E4@0+4 A3@4+2 C4@4+2 F4@4+2 G3@6+2 B3@6+2 D4@6+2", Notes(score));
        Assert.Equal("C3@0+1 G3@1+1 C3@2+1 G3@3+1 F3@4+1 C4@5+1 G2@6+1 D3@7+1", Notes(score, instrument: 1));
    }

    [Theory]
    [InlineData("1 2 3 | 4", "", 7, "bar")]
    [InlineData("1 8 3 4", "", 7, "\"8\"")]
    [InlineData("a b a b", "", 7, "needs a chord")]
    [InlineData("@nothing", "", 7, "phrase")]
    [InlineData("1 2 3 4", "c 1 2 3 4", 8, "nobody is called \"c\"")]
    [InlineData("1 2 3", "chords 1 | 1", 7, "doesn't fill")]
    [InlineData("1 2 3 4", "chords 1x", 8, "not a chord")]
    public void Mistakes_name_their_line(string notes, string more, int line, string reason)
    {
        var e = Assert.Throws<NotationException>(() => Play(notes, more));
        Assert.Equal(line, e.Line);
        Assert.Contains(reason, e.Reason);
    }

    /// <summary>A singer's name can be a number, which must not be read as the value of a missing setting.</summary>
    [Fact]
    public void A_singer_needs_every_setting()
    {
        var line = NoteLine.Parse("test.txt", 1, "singer 11 key A3 rough .05 breath .05 room .3")!.Value;
        Assert.Contains("\"head\" is missing", Assert.Throws<NotationException>(() => new Singer(line)).Reason);
    }

    [Fact]
    public void A_note_that_rings_at_the_end_of_a_loop_continues_at_its_beginning()
    {
        float[] loop = Orchestra.Play(Read("piece test\ntempo 60\nbell = bell room 0\npart A\nbell 0 0 0 1\nplay A"), "bell");
        // Four beats of one second in stereo. The bell is struck on the last one.
        const int SamplesPerSecond = 2 * SoundClip.Rate;
        Assert.Equal(4 * SamplesPerSecond, loop.Length);
        Assert.InRange(loop.Take(2000).Max(), .01f, 1);
        // It has died away long before it is struck again.
        Assert.Equal(0, loop.Skip(SamplesPerSecond * 5 / 2).Take(2000).Max());
        float[] once = Orchestra.Play(Read("piece test\ntempo 60\nonce\nbell = bell room 0\npart A\nbell 0 0 0 1\nplay A"), "bell");
        Assert.Equal(0, once.Take(2000).Max());
    }
}
