using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class HeroStageTests : PlayerTest
{
    [Fact]
    public void Every_hero_fills_the_room_between_name_buttons_and_stats_and_stays_inside_it()
    {
        var page = OpenHub().m_heroUI;
        Tap("StartUI.m_heroBtn");
        Tap(page.m_bookBtn);
        var room = page.m_actorBtn;
        Assert.True(room.y >= page.m_starRoot.y + page.m_starRoot.height);
        Assert.Equal(40, page.m_heroList1.numItems);
        for (int i = 0; i < page.m_heroList1.numItems; i++)
        {
            page.m_heroList1.selectedIndex = i;
            page.refreshSelect();
            Wait(200);
            var image = page.m_renderImage!;
            var body = image.model!.Find("Body")!;
            var project = image.Projection();
            var corners = body.Get<FigureRenderer>()!.CornersAtRest().Select(corner => project(corner * body.Scale * image.model.Scale)).ToList();
            var (low, high) = (corners.Aggregate(Vector2.Min), corners.Aggregate(Vector2.Max));
            Assert.True(low.X >= room.x && high.X <= room.x + room.width && low.Y >= room.y, $"{image.model.Name} reaches from {low} to {high}");
            Assert.True(high.Y - low.Y > room.height * .6f, $"{image.model.Name} is only {high.Y - low.Y} high");
        }
    }
}
