namespace Toybox.Client;

/// <summary>A row of three cells for the top three of a list. The first is in the middle.</summary>
public static class Podium
{
    public const int Places = 3;

    private static readonly (int Place, double Delay)[] Cells = [(1, .6), (0, .3), (2, .9)];

    /// <summary>Cells without a player stay hidden.</summary>
    public static void Fill<TCell, T>(UiList podium, IReadOnlyList<T> ranked, Action<TCell, T> fill) where TCell : UiObject =>
        podium.Show<TCell, (int Place, double Delay)>(Cells, (cell, at) =>
        {
            cell.visible = at.Place < ranked.Count;
            if (cell.visible) fill(cell, ranked[at.Place]);
        });

    public static List<T> AfterTopThree<T>(IEnumerable<T> ranked) => [.. ranked.Skip(Places)];

    /// <summary>Shows the cells one by one, first place first.</summary>
    public static void Reveal(UiList podium)
    {
        for (int i = 0; i < Cells.Length; i++) podium.ChildAt(i).Play(UiAnimation.Pop, Cells[i].Delay);
    }
}
