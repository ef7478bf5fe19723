using Toybox.Config;
using Toybox.Content.Figures;
using Toybox.Content.Icons;
using Toybox.Engine;

namespace Toybox.Content.Tests;

public class FigureTests
{
    /// <summary>A stand-in for the game's fighter class that records the events of the animation.</summary>
    private sealed class Fighter : SceneComponent
    {
        public List<string> Heard { get; } = [];
        public MeshRenderer[] renderers = [];
        public SceneObject[] effects = [];
        public override bool OnClipEvent(string method, int? argument)
        {
            Heard.Add(argument == null ? method : $"{method}({argument})");
            return true;
        }
    }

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
    public void A_model_has_what_fights_and_screens_look_for()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            ComponentCatalog.Current.Add<Fighter>("RoleModControl");
            FigureTemplates.Register(AssetCatalog.Current);
            foreach (string key in Models())
            {
                var model = AssetCatalog.Current.Make(key);
                var fighter = model.Get<Fighter>()!;
                Assert.True(model.Children.Count >= 2);
                Assert.True(model.Find("Blood")!.Position.Y > 1, key);
                Assert.Single(fighter.renderers);
                Assert.Equal(5, fighter.effects.Length);
                foreach (var clip in ClipTimes.Fighter) Assert.True(model.Get<Animator>()!.Has(clip.Name));
                model.Destroy();
            }
        });
    }

    [Fact]
    public void Clips_call_their_events_at_the_times_that_the_rules_count_with()
    {
        using var host = new HeadlessHost();
        var (animator, fighter) = host.Run(() =>
        {
            ComponentCatalog.Current.Add<Fighter>("RoleModControl");
            FigureTemplates.Register(AssetCatalog.Current);
            var model = AssetCatalog.Current.Make("hero10001");
            return (model.Get<Animator>()!, model.Get<Fighter>()!);
        });
        host.Run(() => animator.Play("Shoot3"));
        host.Advance(ClipTimes.Find("Shoot3")!.Hits[1] + 5);
        Assert.Equal(["OnStart", "OnHit(1)", "OnHit(2)"], fighter.Heard);
        host.Advance(1000);
        Assert.Equal("OnFinish", fighter.Heard[^1]);
        Assert.Equal("Wait", animator.State);
        host.Run(() => animator.SetFlag("Death", true));
        host.Advance(3000);
        Assert.Equal(("Death", "OnDeathFinish"), (animator.State, fighter.Heard[^1]));
        host.Run(() => animator.SetFlag("Death", false));
        Assert.Equal("Wait", animator.State);
    }

    [Fact]
    public void All_meshes_are_sound_and_light_enough_for_their_use()
    {
        using var host = new HeadlessHost();
        host.Run(() =>
        {
            foreach (var model in FigureTemplates.Models)
            {
                Check(model.Name, model.At(.34f), 3200);
                Check(model.Name, model.At(1), 12000);
            }
        });
        host.Run(() => Photographs.Register(PhotoBook.Current));
        foreach (string name in Photographs.IconNames)
            foreach (var part in host.Run(() => PhotoBook.Current.Find(name)!.Model())) Check(name, part.Mesh, 6000);
    }

    private static void Check(string name, MeshData mesh, int most)
    {
        Assert.InRange(mesh.Vertices.Length, 24, most);
        Assert.All(mesh.Triangles, corner => Assert.InRange(corner, 0, mesh.Vertices.Length - 1));
        foreach (var vertex in mesh.Vertices)
        {
            Assert.True(float.IsFinite(vertex.Position.Length()), name);
            Assert.True(MathF.Abs(vertex.Normal.Length() - 1) < .01f, $"{name} has a corner without a normal.");
            Assert.InRange(vertex.Joint, 0, Rig.MaxJoints - 1);
        }
    }

    [Fact]
    public void Every_picture_that_is_a_photograph_can_be_taken()
    {
        using var host = new HeadlessHost();
        host.Run(() => Photographs.Register(PhotoBook.Current));
        var keys = AssetKeys.Load([]);
        string[] things = ["item_", "equip_", "rune1", "rune6", "skill_", "head_", "card_", "pic_boss", "icon_hero"];
        // These currencies are the theme's flat icons.
        string[] flat = ["item_gold", "item_gem", "item_friend", "item_heropoint", "item_arena", "item_club"];
        var missing = keys.Of("image").Except(flat).Where(key => !key.EndsWith("_name"))
            .Where(key => things.Any(key.StartsWith) || key.EndsWith("_draw")).Where(key => host.Run(() => PhotoBook.Current.Find(key)) == null);
        Assert.Equal("", string.Join(" ", missing));
    }
}
