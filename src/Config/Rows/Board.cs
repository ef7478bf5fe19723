namespace Toybox.Config;

/// <summary>The ids of the leaderboards, and the duration of the two races after a server's opening.</summary>
public static class Board
{
    public const int Power = 1, Story = 2, Tower = 3, FirstCamp = 4, LastCamp = 7, FirstPhantom = 8, LastPhantom = 12,
        SummonRace = 13, StageRace = 14;

    /// <summary>The number of places that a race shows.</summary>
    public const int RacePlaces = 100;

    /// <summary>The time from the server's opening until the races end, and the time from the opening until their results disappear.</summary>
    public const long RaceMs = 7 * DayMs, ResultsMs = 8 * DayMs;

    private const long DayMs = 86_400_000;

    private static readonly string[] Names =
        ["战力榜", "主线榜", "爬塔榜", "神仙榜", "妖魔榜", "凡人榜", "名士榜", "虚空幻境榜", "仙宫榜", "魔殿榜", "武宗榜", "隐门榜",
            "灵魂召唤", "关卡竞速"];

    public static string NameOf(int board) => Names.ElementAtOrDefault(board - Power) ?? "排行榜";
}
