/*
 * Checks how lists fill, reuse, select and scroll their rows, with simulated touches and simulated
 * time. AddList gives most tests a list of 610 x 500 at the origin, and the expected positions and
 * numbers of visible rows depend on this size. A test then sets FillRow or numItems and reads the
 * children, the scroll pane or the inherited log. Glides only go on while time passes, so
 * host.Advance comes before a final position is read.
 */
using System.Numerics;
using Test;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The components of the rows are in tests/Scenes/ui/Test.</summary>
public sealed class ListTests : ToolkitTest
{
    /// <summary>
    /// These have to match the heights of the layouts GoodsRow and GoodsCell, because expected
    /// positions are calculated from them.
    /// </summary>
    private const float GoodsRowHeight = 96, GoodsCellHeight = 120;

    private static UiList AddList(string rowLayout, bool isVirtual = false)
    {
        var list = Add(new UiList { RowLayout = "kit://Test/" + rowLayout }, 0, 0, 610, 500);
        if (isVirtual) list.MakeVirtual();
        return list;
    }

    [Fact]
    public void Setting_the_number_of_items_fills_all_rows_at_once()
    {
        var list = AddList("GoodsRow");
        list.FillRow = (index, _) => log.Add($"{index}");
        list.FillRow += (index, row) => row.text = $"row {index}";
        list.numItems = 3;
        Assert.Equal("row 2", list._children[2].text);
        Assert.Equal(2 * GoodsRowHeight, list._children[2].y);
        list.numItems = 3;
        list.numItems = 0;
        list.numItems = 1;
        // Setting 3 again fills all three rows a second time, 0 fills nothing, and 1 fills row 0
        // once more.
        Assert.Equal("0,1,2,0,1,2,0", string.Join(",", log));
        list.FillRow = (_, _) => throw new InvalidDataException("bad row");
        list.numItems = 2;
        // Both rows exist although filling them has failed, with one logged error for each.
        Assert.Equal((2, 2), (list.numItems, host.Log.Errors.Count()));
    }

    [Fact]
    public void A_virtual_list_only_has_the_visible_rows_even_if_their_heights_differ()
    {
        var list = AddList("ChatLine", isVirtual: true);
        // A second call changes nothing.
        list.MakeVirtual();
        // The heights repeat as 60, 100, 140, 180 and 220. The first four take 480 pixels, so at
        // the start a fifth row also shows in the list of 500.
        static float HeightOf(int index) => 60 + index % 5 * 40;
        list.FillRow = (index, row) =>
        {
            row.height = HeightOf(index);
            row.data = index;
        };
        list.numItems = 1000;
        // The rows are 60 to 220 pixels high, and the list is 500.
        Assert.InRange(list.ChildCount, 3, 8);
        list.ScrollToItem(500, first: true);
        var first = list._children[0];
        // IndexOf turns a row into the number of its item. ChildIndexOfItem turns that number into
        // a place among the existing rows, or into -1 if the item has no row now.
        Assert.Equal((500, 0), (list.IndexOf(first), list.ChildIndexOfItem(500)));
        Assert.Equal(-1, list.ChildIndexOfItem(3));
        // Each row must begin where the one before it ends, although FillRow sets the heights only
        // when a row is filled.
        float y = first.y;
        foreach (var child in list._children)
        {
            Assert.Equal((y, HeightOf((int)child.data!)), (child.y, child.height));
            y += child.height;
        }
        list.scrollPane!.ScrollToBottom();
        Assert.Equal(999, list._children[^1].data);
        list.scrollPane.percY = 0;
        list.numItems = 2;
        Assert.Equal(2, list.ChildCount);
    }

