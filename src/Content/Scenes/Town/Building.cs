using Toybox.Content.Kit;

namespace Toybox.Content.Scenes.Town;

/// <summary>
/// A building of the town with its place and its camera flight. All positions except <see cref="At"/> are relative to the building.
/// </summary>
/// <param name="Button">The name of the object that receives taps.</param>
/// <param name="Label">
/// The scene controller's member for the position of the building's label. The names are Chinese abbreviations, such as jjc for 竞技场 (arena).
/// </param>
/// <param name="At">Its position in the town.</param>
/// <param name="Turn">In radians.</param>
/// <param name="Add">Adds its mesh.</param>
internal sealed record Building(string Button, string Label, Vector3 At, float Size, float Turn, Action<MeshBuilder> Add)
{
    /// <summary>The scene controller's member for the whole building; null if the building can't be locked.</summary>
    public string? Node { get; init; }

    /// <summary>The position of its label.</summary>
    public required Vector3 Emblem { get; init; }

    /// <summary>The area that can be tapped: half its width, its whole height, and half its depth.</summary>
    public required Vector3 Reach { get; init; }

    /// <summary>
    /// The camera's flight to the building: the animator's state ("Ato..." starts in the west, "Bto..." in the east), its duration, the point
    /// that the camera looks at in the end, and its distance from there.
    /// </summary>
    public (string State, double Seconds, Vector3 Target, float Distance)? Flight { get; init; }

    /// <summary>The summon hall must stay the first one, because the town's scene takes it by its index.</summary>
    public static readonly Building[] All =
    [
        new("UI_Button_ck", "zhBtn", new(0, 1.7f, -6.9f), Size: 1.12f, Turn: 0, SummonHall.Add)
        {
            Emblem = new(0, 4.0f, 0), Reach = new(2.3f, 4.6f, 1.6f), Flight = ("Ato1", .5, new(0, 1.55f, 0), 15.5f),
        },
        new("UI_Button_sd", "sdBtn", new(-3.35f, .85f, -1.7f), Size: 1.02f, Turn: .22f, ShopHouse.Add)
        {
            Node = "Shop", Emblem = new(0, 3.5f, 0), Reach = new(1.9f, 4.1f, 1.4f), Flight = ("Ato2", .75, new(0, 1.3f, 0), 11),
        },
        new("UI_Button_yxcz", "yxczBtn", new(3.25f, .85f, -1.9f), Size: .98f, Turn: -.22f, HeroHall.Add)
        {
            Emblem = new(0, 4.2f, 0), Reach = new(2.3f, 4.9f, 1.7f), Flight = ("Ato3", .75, new(0, 1.8f, 0), 11),
        },
        new("UI_Button_sqgf", "sqgfBtn", new(3.35f, 0, 4.9f), Size: 1.05f, Turn: -.25f, BeastWorkshop.Add)
        {
            Node = "WorkShop", Emblem = new(0, 2.9f, 0), Reach = new(1.9f, 3.3f, 1.5f), Flight = ("Ato4", .75, new(0, 1.2f, 0), 11),
        },
        new("UI_Button_Bgm", "bgmBtn", new(-3.25f, 0, 4.2f), Size: 1.05f, Turn: .2f, MusicStand.Add)
        {
            Emblem = new(0, 2.9f, 0), Reach = new(1.8f, 3.1f, 1.6f),
        },
        new("UI_Button_jjc", "jjcBtn", new(Districts.East + .15f, .85f, -1.6f), Size: 1, Turn: 0, ArenaRing.Add)
        {
            Node = "JJC", Emblem = new(1.75f, 2.3f, -1.6f), Reach = new(3.2f, 2.7f, 3.3f), Flight = ("Bto1", .75, new(0, 1.5f, 0), 12),
        },
        new("UI_Button_wjjq", "wjjqBtn", new(Districts.East - .3f, 1.7f, -8.2f), Size: .92f, Turn: .1f, HighTower.Add)
        {
            Node = "Tower", Emblem = new(-.75f, 1.3f, 1), Reach = new(1.9f, 10, 1.7f), Flight = ("Bto2", .75, new(0, 3.4f, 0), 11),
        },
        new("UI_Button_mxtz", "mxtzBtn", new(Districts.East - 3.1f, 0, 4.7f), Size: .95f, Turn: .1f, BalloonDock.Add)
        {
            // The misspelt "Ballon" (balloon) is given.
            Node = "Ballon", Emblem = new(0, 5.0f, 0), Reach = new(1.9f, 6.4f, 1.3f), Flight = ("Bto3", .75, new(0, 3.2f, 0), 11),
        },
        new("UI_Button_wg", "wgBtn", new(Districts.East + 3.2f, 0, 5.4f), Size: 1.05f, Turn: 0, ResonanceHall.Add)
        {
            Node = "Sync", Emblem = new(0, 3.2f, 0), Reach = new(2, 3.4f, 1.8f), Flight = ("Bto4", .75, new(0, .05f, 1.75f), 12.5f),
        },
    ];

    public Matrix4x4 Place => Kit.Place.Size(Size) * Kit.Place.Yaw(Turn) * Kit.Place.Move(At);
}
