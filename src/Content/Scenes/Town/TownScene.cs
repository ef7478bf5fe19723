using Toybox.Content.Kit;
using Toybox.Content.Scenes.Battlefields;
using Toybox.Content.Scenes.Reveal;
using static Toybox.Content.Scenes.SceneParts;

namespace Toybox.Content.Scenes.Town;

/// <summary>
/// The town: two floating islands with nine buildings, the camera that flies between them, and the scene controller "StartMgr". Many names
/// here are given: the controller gets its objects by the names of its members, and screens find others by the names of the objects.
/// </summary>
public static class TownScene
{
    public const string Key = "Menu";

    /// <summary>Builds the town step by step, and returns the progress from 0 to 1 after each step.</summary>
    public static IEnumerable<float> Build(Scene _)
    {
        var top = new SceneObject("StartMgr");
        var town = new SceneObject("MenuNode", top);
        SceneObject west = new("West", town), east = new("East", town);
        // The members of the scene controller, by name.
        var members = new List<(string, object?)> { ("MenuNode", town) };

        // The ground has no dark outlines ("ink").
        AddMesh("Ground", west, Districts.West, ink: false);
        AddMesh("Garden", west, Districts.WestGarden);
        yield return .1f;
        AddMesh("Ground", east, Districts.EastSide, ink: false);
        AddMesh("Garden", east, Districts.EastGarden);
        yield return .2f;
        AddMesh("Bridge", town, Districts.Bridge);
        AddSky(town);
        yield return .35f;
        var gifts = BuildNow("gifts", GiftPile.Build);
        for (int i = 0; i < Building.All.Length; i++)
        {
            var house = Building.All[i];
            // Districts.East is a number: the x coordinate of the eastern area. The western one is at 0.
            bool isInWest = house.At.X < Districts.East / 2;
            members.AddRange(AddHouse(house, isInWest ? west : east, gifts));
            yield return .4f + .05f * i;
        }
        // After the buildings, because some effects belong to them.
        TownLife.AddWest(west);
        yield return .92f;
        TownLife.AddEast(east);
        var rig = TownEye.Make(top, west, east);
        var summonHall = Building.All[0];
        var portal = Vector3.Transform(SummonHall.PortalAt, summonHall.Place);
        // Added last, because its members are the objects above. The rig's only child is the camera.
        top.Add("StartMgr", [("cameraAni", rig), ("mainCamera", rig.Children[0]), .. members, .. SummonLights.Add(top, portal)]);
    }

    /// <summary>The clouds, and the islands in the distance.</summary>
    private static void AddSky(SceneObject town)
    {
        MeshModel[] shapes = [.. Enumerable.Range(0, 4)
            .Select(static i => BuildNow("cloud", detail => Mesh(b => Land.Cloud(b, default, size: 1, seed: i), detail)))];
        foreach (var (number, (at, size)) in Districts.Clouds().Index())
        {
            float phase = number * 1.3f;
            new SceneObject("Cloud", town) { Position = at, Scale = new(size) }.Add(new MeshRenderer(shapes[number % shapes.Length])
            {
                Ink = false, Motion = time => Place.Move(.35f * MathF.Sin(time * .11f + phase), .04f * MathF.Sin(time * .4f + phase), 0),
            });
        }
        var far = BuildNow("far island", Districts.FarIsland);
        foreach (var (at, size) in Districts.FarIslands)
            new SceneObject("FarIsland", town) { Position = at, Scale = new(size) }.Add(new MeshRenderer(far) { Ink = false });
    }

    /// <summary>Factors on the colours of the gifts that stand in the place of locked buildings.</summary>
    private static readonly Vector4[] GiftPapers = [new(1, 1, 1, 1), new(1, .74f, .78f, 1), new(.72f, 1.05f, .9f, 1), new(1.2f, .9f, .62f, 1)];