    [Fact]
    public void A_glide_ends_when_the_list_leaves_the_stage()
    {
        var list = AddList("GoodsRow");
        list.numItems = 100;
        var pane = list.scrollPane!;
        pane.Wheel(-3);
        Assert.True(pane.IsMoving);
        var parent = list.Parent!;
        list.RemoveFromParent();
        host.Advance(100);
        parent.AddChild(list);
        Assert.False(pane.IsMoving);
        // Above 0, so the list keeps the way that it had gone before it left the stage.
        Assert.InRange(pane.percY, .001f, 1);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_glide_ends_at_the_last_row_if_the_list_becomes_shorter(bool isVirtual)
    {
        var list = AddList("GoodsRow", isVirtual);
        list.numItems = 100;
        var pane = list.scrollPane!;
        pane.Wheel(-40);
        Assert.True(pane.IsMoving);
        // 7 rows of 96 pixels take 672, still more than the 500 of the list, so the glide has to
        // end at a position above 0.
        list.numItems = 7;
        host.Advance(300);
        Assert.False(pane.IsMoving);
        Assert.Equal(pane.ContentHeight - pane.ViewHeight, pane.ScrollY);
    }

    [Fact]
    public void Taps_select_up_to_the_limit_before_the_event_is_raised()
    {
        var list = AddList("GoodsCell");
        list.Flow = ListFlow.Grid;
        list.SelectionMode = SelectionMode.Many;
        list.SelectionLimit = 2;
        list.numItems = 6;
        // The tapped row, and all selected ones.
        list.RowTapped.Add(args => log.Add($"{list.IndexOf((UiObject)args.Data!)}:{string.Join("", list.SelectedIndexes())}"));
        // The tap on row 3 still raises the event, but with 1 and 4 selected as before.
        foreach (int i in new[] { 4, 1, 3, 4 }) Finger.Tap(list.ChildAt(i));
        // The third tap exceeds the limit, and the fourth one ends the selection of row 4.
        Assert.Equal(["4:4", "1:14", "3:14", "4:1"], log);
        list.Select(5);
        // Rows 3 to 5 go, and the selection of row 5 goes with them.
        list.numItems = 3;
        Assert.Equal([1], list.SelectedIndexes());
        Assert.True(((UiButton)list.ChildAt(1)).selected);
        list.SelectionMode = SelectionMode.One;
        list.ChildAt(2).SimulateClick();
        Assert.Equal(2, list.selectedIndex);
    }

    [Fact]
    public void Single_rows_can_be_added_and_removed()
    {
        var list = AddList("GoodsRow");
        var first = list.AddRow();
        var second = list.InsertRow(0, "Test.GoodsCell");
        Assert.IsType<GoodsCell>(second);
        Assert.Equal(GoodsCellHeight, first.y);
        list.RemoveRow(first);
        // A removed row is used again.
        Assert.Same(first, list.AddRow());
        list.FitToRows();
        // Only visible rows count: 120 + 96 = 216 here, 96 after the upper one is hidden, and 0
        // when no row is left.
        Assert.Equal(GoodsCellHeight + GoodsRowHeight, list.height);
        second.visible = false;
        list.FitToRows();
        Assert.Equal(GoodsRowHeight, list.height);
        list.RemoveAllRows();
        list.FitToRows();
        Assert.Equal((0, 0f), (list.ChildCount, list.height));
    }

    [Fact]
    public void A_drag_scrolls_the_list_that_can_move_in_its_direction()
    {
        var outer = AddList("ChatLine");
        outer.numItems = 20;
        var inner = new UiList { RowLayout = "kit://Test/GoodsCell", Flow = ListFlow.Row };
        inner.MakeScrollable(ScrollDirection.Horizontal);
        // Lies in a row of the outer list, so a finger on it could move either of them.
        Add(inner, 0, 0, 600, 120, (UiComponent)outer.ChildAt(1));
        inner.numItems = 10;
        inner.RowTapped.Add(() => log.Add("tap"));
        Finger.Drag(inner, new(-200, 5));
        Assert.True(inner.scrollPane!.ScrollX > 150 && outer.scrollPane!.ScrollY == 0);
        host.Advance(2000);
        // 60 pixels in a whole second are slow, so hardly any throw is added to them.
        Finger.Drag(inner, new(5, -60), 1000);
        host.Advance(2000);
        // The finger has moved 60 pixels.
        Assert.InRange(outer.scrollPane!.ScrollY, 40, 80);
        // Pulled down far beyond its start, it returns there. None of the drags was a tap.
        Finger.Drag(outer, new(0, 900), 100);
        host.Advance(2000);
        Assert.Equal((0f, 0), (outer.scrollPane.ScrollY, log.Count));
        Stage.Wheel(new(100, 400), notches: -1);
        host.Advance(300);
        Assert.Equal(outer.scrollPane.StepLength, outer.scrollPane.ScrollY);
    }

    /// <summary>Some mice report one movement in a frame, others sixteen. A slow computer draws few frames.</summary>
    [Theory]
    [InlineData(1, 60)]
    [InlineData(16, 60)]
    [InlineData(1, 20)]
    public void A_flick_throws_a_list_equally_far_with_every_mouse_and_at_every_frame_rate(int movesPerFrame, int framesPerSecond)
    {
        var list = AddList("GoodsRow");
        list.numItems = 40;
        // 240 pixels in a tenth of a second.
        int frames = framesPerSecond / 10, pixelsPerFrame = 240 / frames;
        var start = TouchSimulator.PlaceOn(list);
        Stage.StartTouch(id: 0, start);
        // At 60 frames per second, the finger makes 6 steps of 40 pixels, at 20 only 2 of 120.
        // With 16 moves in a frame, each is 2.5 pixels long and time passes only at every
        // sixteenth. The whole drag takes 100 ms in each case.
        for (int move = 1; move <= frames * movesPerFrame; move++)
        {
            if (move % movesPerFrame == 0) host.Advance(1000.0 / framesPerSecond);
            Stage.MoveTouch(id: 0, start - new Vector2(0, (float)move / movesPerFrame * pixelsPerFrame));
        }
        Stage.EndTouch(id: 0, Stage.LastTouchPosition);
        host.Advance(2000);
        // 240 pixels come from the finger, the rest from the throw. The 40 rows take 3840 pixels,
        // so the end of the list doesn't cut it short.
        Assert.InRange(list.scrollPane!.ScrollY, 1000, 1200);
    }

    [Fact]
    public void A_tap_on_a_gliding_list_only_stops_it_but_counts_when_the_list_seems_to_stand_still()
    {
        var list = AddList("GoodsRow");
        list.numItems = 40;
        list.RowTapped.Add(() => log.Add("tap"));
        foreach (int msAfterDrag in new[] { 300, 900 })
        {
            Finger.Drag(list, new(0, -100), 300);
            host.Advance(msAfterDrag);
            // The list has to be gliding in both rounds, or the first tap would have nothing to
            // stop. After 900 ms it is only slower.
            Assert.True(list.scrollPane!.IsMoving);
            Finger.Tap(list);
            log.Add($"{msAfterDrag}");
        }
        // Only the second tap counts.
        Assert.Equal(["300", "tap", "900"], log);
    }
}
