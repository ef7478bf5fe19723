namespace Toybox.Config.Tests;

/// <summary>Helpers for texts of numbers and times, and for cells with several values.</summary>
public sealed class HelperTests
{
    /// <summary>Before the unit, a number below 1000 is rounded to three digits. From 1000 on, the digits after the third become 0.</summary>
    [Theory]
    [InlineData(0, "0")]
    [InlineData(9_999, "9999")]
    [InlineData(10_000, "1万")]
    [InlineData(12_345, "1.23万")]
    [InlineData(99_999, "10万")]
    [InlineData(9_999_999, "1000万")]
    [InlineData(11_300_000, "1130万")]
    [InlineData(99_995_000, "9990万")]
    [InlineData(100_000_000, "1亿")]
    [InlineData(2_147_483_647, "21.5亿")]
    public void Large_numbers_get_a_unit(long number, string text) => Assert.Equal(text, UsefulStuff.ToUnit(number));

    [Fact]
    public void Numbers_keep_their_significant_digits()
    {
        Assert.Equal(["999", "1.5K", "2aa"], new[] { 999, 1500, 2_000_000_000_000_000_000 }.Select(UsefulStuff.ToUnitEng));
        // Rounded below 1000, cut off from there on: 9999.5 becomes 9990.
        Assert.Equal([1.23, 12.3, 123, 1000, 10, 1230, 9990, 0.05],
            new[] { 1.2345, 12.345, 123.45, 999.99, 9.9999, 1234.5, 9999.5, 0.05 }.Select(d => UsefulStuff.Retain(d, 3)));
    }

    [Fact]
    public void Clock_texts()
    {
        Assert.Equal("62:05", UsefulStuff.formatMS(3725));
        Assert.Equal(["01:02:05", "100:00:00"], new[] { 3725, 360_000 }.Select(UsefulStuff.formatHMS));
        // With secUp, a minute is added, but 59 minutes stay.
        Assert.Equal(["00:59", "00:02", "00:01"], new[] { 3599, 60, 0 }.Select(s => UsefulStuff.formatHM(s, secUp: true)));
        // A day has 86,400 seconds.
        Assert.False(UsefulStuff.isToday(86_399, 86_401));
        Assert.True(UsefulStuff.isToday(86_400, 96_400));
    }

    [Fact]
    public void Packed_cells()
    {
        // A cell, and the index of a part in it. A part that is missing counts as 0.
        Assert.Equal([0, 0, 7, 0], new[] { ("0", 0), ("", 0), ("5:7", 1), ("5:7", 2) }.Select(c => UsefulStuff.toCfgInt(c.Item1, c.Item2, ':')));
        Assert.Throws<FormatException>(() => UsefulStuff.toCfgInt("5::7", 1, ':'));
        Assert.Equal("", UsefulStuff.toCfgStr("a|b", 5, '|'));
        // The index of the entry, and that of the part in this entry.
        Assert.Equal([3, 0], [UsefulStuff.toCfgInt("1:2|3:4", 1, 0), UsefulStuff.toCfgInt("1:2|3:4", 2, 0)]);
        Assert.Equal([false, false, false, true, true], new[] { null, " ", "0", "00", " 0" }.Select(UsefulStuff.isNotNullCfgValue));
    }

    /// <summary>Row 104 is a price, 101 a list of reward boxes, and 16 a number that is only read as text. 500 is unknown, 17 missing.</summary>
    [Fact]
    public void Global_parameters_are_read_by_their_meaning()
    {
        using var host = Fixture.Game(("globalPar",
            """[{"id":104,"parameter":"301:2"},{"id":101,"parameter":"1:2:3"},{"id":16,"parameter":"12"},{"id":500,"parameter":"x"}]"""));
        using var _ = host.Enter();
        Assert.Equal((1, 301, 2L), UsefulStuff.toGlobalCfg(104).Parameter is rewardItem cost ? (cost.type, cost.id, cost.count) : default);
        Assert.Equal(3, ((RewardBoxCfg[])UsefulStuff.toGlobalCfg(101).Parameter!).Length);
        Assert.Null(UsefulStuff.toGlobalCfg(16).Parameter);
        Assert.Equal(12, UsefulStuff.toGlobalInt(16));
        Assert.Null(UsefulStuff.toGlobalCfg(500).Parameter);
        Assert.Throws<FormatException>(() => UsefulStuff.toGlobalInt(17));
    }
}
