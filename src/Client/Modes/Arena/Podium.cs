namespace Toybox.Client;

/// <summary>A row of three cells for the top three of a list. The best is in the middle.</summary>
public static class Podium
{
    public const int Places = 3;

    /// <summary>The cells from left to right: the index in the list of the best, and the seconds until the cell appears.</summary>
    private static readonly (int Index, double Delay)[] Cells = [(1, .6), (0, .3), (2, .9)];

    /// <summary>Fills the cells with the first three of the list. A cell without an entry is hidden.</summary>
    public static void Fill<TCell, T>(UiList podium, IReadOnlyList<T> ranked, Action<TCell, T> fill) where TCell : UiObject =>
        podium.Show<TCell, (int Index, double Delay)>(Cells, (cell, place) =>
        {
            cell.visible = place.Index < ranked.Count;
            if (cell.visible) fill(cell, ranked[place.Index]);
        });

    public static List<T> AfterTopThree<T>(IEnumerable<T> ranked) => [.. ranked.Skip(Places)];

    /// <summary>Shows the cells one after another, beginning with the best.</summary>
    public static void Reveal(UiList podium)
    {
        for (int i = 0; i < Cells.Length; i++) podium.ChildAt(i).Play(UiAnimation.Pop, Cells[i].Delay);
    }
}
