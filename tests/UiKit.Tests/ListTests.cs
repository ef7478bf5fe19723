using Test;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ListTests : ToolkitTest
{
    private UiList List(string item, float height = 500, bool isVirtual = false)
    {
        var list = Add(new UiList { RowLayout = "kit://Test/" + item }, 0, 0, 610, height);
        if (isVirtual) list.MakeVirtual();
        return list;
    }

    [Fact]
    public void Rows_are_filled_within_the_assignment_every_time()
    {
        var list = List("GoodsRow");
        list.FillRow = (index, item) => log.Add($"{index}");
        list.FillRow += (index, item) => item.text = $"row {index}";
        list.numItems = 3;
        Assert.Equal("row 2", list._children[2].text);
        Assert.Equal(192, list._children[2].y);
        list.numItems = 3;
        list.numItems = 0;
        list.numItems = 1;
        Assert.Equal("0,1,2,0,1,2,0", string.Join(",", log));
        list.FillRow = (_, _) => throw new InvalidDataException("bad row");
        list.numItems = 2;
        Assert.Equal((2, 2), (list.numItems, host.Log.Errors.Count()));
    }

    [Fact]
    public void A_virtual_list_has_only_the_rows_in_sight_whatever_their_heights()
    {
        var list = List("ChatLine", isVirtual: true);
        list.MakeVirtual();
        static float HeightOf(int index) => 60 + index % 5 * 40;
        list.FillRow = (index, item) =>
        {
            item.height = HeightOf(index);
            item.data = index;
        };
        list.numItems = 1000;
        Assert.InRange(list.ChildCount, 3, 8);
        list.ScrollToItem(500, first: true);
        var first = list._children[0];
        Assert.Equal((500, 0), (list.IndexOf(first), list.ChildIndexOfItem(500)));
        Assert.Equal(-1, list.ChildIndexOfItem(3));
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
    public void Taps_select_up_to_the_limit_and_are_heard_afterwards()
    {
        var list = List("GoodsCell");
        list.Flow = ListFlow.Grid;
        list.SelectionMode = SelectionMode.Many;
        list.SelectionLimit = 2;
        list.numItems = 6;
        list.RowTapped.Add(args => log.Add($"{list.IndexOf((UiObject)args.Data!)}:{string.Join("", list.SelectedIndexes())}"));
        foreach (int i in new[] { 4, 1, 3, 4 }) Finger.Tap(list.ChildAt(i));
        Assert.Equal(["4:4", "1:14", "3:14", "4:1"], log);
        list.Select(5);
        list.numItems = 3;
        Assert.Equal([1], list.SelectedIndexes());
        Assert.True(((UiButton)list.ChildAt(1)).selected);
        list.SelectionMode = SelectionMode.One;
        list.ChildAt(2).SimulateClick();
        Assert.Equal(2, list.selectedIndex);
    }

    [Fact]
    public void Rows_can_be_taken_and_given_back_by_hand()
    {
        var list = List("GoodsRow");
        var first = list.AddRow();
        var second = list.InsertRow(0, "Test.GoodsCell");
        Assert.IsType<GoodsCell>(second);
        Assert.Equal(120, first.y);
        list.RemoveRow(first);
        Assert.Same(first, list.AddRow());
        list.FitToRows();
        Assert.Equal(216, list.height);
        second.visible = false;
        list.FitToRows();
        Assert.Equal(96, list.height);
        list.RemoveAllRows();
        list.FitToRows();
        Assert.Equal((0, 0f), (list.ChildCount, list.height));
    }

    [Fact]
    public void A_drag_scrolls_the_list_that_can_go_that_way()
    {
        var outer = List("ChatLine");
        outer.numItems = 20;
        var inner = new UiList { RowLayout = "kit://Test/GoodsCell", Flow = ListFlow.Row };
        inner.MakeScrollable(ScrollDirection.Horizontal);
        Add(inner, 0, 0, 600, 120, (UiComponent)outer.ChildAt(1));
        inner.numItems = 10;
        inner.RowTapped.Add(() => log.Add("tap"));
        Finger.Drag(inner, new(-200, 5));
        Assert.True(inner.scrollPane!.ScrollX > 150 && outer.scrollPane!.ScrollY == 0);
        host.Advance(2000);
        Finger.Drag(inner, new(5, -60), 1000);
        host.Advance(2000);
        Assert.InRange(outer.scrollPane!.ScrollY, 40, 80);
        Finger.Drag(outer, new(0, 900), 100);
        host.Advance(2000);
        Assert.Equal((0f, 0), (outer.scrollPane.ScrollY, log.Count));
        Stage.Wheel(new(100, 400), -1);
        host.Advance(300);
        Assert.Equal(90, outer.scrollPane.ScrollY);
    }

    [Fact]
    public void A_tap_stops_a_list_that_glides_and_counts_once_it_seems_to_stand()
    {
        var list = List("GoodsRow");
        list.numItems = 40;
        list.RowTapped.Add(() => log.Add("tap"));
        foreach (int ms in new[] { 300, 900 })
        {
            Finger.Drag(list, new(0, -100), 300);
            host.Advance(ms);
            Assert.True(list.scrollPane!.IsMoving);
            Finger.Tap(list);
            log.Add($"{ms}");
        }
        Assert.Equal(["300", "tap", "900"], log);
    }
}
