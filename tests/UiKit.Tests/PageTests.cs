using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class PageTests : ToolkitTest
{
    private readonly GoodsRow row;

    public PageTests() => row = GoodsRow.CreateInstance();

    [Fact]
    public void A_page_is_shown_before_anybody_hears_of_it()
    {
        row.m_state.Changed.Add(() => log.Add($"{row.m_state.SelectedPage} {row.m_get.title}"));
        row.m_state.SelectedPage = "ready";
        row.m_state.selectedIndex = 1;
        row.m_state.SelectedPage = "nonsense";
        row.m_state.selectedIndex = 9;
        row.m_state.Changed.Add(() => row.m_state.selectedIndex = 0);
        row.m_state.SelectedPage = "done";
        Assert.Equal(["ready 领取", "done 已领取", "go 前往"], log);
        Assert.Equal(("button.secondary", false), (row.m_get.Style, row.m_get.greyed));
        Assert.Equal(2, host.Log.Errors.Count());
        Assert.All(host.Log.Errors, error => Assert.Contains("has no page", error.Message));
        host.Log.Clear();
    }

    [Fact]
    public void What_code_changes_holds_for_the_page_it_was_changed_on()
    {
        row.m_get.title = "去看看";
        row.m_state.SelectedPage = "ready";
        row.m_get.title = "拿走";
        row.m_state.SelectedPage = "go";
        Assert.Equal("去看看", row.m_get.title);
        row.m_state.SelectedPage = "ready";
        Assert.Equal("拿走", row.m_get.title);
    }

    [Fact]
    public void Places_on_pages_follow_the_size_of_the_component()
    {
        var page = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        var fit = Add(FitPage.CreateInstance(), 0, 0, 720, 1280);
        float list = fit.m_list.height, tabs = fit.m_tabs.y;
        page.height = fit.height = 1660;
        Assert.Equal((list + 380, tabs + 380), (fit.m_list.height, fit.m_tabs.y));
        var growth = Add(GrowthPage.CreateInstance(), 0, 0, 720, 1280);
        var panel = growth.ChildAt(growth.IndexOfChild(growth.m_level) - 2);
        var (top, high) = (panel.y, panel.height);
        growth.height = 1660;
        Assert.Equal((top + 380, high, 712f + 380 + 88), (panel.y, panel.height, growth.m_hp.y));

        Assert.Equal(page.m_prize.Position, page.m_mark.Position);
        page.m_step.SelectedPage = "open";
        host.Advance(300);
        Assert.Equal(new(500, 560), page.m_block.Position);
        page.m_step.SelectedPage = "closed";
        host.Advance(50);
        page.m_step.SelectedPage = "open";
        host.Advance(300);
        Assert.Equal(new(500, 560), page.m_block.Position);
    }

    [Fact]
    public void A_window_stays_in_the_middle_when_the_canvas_grows()
    {
        var window = new UiWindow { Content = Add(new UiComponent(), width: 720, height: 1040) };
        window.Show();
        GameScreen.Current.Resize(720, 1660);
        Assert.Equal(new(0, 310), window.Position);
    }

    [Fact]
    public void A_motion_waits_repeats_calls_back_and_can_be_stopped()
    {
        var page = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        page.m_prize.alpha = .5f;
        page.m_drop.OnMark("landed", () => log.Add("landed"));
        page.m_drop.Play(2, .5, () => log.Add("over"));
        host.Advance(400);
        Assert.Equal(.5f, page.m_prize.alpha);
        host.Advance(1950);
        Assert.Equal(["landed", "landed", "over"], log);
        Assert.Equal((300f, 1f, "open"), (page.m_prize.y, page.m_prize.alpha, page.m_step.SelectedPage));

        log.Clear();
        page.m_drop.Play(() => log.Add("over"));
        host.Advance(100);
        page.m_drop.Stop();
        Assert.Equal((300f, false), (page.m_prize.y, page.m_drop.IsPlaying));
        page.m_drop.UsesGameTime = true;
        host.Clock.TimeScale = 0;
        page.m_drop.Play(() => log.Add("over"));
        host.Advance(2000);
        Assert.True(page.m_drop.IsPlaying);
        host.Clock.TimeScale = 4;
        host.Advance(210);
        page.m_drop.Stop(true, true);
        Assert.Equal(["landed", "over"], log);
    }

    [Fact]
    public void A_motion_that_plays_by_itself_leaves_its_element_in_its_place()
    {
        var page = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        var (place, size) = (page.m_play.Position, page.m_play.scale);
        foreach (double visit in (double[])[130, 410, 1700, 250])
        {
            host.Advance(visit);
            Assert.NotEqual((place, size), (page.m_play.Position, page.m_play.scale));
            page.width += 100;
            place.X += 50;
            host.Advance(20);
            Assert.InRange(page.m_play.x, place.X, place.X + 8);
            page.RemoveFromParent();
            Assert.Equal((place, size), (page.m_play.Position, page.m_play.scale));
            Root.AddChild(page);
        }
    }

    private sealed class Special : GoodsCell;

    [Fact]
    public void The_class_registered_last_is_built_everywhere()
    {
        UiFactory.Current.Register(GoodsCell.URL, () => new Special());
        Assert.IsType<Special>(GoodsCell.CreateInstance());
        var page = ListPage.CreateInstance();
        page.m_cells.numItems = 2;
        Assert.IsType<Special>(page.m_cells.ChildAt(1));
        Assert.IsType<GoodsCell>(UiFactory.Current.CreateAs<GoodsCell>(GoodsCell.URL));
        Assert.Equal((GoodsCell.URL, null), (UiFactory.Current.FindAddress("Test", "GoodsCell"), UiFactory.Current.FindAddress("Test", "Nothing")));
        Assert.Throws<InvalidOperationException>(() => UiFactory.Current.AddPackage("Nothing"));
    }
}