    /// <summary>
    /// Adds a building, with a pile of gifts that replaces it while it is locked. Returns members of the scene controller; the objects are made
    /// while the caller reads them.
    /// </summary>
    private static IEnumerable<(string, object?)> AddHouse(Building house, SceneObject area, MeshModel gifts)
    {
        var node = new SceneObject(house.Node ?? house.Label, area)
        {
            Position = house.At, Scale = new(house.Size),
            Angles = new(0, house.Turn * 180 / MathF.PI, 0)
        };
        node.Add(new MeshRenderer(BuildNow(node.Name, detail => Mesh(house.Add, detail))) { CastsShadow = true, TakesShadow = true });
        AddTapArea(house.Button, node, house.Reach);
        // The label belongs to the area, not to the house, so that it stays while the house is locked and hidden.
        var label = new SceneObject(house.Label, area) { Position = Vector3.Transform(house.Emblem, house.Place) };
        yield return (house.Label, label);
        // Houses without a node can't be locked.
        if (house.Node != null)
        {
            var locked = new SceneObject(house.Node + "Locked", area) { Position = house.At, Active = false };
            // The length of the name serves as a number that differs between houses.
            var paper = GiftPapers[house.Node.Length % GiftPapers.Length];
            locked.Add(new MeshRenderer(gifts) { CastsShadow = true, TakesShadow = true, Material = new Material().With(Material.Color, paper) });
            AddTapArea(house.Button, locked, reach: new(1.6f, 2.4f, 1.4f));
            node.Add(new InactiveReplacement(locked));
            yield return (house.Node, node);
        }
        foreach (var part in AddMovingParts(house, node)) yield return part;
    }

    /// <summary>The parts of a house that move by themselves. Returns members of the scene controller.</summary>
    private static IEnumerable<(string, object?)> AddMovingParts(Building house, SceneObject node)
    {
        switch (house.Label)
        {
            case "zhBtn": // The summon hall.
                node.Add(new CloseUp());
                AddMovingPart("Portal", node, SummonHall.PortalAt, SummonHall.Portal, static time => Place.Roll(time * .7f), ink: false);
                break;
            case "yxczBtn": // The hero hall.
                foreach (int side in Details.BothSides) AddFlag(node, new(2.05f * side, .3f, 1.55f), height: 2.1f, 0xF2574A);
                break;
            case "bgmBtn": // The music stand.
                foreach (var part in AddDancingColumns(node)) yield return part;
                break;
            case "jjcBtn": // The arena: flags on its wall and beside its gate.
                for (int i = 0; i < 6; i++)
                    AddFlag(node, Details.OnCircle(-.35f - i * (MathF.PI - .7f) / 5, 3, 1.9f), height: .95f, i % 2 == 0 ? 0xF2574A : 0x3F86E8);
                foreach (int side in Details.BothSides) AddFlag(node, new(1.35f * side, 1.85f, 2.75f), height: 1, 0xFFC93F);
                TownLife.AddDuel(node);
                break;
            case "wjjqBtn": // The high tower.
                AddMovingPart("Lift", node, default, HighTower.Lift, HighTower.LiftAt);
                break;
            case "mxtzBtn": // The balloon dock.
                AddMovingPart("Balloon", node, new(0, 1.42f, -.1f), BalloonDock.Balloon, BalloonDock.Sway).Scale = new(.9f);
                AddFlag(node, new(1.15f, 1, -.95f), height: 1.1f, 0xFFB83C);
                break;
            case "wgBtn": // The resonance hall.
                node.Add(new CloseUp());
                AddMovingPart("Crystal", node, new(0, 2.05f, 0), ResonanceHall.Crystal,
                    static time => Place.Yaw(time * .5f) * Place.Move(0, .08f * MathF.Sin(time * 1.4f), 0));
                // The places of the heroes in front of the hall: three in the first row, two behind them on the step.
                (float X, float Z)[] places = [(0, 1.95f), (-.95f, 1.75f), (.95f, 1.75f), (-.46f, .55f), (.46f, .55f)];
                for (int i = 0; i < places.Length; i++)
                {
                    float height = i < 3 ? .26f : .47f;
                    string name = $"syncTop{i + 1}";
                    yield return (name, new SceneObject(name, node) { Position = new(places[i].X, height, places[i].Z), Scale = new(.4f) });
                }
                // For the star of light that shows a super resonance.
                yield return ("syncTopMax", new SceneObject("syncTopMax", node) { Position = new(0, .46f, .6f) });
                break;
        }
    }

