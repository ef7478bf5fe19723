using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>The positions of a list's items (in a simple list, its rows) and the size that they need together.</summary>
internal readonly record struct ListPlaces(SKRect[] Boxes, Vector2 Size)
{
    public static readonly ListPlaces None = new([], default);

    /// <summary>Calculates the positions of items with these sizes.</summary>
    public static ListPlaces Of(UiList list, IReadOnlyList<Vector2> sizes)
    {
        if (sizes.Count == 0) return None;
        var pane = list.scrollPane!;
        var viewSize = new Vector2(pane.ViewWidth, pane.ViewHeight);
        var boxes = new SKRect[sizes.Count];
        var size = list.Flow switch
        {
            ListFlow.Column => PlaceLineByLine(boxes, sizes, columns: 1, list),
            ListFlow.Row when list.RowCount > 1 => PlaceColumnByColumn(boxes, sizes[0], list),
            ListFlow.Row => PlaceLineByLine(boxes, sizes, columns: int.MaxValue, list),
            ListFlow.Grid => PlaceLineByLine(boxes, sizes, ColumnsOf(list, viewSize, sizes[0]), list),
            _ => PlaceOnPages(boxes, sizes, viewSize, list),
        };
        // Pages are already aligned, each within its own width.
        float shiftX = list.Flow == ListFlow.Pages ? 0 : Math.Max(0, viewSize.X - size.X) * list.Align;
        float shiftY = Math.Max(0, viewSize.Y - size.Y) * list.VerticalAlign;
        if (shiftX > 0 || shiftY > 0)
            for (int i = 0; i < boxes.Length; i++) boxes[i].Offset(shiftX, shiftY);
        return new(boxes, size);
    }

    /// <summary>The columns of a grid or page. All items are taken to be as wide as the first one.</summary>
    private static int ColumnsOf(UiList list, Vector2 viewSize, Vector2 cellSize) =>
        list.ColumnCount > 0 ? list.ColumnCount : CountThatFits(viewSize.X, cellSize.X, list.ColumnGap);

    // Half a pixel is added, so that a rounding error doesn't cost a column.
    private static int CountThatFits(float space, float size, float gap) => Math.Max(1, (int)((space + gap + .5f) / Math.Max(1, size + gap)));

    private static Vector2 PlaceLineByLine(SKRect[] boxes, IReadOnlyList<Vector2> sizes, int columns, UiList list)
    {
        float x = 0, y = 0, lineHeight = 0, right = 0;
        for (int i = 0, column = 0; i < boxes.Length; i++, column++)
        {
            if (column == columns)
            {
                column = 0;
                x = 0;
                y += lineHeight + list.RowGap;
                lineHeight = 0;
            }
            boxes[i] = SKRect.Create(x, y, sizes[i].X, sizes[i].Y);
            right = Math.Max(right, x + sizes[i].X);
            x += sizes[i].X + list.ColumnGap;
            lineHeight = Math.Max(lineHeight, sizes[i].Y);
        }
        // In a single column, each item is aligned on its own.
        if (columns == 1 && list.Align > 0)
            for (int i = 0; i < boxes.Length; i++) boxes[i].Offset((right - boxes[i].Width) * list.Align, 0);
        return new(right, y + lineHeight);
    }

    /// <summary>For a list with several rows that scrolls sideways. All items have the same size.</summary>
    private static Vector2 PlaceColumnByColumn(SKRect[] boxes, Vector2 cellSize, UiList list)
    {
        int rows = list.RowCount;
        var step = cellSize + new Vector2(list.ColumnGap, list.RowGap);
        for (int i = 0; i < boxes.Length; i++)
        {
            int column = i / rows, row = i % rows;
            boxes[i] = SKRect.Create(column * step.X, row * step.Y, cellSize.X, cellSize.Y);
        }
        return new(boxes[^1].Right, Math.Min(boxes.Length, rows) * step.Y - list.RowGap);
    }

    /// <summary>Each page is as wide as the view and is filled line by line.</summary>
    private static Vector2 PlaceOnPages(SKRect[] boxes, IReadOnlyList<Vector2> sizes, Vector2 viewSize, UiList list)
    {
        var cellSize = sizes[0];
        var step = cellSize + new Vector2(list.ColumnGap, list.RowGap);
        int columns = ColumnsOf(list, viewSize, cellSize);
        int rows = list.RowCount > 0 ? list.RowCount : CountThatFits(viewSize.Y, cellSize.Y, list.RowGap);
        int itemsPerPage = columns * rows;
        float left = (viewSize.X - (columns * step.X - list.ColumnGap)) * list.Align;
        for (int i = 0; i < boxes.Length; i++)
        {
            int page = i / itemsPerPage, indexOnPage = i % itemsPerPage;
            int column = indexOnPage % columns, row = indexOnPage / columns;
            boxes[i] = SKRect.Create(page * viewSize.X + left + column * step.X, row * step.Y, sizes[i].X, sizes[i].Y);
        }
        int pages = CountGroups(boxes.Length, itemsPerPage), usedRows = Math.Min(CountGroups(boxes.Length, columns), rows);
        return new(pages * viewSize.X, usedRows * step.Y - list.RowGap);
    }

    /// <summary>How many groups of this size are needed, the last of which may be incomplete.</summary>
    private static int CountGroups(int items, int groupSize) => (items + groupSize - 1) / groupSize;
}
