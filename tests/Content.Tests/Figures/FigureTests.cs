using Toybox.Config;
using Toybox.Content.Figures;
using Toybox.Content.Icons;
using Toybox.Engine;

namespace Toybox.Content.Tests;

/// <summary>Checks the models of heroes and monsters, and the pictures that are taken of models.</summary>
public class FigureTests
{
    private const float DetailOfSlowComputers = .34f, DetailOfPortraits = 1;

    /// <summary>Takes the place of the game's fighter class, and records the events of the animation. The two fields have the given names.</summary>
    private sealed class Fighter : SceneComponent
    {
        public List<string> Events { get; } = [];
        /// <summary>
        /// Both fields start empty, so the counts checked below show that making the model has
        /// filled them.
        /// </summary>
        public MeshRenderer[] renderers = [];
        public SceneObject[] effects = [];
        public override bool OnClipEvent(string method, int? argument)
        {
            // An event without an argument is noted by its name alone, such as "OnStart", and one
            // with an argument as "OnHit(2)".
            Events.Add(argument == null ? method : $"{method}({argument})");
            return true;
        }
    }

    /// <summary>The keys of all figures. The catalog also has templates for views, whose keys contain a slash, and an empty "heroLight".</summary>
    private static string[] Models() => [.. AssetCatalog.Current.TemplateKeys.Where(key => key != "heroLight" && !key.Contains('/'))];

    [Fact]
    public void Every_model_of_the_asset_list_can_be_made_and_every_template_is_in_the_list()
    {
        using var host = new HeadlessHost();
        string[] made = host.Run(() =>
        {
            FigureTemplates.Register(AssetCatalog.Current);
            return Models();
        });
        Assert.Equal(AssetKeys.Load([]).Of("model").Order(), made.Order());
    }

    [Fact]
    public void Every_model_has_the_parts_that_fights_and_screens_need()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            // Has to come before a model is made, since the model finds its component by this
            // name. Otherwise Get<Fighter> would give null.
            ComponentCatalog.Current.Add<Fighter>("RoleModControl");
            FigureTemplates.Register(AssetCatalog.Current);
            foreach (string key in Models())
            {
                var model = AssetCatalog.Current.Make(key);
                var fighter = model.Get<Fighter>()!;
                Assert.True(model.Children.Count >= 2);
                // The place of the health bar.
                Assert.True(model.Find("Blood")!.Position.Y > 1, key);
                Assert.Single(fighter.renderers);
                // Above, chest, weapon, feet and head.
                Assert.Equal(5, fighter.effects.Length);
                foreach (var clip in ClipTimes.Fighter) Assert.True(model.Get<Animator>()!.Has(clip.Name));
                model.Destroy();
            }
        });
    }

    [Fact]
    public void Animations_call_their_events_at_the_times_that_the_rules_of_a_fight_use()
    {
        using var host = new HeadlessHost();
        var (animator, fighter) = host.Run(() =>
        {
            ComponentCatalog.Current.Add<Fighter>("RoleModControl");
            FigureTemplates.Register(AssetCatalog.Current);
            var model = AssetCatalog.Current.Make("hero10001");
            return (model.Get<Animator>()!, model.Get<Fighter>()!);
        });
        // An animation with three hits.
        host.Run(() => animator.Play("Shoot3"));
        // Hits counts from 0 but the events count from 1, so Hits[1] is the time of OnHit(2). The
        // 5 ms added below take the clock just past it, and the third hit must not have come yet.
        int secondHit = ClipTimes.Find("Shoot3")!.Hits[1];
        host.Advance(secondHit + 5);
        Assert.Equal(["OnStart", "OnHit(1)", "OnHit(2)"], fighter.Events);
        host.Advance(1000);
        Assert.Equal("OnFinish", fighter.Events[^1]);
        Assert.Equal("Wait", animator.State);
        // The flag holds the animator in Death even after the clip has ended, unlike Shoot3, which
        // goes back to Wait by itself. Clearing the flag returns to Wait at once, without any time
        // passing.
        host.Run(() => animator.SetFlag("Death", true));
        host.Advance(3000);
        Assert.Equal(("Death", "OnDeathFinish"), (animator.State, fighter.Events[^1]));
        host.Run(() => animator.SetFlag("Death", false));
        Assert.Equal("Wait", animator.State);
    }

    [Fact]
    public void All_meshes_are_valid_and_have_few_enough_vertices()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            foreach (var model in FigureTemplates.Models)
            {
                // Each model is built at both levels of detail, since a mesh that is valid at one
                // may break or grow too large at the other.
                Check(model.Name, model.At(DetailOfSlowComputers), mostVertices: 3200);
                Check(model.Name, model.At(DetailOfPortraits), mostVertices: 12000);
            }
        });
        host.Run(() => Photographs.Register(PhotoBook.Current));
        // The limit of 6000 holds for each part of a picture, not for their sum.
        foreach (string name in Photographs.IconNames)
            foreach (var part in host.Run(() => PhotoBook.Current.Find(name)!.Model())) Check(name, part.Mesh, mostVertices: 6000);
    }

    private static void Check(string name, MeshData mesh, int mostVertices)
    {
        Assert.InRange(mesh.Vertices.Length, 24, mostVertices);
        // Triangles hold indices into Vertices, so the highest one allowed is the length minus 1.
        Assert.All(mesh.Triangles, corner => Assert.InRange(corner, 0, mesh.Vertices.Length - 1));
        foreach (var vertex in mesh.Vertices)
        {
            Assert.True(float.IsFinite(vertex.Position.Length()), name);
            // A normal of length 0 fails here, and so does NaN, because comparing with NaN is
            // false.
            Assert.True(MathF.Abs(vertex.Normal.Length() - 1) < .01f, $"{name} has a vertex whose normal isn't 1 long.");
            Assert.InRange(vertex.Joint, 0, Rig.MaxJoints - 1);
        }
    }

    [Fact]
    public void Every_picture_in_the_asset_list_that_shows_a_model_can_be_rendered()
    {
        using var host = new HeadlessHost();
        host.Run(() => Photographs.Register(PhotoBook.Current));
        var keys = AssetKeys.Load([]);
        string[] prefixes = ["item_", "equip_", "rune1", "rune6", "skill_", "head_", "card_", "pic_boss", "icon_hero"];
        // The icons of these currencies are drawn by the theme.
        string[] drawnIcons = ["item_gold", "item_gem", "item_friend", "item_heropoint", "item_arena", "item_club"];
        // The currencies must be taken out by name, as "item_gold" would match the prefix "item_".
        // A key that ends in "_name" is left out even if its prefix matches, and one that ends in
        // "_draw" needs no prefix.
        var rendered = keys.Of("image").Except(drawnIcons)
            .Where(key => !key.EndsWith("_name") && (prefixes.Any(key.StartsWith) || key.EndsWith("_draw")));
        var missing = rendered.Where(key => host.Run(() => PhotoBook.Current.Find(key)) == null);
        // Comparing text instead of a count makes a failure show the missing keys. The query runs
        // only here, while the host is still open.
        Assert.Equal("", string.Join(" ", missing));
    }
}
