using Test;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// Controllers, transitions and anchors of layouts. The tested layouts are in tests/Scenes/ui/Test; the expected texts, positions and times come
/// from there.
/// </summary>
public sealed class PageTests : ToolkitTest
{
    // How much higher the highest canvas is than the lowest.
    private const float ExtraHeight = 1660 - 1280;

    private readonly GoodsRow row;

    public PageTests() => row = GoodsRow.CreateInstance();

    [Fact]
    public void All_elements_show_the_new_page_before_the_event_is_raised()
    {
        row.m_state.Changed.Add(() => log.Add($"{row.m_state.SelectedPage} {row.m_get.title}"));
        row.m_state.SelectedPage = "ready";
        // Already selected, so no event is raised.
        row.m_state.selectedIndex = 1;
        // These pages don't exist.
        row.m_state.SelectedPage = "nonsense";
        row.m_state.selectedIndex = 9;
        // This handler returns to the first page, "go", at once.
        row.m_state.Changed.Add(() => row.m_state.selectedIndex = 0);
        row.m_state.SelectedPage = "done";
        Assert.Equal(["ready 领取", "done 已领取", "go 前往"], log);
        Assert.Equal(("button.secondary", false), (row.m_get.Style, row.m_get.greyed));
        Assert.Equal(2, host.Log.Errors.Count());
        Assert.All(host.Log.Errors, error => Assert.Contains("has no page", error.Message));
        host.Log.Clear();
    }

    [Fact]
    public void A_value_set_by_code_belongs_to_the_current_page()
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
    public void Elements_follow_the_size_of_the_component_on_all_pages()
    {
        var motionPage = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        var fitPage = Add(FitPage.CreateInstance(), 0, 0, 720, 1280);
        float listHeight = fitPage.m_list.height, tabsTop = fitPage.m_tabs.y;
        motionPage.height += ExtraHeight;
        fitPage.height += ExtraHeight;
        Assert.Equal((listHeight + ExtraHeight, tabsTop + ExtraHeight), (fitPage.m_list.height, fitPage.m_tabs.y));

        // Here, a panel without a name is two elements before "level". Its group stays at the bottom.
        var growthPage = Add(GrowthPage.CreateInstance(), 0, 0, 720, 1280);
        var panel = growthPage.ChildAt(growthPage.IndexOfChild(growthPage.m_level) - 2);
        var (panelTop, panelHeight) = (panel.y, panel.height);
        const float GroupTop = 712, TopInGroup = 88;
        growthPage.height += ExtraHeight;
        Assert.Equal((panelTop + ExtraHeight, panelHeight), (panel.y, panel.height));
        Assert.Equal(GroupTop + ExtraHeight + TopInGroup, growthPage.m_hp.y);

        // This icon is in the upper left corner of its group, and has moved with it.
        Assert.Equal(motionPage.m_prize.Position, motionPage.m_mark.Position);
        // The block moves gradually to its position on the page "open", even if it was still moving back.
        motionPage.m_step.SelectedPage = "open";
        host.Advance(300);
        Assert.Equal(new(500, 560), motionPage.m_block.Position);
        foreach (double pause in new[] { 50, 0 })
        {
            motionPage.m_step.SelectedPage = "closed";
            host.Advance(pause);
            motionPage.m_step.SelectedPage = "open";
            host.Advance(300);
            Assert.Equal(new(500, 560), motionPage.m_block.Position);
        }
    }

    [Fact]
    public void A_window_stays_in_the_middle_when_the_canvas_grows()
    {
        var window = new UiWindow { Content = Add(new UiComponent(), width: 720, height: 1040) };
        window.Show();
        GameScreen.Current.Resize(720, 1660);
        Assert.Equal(new(0, (1660 - 1040) / 2), window.Position);
    }

    [Fact]
    public void A_transition_can_be_delayed_repeated_and_stopped_and_calls_back()
    {
        var page = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        page.m_prize.alpha = .5f;
        page.m_drop.OnMark("landed", () => log.Add("landed"));
        page.m_drop.Play(times: 2, delay: .5, () => log.Add("over"));
        host.Advance(400);
        Assert.Equal(.5f, page.m_prize.alpha);
        // The delay and two rounds of .8 seconds take 2.1 seconds.
        host.Advance(1950);
        Assert.Equal(["landed", "landed", "over"], log);
        Assert.Equal((300f, 1f, "open"), (page.m_prize.y, page.m_prize.alpha, page.m_step.SelectedPage));

        log.Clear();
        page.m_drop.Play(() => log.Add("over"));
        host.Advance(100);
        // Stops in the final state, but without calling back.
        page.m_drop.Stop();
        Assert.Equal((300f, false), (page.m_prize.y, page.m_drop.IsPlaying));

        // With game time, it doesn't move while the game is paused.
        page.m_drop.UsesGameTime = true;
        host.Clock.TimeScale = 0;
        page.m_drop.Play(() => log.Add("over"));
        host.Advance(2000);
        Assert.True(page.m_drop.IsPlaying);
        host.Clock.TimeScale = 4;
        // .6 seconds of game time; the mark "landed" is at .4.
        host.Advance(150);
        Assert.Equal(["landed"], log);
        page.m_drop.Stop(showsEnd: true, callsBack: true);
        Assert.Equal(["landed", "over"], log);
    }

    [Theory]
    [InlineData(3, true)]
    [InlineData(-1, false)]
    public void A_transition_without_a_duration_ends_at_once_unless_it_is_endless(int times, bool ends)
    {
        new Transition(row, "empty", []).Play(times, onComplete: () => log.Add("over"));
        host.Advance(50);
        Assert.Equal(ends ? ["over"] : [], log);
    }

    [Fact]
    public void An_automatic_transition_restores_its_element_when_the_page_is_closed()
    {
        var page = Add(MotionPage.CreateInstance(), 0, 0, 720, 1280);
        var (position, scale) = (page.m_play.Position, page.m_play.scale);
        // The page is open for different times, so the transition is interrupted at different points.
        foreach (double milliseconds in (double[])[130, 410, 1700, 250])
        {
            host.Advance(milliseconds);
            Assert.NotEqual((position, scale), (page.m_play.Position, page.m_play.scale));
            // The button is centred, so it moves by half of what the page grows. The transition moves it by at most 8.
            page.width += 100;
            position.X += 50;
            host.Advance(20);
            Assert.InRange(page.m_play.x, position.X, position.X + 8);
            page.RemoveFromParent();
            Assert.Equal((position, scale), (page.m_play.Position, page.m_play.scale));
            Root.AddChild(page);
        }
    }

    private sealed class SpecialCell : GoodsCell;

    [Fact]
    public void The_class_registered_last_is_used_everywhere()
    {
        UiFactory.Current.Register(GoodsCell.URL, () => new SpecialCell());
        Assert.IsType<SpecialCell>(GoodsCell.CreateInstance());
        var page = ListPage.CreateInstance();
        page.m_cells.numItems = 2;
        Assert.IsType<SpecialCell>(page.m_cells.ChildAt(1));
        Assert.IsType<GoodsCell>(UiFactory.Current.CreateAs<GoodsCell>(GoodsCell.URL));
        Assert.Equal((GoodsCell.URL, null), (UiFactory.Current.FindAddress("Test", "GoodsCell"), UiFactory.Current.FindAddress("Test", "Nothing")));
        Assert.Throws<InvalidOperationException>(() => UiFactory.Current.AddPackage("Nothing"));
    }
}
