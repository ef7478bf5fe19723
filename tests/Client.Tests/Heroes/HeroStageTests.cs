/*
 * Runs the client through two independent scenarios. The first prepares levels on the player's
 * account, loads the resonance level into the client, spends a hero as awakening material and
 * reads the level again. The second opens the book on the hero page, selects one card after
 * another and compares the projected bounds of its model with the box of m_actorBtn.
 */
using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The resonance after a hero was spent, and the models of the heroes on the hub's page.</summary>
public sealed class HeroStageTests : PlayerTest
{
    [Fact]
    public void Spending_one_of_the_five_strongest_heroes_lowers_the_resonance_level_immediately()
    {
        const int laozi = 10601, pagodaKing = 10502, awakeningStage = 75;
        var net = NetworkMgr.inst;
        Player.Stage(awakeningStage).Team(level: 100);
        string hero = Player.Hero(laozi, level: 100, star: 6), spent = Player.Hero(pagodaKing, level: 100, star: 5);
        // Leaves exactly five heroes at level 100. The resonance level is that of the fifth strongest hero.
        Player.Change(account =>
        {
            var team = account.Heroes.Where(other => other.level == 100 && other.id != hero && other.id != spent).ToList();
            // Three of these heroes stay at level 100, which makes five together with the awakened
            // hero and the one to be spent.
            foreach (var other in team.Take(2)) account.Hero(other.id).level = 70;
        }).Await(net.getSyncInfo);
        Assert.Equal(100, net.m_syncInfo!.sync_lv);
        Assert.True(Player.Await(() => net.upgradeAwakePoint(hero, point: 0, needUIDs: [spent], needItems: [])));
        // Nothing requests the resonance again here, so upgradeAwakePoint itself has to bring
        // m_syncInfo up to date. Four heroes at level 100 remain, and the fifth strongest now has
        // level 70.
        Assert.Equal(70, net.m_syncInfo!.sync_lv);
    }

    [Fact]
    public void The_model_of_each_hero_fills_the_free_area_and_stays_inside_it()
    {
        var page = OpenHub().m_heroUI;
        Tap("StartUI.m_heroBtn");
        Tap(page.m_bookBtn);
        var area = page.m_actorBtn;
        Assert.True(area.y >= page.m_starRoot.y + page.m_starRoot.height);
        Assert.Equal(CfgMgr.inst.roleCfg.cfgData.Count(static hero => hero.IsHero), page.m_heroList1.numItems);
        for (int i = 0; i < page.m_heroList1.numItems; i++)
        {
            page.m_heroList1.selectedIndex = i;
            page.refreshSelect();
            Wait(200);
            var image = page.m_renderImage!;
            var body = image.model!.Find("Body")!;
            var toParent = image.Projection();
            var corners = body.Get<FigureRenderer>()!.CornersAtRest().Select(corner => toParent(corner * body.Scale * image.model.Scale)).ToList();
            // Takes the smallest and largest X and Y separately: corners (10, 50) and (30, 20)
            // give the box from (10, 20) to (30, 50).
            Vector2 topLeft = corners.Aggregate(Vector2.Min), bottomRight = corners.Aggregate(Vector2.Max);
            // The feet may stand lower than the area.
            bool isInside = topLeft.X >= area.x && bottomRight.X <= area.x + area.width && topLeft.Y >= area.y;
            Assert.True(isInside, $"{image.model.Name} reaches from {topLeft} to {bottomRight}");
            float height = bottomRight.Y - topLeft.Y;
            // Without a minimum height, a tiny model would pass too. In an area 500 high, a model
            // must be higher than 300.
            Assert.True(height > area.height * .6f, $"{image.model.Name} is only {height} high");
        }
    }
}
