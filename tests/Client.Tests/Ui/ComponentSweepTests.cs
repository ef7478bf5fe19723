using System.Text.RegularExpressions;
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Game;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Checks that apply to all components and pictures of the game, including future ones.</summary>
public sealed class ComponentSweepTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public ComponentSweepTests() => host.Run(GameParts.AddToGameLoaded);

    /// <summary>The addresses of all layouts, which are embedded in the client as resources.</summary>
    private static IEnumerable<string> Addresses =>
        from resource in typeof(UIMgr).Assembly.GetManifestResourceNames()
        let match = Regex.Match(resource, @"^ui/(.+)\.xml$")
        where match.Success
        select "kit://" + match.Groups[1].Value;

    [Fact]
    public void Every_component_is_built_as_its_class_and_drawn_on_each_of_its_pages()
    {
        List<string> faults = [];
        foreach (string address in Addresses)
        {
            host.Run(() => Guard.Run("sweep", () => BuildAndDraw(address)));
            faults.AddRange(host.Log.Errors.Select(error => $"{address}: {error}"));
            host.Log.Clear();
        }
        Assert.Contains(Addresses, address => address.StartsWith("kit://Shop/", StringComparison.Ordinal));
        Assert.True(faults.Count == 0, string.Join(Environment.NewLine, faults));
    }

    private static void BuildAndDraw(string address)
    {
        var component = UiFactory.Current.Create(address);
        if (UiFactory.AddressOfClass(component.GetType()) != address) Log.Error("This class needs its package's binder.");
        UiRoot.Ins.AddChild(component);
        UiStage.Current.Picture(.1f).Dispose();
        // Without events, because a screen that was never opened has no data for its other tabs.
        foreach (var controller in component.Controllers)
            for (int page = 0; page < controller.PageCount; page++) controller.SetSilently(page);
        UiStage.Current.Picture(.1f).Dispose();
        component.Dispose();
    }

    [Fact]
    public void No_element_stays_rotated_when_its_animation_is_stopped()
    {
        int[] stopMs = [50, 130, 270, 450, 1150, 1500];
        List<string> rotated = [];
        foreach (string address in Addresses)
        {
            var component = (UiComponent)host.Run(() => UiRoot.Ins.AddChild(UiFactory.Current.Create(address)));
            string before = Rotations();
            foreach (var animation in component.Transitions)
                foreach (int ms in stopMs)
                {
                    // Without end.
                    host.Run(() => animation.Play(times: -1));
                    host.Advance(ms);
                    host.Run(() => animation.Stop());
                    if (Rotations() != before) rotated.Add($"{address}, {animation.Name}, after {ms} ms");
                }
            host.Run(component.Dispose);

            string Rotations() =>
                string.Join(' ', component._children.Where(static child => child.Rotation % 360 != 0).Select(static child => child.Rotation));
        }
        Assert.True(rotated.Count == 0, string.Join(Environment.NewLine, rotated));
    }

    [Fact]
    public void Every_listed_picture_can_be_drawn()
    {
        string[] missing = host.Run(static () => AssetKeys.Load([]).Of("image")
            .Where(key => !Pictures.Has(key) && !UiFactory.Current.Has("kit://Main/" + key))
            // Some names of heroes have a picture. The screens write the others as text.
            .Where(key => !key.EndsWith("_name", StringComparison.Ordinal))
            .ToArray());
        Assert.True(missing.Length == 0, "There is no picture for " + string.Join(", ", missing));
    }

    [Fact]
    public void A_missing_picture_is_logged_only_once()
    {
        host.Run(static () =>
        {
            // The first picture exists. The other two are the same missing one.
            _ = new UiLoader { Url = "kit://Main/head_hero10001" };
            _ = new UiLoader { Url = "kit://Main/no_such_picture" };
            _ = new UiImage { icon = "no_such_picture" };
        });
        Assert.Contains("no_such_picture", Assert.Single(host.Log.Errors).Message);
    }

    public void Dispose() => host.Dispose();
}
