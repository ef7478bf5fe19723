using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static System.MathF;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

/// <summary>The icons of tickets, books and maps.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. A surface is given by functions of u
/// (across) and v (up), both from 0 to 1. A gloss holds for all following solids, until the next one is set.
/// </remarks>
internal static class Papers
{
    public static void Ticket(MeshBuilder b, Rgba color, Vector2[] seal) =>
        Ticket(b, color, () => b.Plate(default, seal, halfDepth: .04f, bevel: .03f, color, edgeColor: color.Shade(.7f), dome: .03f));

    public static void Ticket(MeshBuilder b, Rgba color, Action sign) => b.At(Roll(.35f), () =>
    {
        b.Gloss = .2f;
        b.Plate(default, Outline.FromXY(-.85f, -.46f, .85f, -.46f, .85f, -.12f, .74f, 0, .85f, .12f, .85f, .46f, -.85f, .46f, -.85f, .12f, -.74f,
            0, -.85f, -.12f), halfDepth: .07f, bevel: .04f, color, edgeColor: color.Shade(.75f));
        b.Plate(new(0, 0, .03f), Outline.FromXY(-.58f, -.32f, .58f, -.32f, .58f, .32f, -.58f, .32f), halfDepth: .06f, bevel: .02f, Paint.Paper);
        b.At(Move(0, 0, .11f), sign);
    });

    /// <summary>The sign on the arena's ticket.</summary>
    public static void CrossedSwords(MeshBuilder b)
    {
        for (int side = -1; side <= 1; side += 2)
            b.At(Size(.62f) * Roll(.8f * side) * Move(.22f * side, -.20f, .02f), () => Weapons.Add(b, Weapon.Sword, GearIcons.PlainPaint));
    }

    public static void Book(MeshBuilder b, Rgba color, Vector2[] sign, Rgba signColor)
    {
        b.Gloss = .15f;
        b.Box(default, half: new(.60f, .78f, .18f), color, bevel: .05f);
        b.Gloss = 0;
        b.Box(new(.06f, 0, 0), half: new(.58f, .70f, .135f), Paint.Paper, bevel: .02f);
        b.Gloss = .2f;
        b.Box(new(-.57f, 0, 0), half: new(.08f, .79f, .20f), color.Shade(.8f), bevel: .04f);
        b.Gloss = .8f;
        for (int side = -1; side <= 1; side += 2) b.Box(new(.48f, .66f * side, 0), half: new(.14f, .14f, .20f), Paint.Gold, bevel: .04f);
        b.Plate(new(.02f, 0, .20f), sign, halfDepth: .05f, bevel: .03f, signColor, edgeColor: signColor.Shade(.7f), dome: .03f);
    }

    public static void Map(MeshBuilder b)
    {
        b.Gloss = .05f;
        b.Surface(faces: (12, 1), (u, v) => new(-.86f + u * 1.72f, -.62f + v * 1.24f, .16f * Abs(Sin(u * PI * 2)) - .04f), (u, _) =>
            Paint.Paper.Shade(u % .5f < .25f ? 1 : .9f));
        // The back of the sheet.
        b.Surface(faces: (12, 1), (u, v) => new(.86f - u * 1.72f, -.62f + v * 1.24f, .16f * Abs(Sin(u * PI * 2)) - .08f), (_, _) =>
            Paint.Paper.Shade(.75f));
        b.Gloss = .4f;
        for (int i = 0; i < 5; i++)
            b.Ball(new(-.62f + i * .24f, -.34f + .16f * (i % 2) + .09f * i, .16f), radius: new(.065f, .05f, .04f), 0xE0503C, faces: (7, 5));
        b.At(Move(.58f, .24f, .18f), () => b.Plate(default, Outline.Turned(Outline.Star(4, outer: .26f, inner: .08f), angle: PI / 4),
            halfDepth: .05f, bevel: .03f, 0xE0413C));
    }

    public static void Calendar(MeshBuilder b)
    {
        b.Gloss = .2f;
        b.Box(new(0, -.06f, 0), half: new(.74f, .72f, .12f), Paint.White, bevel: .06f);
        b.Box(new(0, .52f, .02f), half: new(.74f, .20f, .14f), 0xF2574A, bevel: .06f);
        b.Gloss = .8f;
        for (int side = -1; side <= 1; side += 2)
            b.Tube(Paint.Steel, sides: 7, (new(.36f * side, .56f, .16f), .06f), (new(.36f * side, .86f, .08f), .06f));
        b.Gloss = .5f;
        // The digit 7.
        b.Plate(new(0, -.18f, .14f), Outline.FromXY(-.12f, -.40f, .06f, -.40f, .30f, .22f, .30f, .36f, -.32f, .36f, -.32f, .22f, .10f, .20f),
            halfDepth: .05f, bevel: .03f, 0xF28A2C, edgeColor: 0xB85A1E);
    }
}
