using SkiaSharp;

namespace Toybox.UiKit;

/// <summary>Calculates the positions of a list's rows.</summary>
internal readonly record struct ListPlaces(SKRect[] Boxes, Vector2 Size)
{
    public static readonly ListPlaces None = new([], default);

    public static ListPlaces Of(UiList list, IReadOnlyList<Vector2> sizes)
    {
        if (sizes.Count == 0) return None;
        var pane = list.scrollPane!;
        var view = new Vector2(pane.ViewWidth, pane.ViewHeight);
        var boxes = new SKRect[sizes.Count];
        var size = list.Flow switch
        {
            ListFlow.Column => Lines(boxes, sizes, 1, list),
            ListFlow.Row when list.RowCount > 1 => Stacks(boxes, sizes[0], list),
            ListFlow.Row => Lines(boxes, sizes, int.MaxValue, list),
            ListFlow.Grid => Lines(boxes, sizes, list.ColumnCount > 0 ? list.ColumnCount : Fit(view.X, sizes[0].X, list.ColumnGap), list),
            _ => Pages(boxes, sizes, view, list),
        };
        float spareX = list.Flow == ListFlow.Pages ? 0 : Math.Max(0, view.X - size.X) * list.Align;
        float spareY = Math.Max(0, view.Y - size.Y) * list.VerticalAlign;
        if (spareX > 0 || spareY > 0)
            for (int i = 0; i < boxes.Length; i++) boxes[i].Offset(spareX, spareY);
        return new(boxes, size);
    }

    private static int Fit(float room, float size, float gap) => Math.Max(1, (int)((room + gap + .5f) / Math.Max(1, size + gap)));

    private static Vector2 Lines(SKRect[] boxes, IReadOnlyList<Vector2> sizes, int columns, UiList list)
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
        if (columns == 1 && list.Align > 0)
            for (int i = 0; i < boxes.Length; i++) boxes[i].Offset((right - boxes[i].Width) * list.Align, 0);
        return new(right, y + lineHeight);
    }

    /// <summary>Several lines that scroll sideways, filled column by column.</summary>
    private static Vector2 Stacks(SKRect[] boxes, Vector2 cell, UiList list)
    {
        int lines = list.RowCount;
        var step = cell + new Vector2(list.ColumnGap, list.RowGap);
        for (int i = 0; i < boxes.Length; i++) boxes[i] = SKRect.Create(i / lines * step.X, i % lines * step.Y, cell.X, cell.Y);
        return new(boxes[^1].Right, Math.Min(boxes.Length, lines) * step.Y - list.RowGap);
    }

    private static Vector2 Pages(SKRect[] boxes, IReadOnlyList<Vector2> sizes, Vector2 view, UiList list)
    {
        var cell = sizes[0];
        int columns = list.ColumnCount > 0 ? list.ColumnCount : Fit(view.X, cell.X, list.ColumnGap);
        int rows = list.RowCount > 0 ? list.RowCount : Fit(view.Y, cell.Y, list.RowGap);
        float used = columns * cell.X + (columns - 1) * list.ColumnGap;
        for (int i = 0; i < boxes.Length; i++)
        {
            int page = i / (columns * rows), place = i % (columns * rows);
            boxes[i] = SKRect.Create(page * view.X + (view.X - used) * list.Align + place % columns * (cell.X + list.ColumnGap),
                place / columns * (cell.Y + list.RowGap), sizes[i].X, sizes[i].Y);
        }
        int pages = (boxes.Length + columns * rows - 1) / (columns * rows);
        return new(pages * view.X, Math.Min((boxes.Length + columns - 1) / columns, rows) * (cell.Y + list.RowGap) - list.RowGap);
    }
}
