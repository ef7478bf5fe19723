using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

public sealed class HeroStageTests : PlayerTest
{
    [Fact]
    public void Spending_a_leader_on_an_awakening_lowers_the_resonance_at_once()
    {
        var net = NetworkMgr.inst;
        Player.Stage(75).Team(100);
        string hero = Player.Hero(10601, level: 100, star: 6), spent = Player.Hero(10502, level: 100, star: 5);
        Player.Change(account =>
        {
            foreach (var other in account.Heroes.Where(other => other.level == 100 && other.id != hero && other.id != spent).Take(2).ToList())
                account.Hero(other.id).level = 70;
        }).Await(net.getSyncInfo);
        Assert.Equal(100, net.m_syncInfo!.sync_lv);
        Assert.True(Player.Await(() => net.upgradeAwakePoint(hero, 0, [spent], [])));
        Assert.Equal(70, net.m_syncInfo!.sync_lv);
    }

    [Fact]
    public void Every_hero_fills_the_room_between_name_buttons_and_stats_and_stays_inside_it()
    {
        var page = OpenHub().m_heroUI;
        Tap("StartUI.m_heroBtn");
        Tap(page.m_bookBtn);
        var room = page.m_actorBtn;
        Assert.True(room.y >= page.m_starRoot.y + page.m_starRoot.height);
        Assert.Equal(CfgMgr.inst.roleCfg.cfgData.Count(static hero => hero.IsHero), page.m_heroList1.numItems);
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