    /// <summary>Four columns that follow the music, and notes that float above. The game sets the height of each column in its material.</summary>
    private static IEnumerable<(string, object?)> AddDancingColumns(SceneObject node)
    {
        Rgba[] colors = [0xFF7A9A, 0xFFC93F, 0x6AD86A, 0x5AB4F0];
        for (int i = 0; i < colors.Length; i++)
        {
            var column = new SceneObject($"DJ{i + 1}", node) { Position = new(-.54f + i * .36f, .36f, 1.02f) };
            var material = new Material().With("_MusicSlide", 0f).With("_MusicMax", 0f);
            var color = colors[i];
            column.Add(new MeshRenderer(BuildNow(column.Name, detail => MusicStand.Column(color, detail)))
            {
                Material = material, Motion = _ =>
                {
                    float loudness = MathF.Max(material.GetFloat("_MusicSlide"), .6f * material.GetFloat("_MusicMax"));
                    return Place.Size(1, .12f + .75f * loudness, 1);
                },
            });
            yield return (column.Name, column);
        }
        (Vector3 At, float Size, Rgba Color, float Phase)[] notes =
            [(new(1.15f, 1.75f, .3f), 1.1f, 0x5AB4F0, 0), (new(.65f, 2.65f, .1f), .9f, 0xF28AE0, 2), (new(-1.25f, 2.3f, .4f), .85f, 0x6AD86A, 4)];
        foreach (var (at, size, color, phase) in notes)
            AddMovingPart("Note", node, at, detail => MusicStand.Note(color, detail),
                time => Place.Roll(.18f * MathF.Sin(time * 2 + phase)) * Place.Move(0, .12f * MathF.Sin(time * 2.6f + phase), 0)).Scale = new(size);
    }

    private static void AddFlag(SceneObject parent, Vector3 at, float height, Rgba color)
    {
        float phase = at.X * 1.7f + at.Z;
        AddMovingPart("Flag", parent, at, detail => Mesh(b => Growths.Flag(b, height, color, size: 1), detail),
            time => Place.Yaw(.30f * MathF.Sin(time * 1.9f + phase) + .10f * MathF.Sin(time * 5 + phase)));
    }

    private static SceneObject AddMovingPart(string name, SceneObject parent, Vector3 at, Func<float, MeshData> build,
        Func<float, Matrix4x4> motion, bool ink = true)
    {
        var part = new SceneObject(name, parent) { Position = at };
        part.Add(new MeshRenderer(BuildNow(name, build)) { Motion = motion, Ink = ink });
        return part;
    }

    private static void AddMesh(string name, SceneObject parent, Func<float, MeshData> build, bool ink = true) =>
        new SceneObject(name, parent).Add(new MeshRenderer(BuildNow(name, build)) { CastsShadow = true, TakesShadow = true, Ink = ink });

    /// <param name="reach">Half the width, the whole height, and half the depth.</param>
    private static void AddTapArea(string name, SceneObject parent, Vector3 reach) =>
        new SceneObject(name, parent).Add(new BoxCollider { Center = new(0, reach.Y / 2, 0), Size = reach * new Vector3(2, 1, 2) });

    private static MeshData Mesh(Action<MeshBuilder> add, float detail)
    {
        var b = new MeshBuilder(detail);
        add(b);
        return b.Build();
    }
}
