namespace Toybox.Content.Figures;

/// <summary>The joints of all figures. Animals use the same ones: front legs are arms, hind legs are legs, and the tail is the back.</summary>
internal static class Limb
{
    // The indices of the joints in the rig below.
    public const int Root = 0, Torso = 1, Head = 2, Hair = 3, ArmL = 4, HandL = 5, ArmR = 6, HandR = 7,
        LegL = 8, LegR = 9, FootL = 10, FootR = 11, Back = 12, Weapon = 13, OffHand = 14, Skirt = 15;

    /// <summary>
    /// The name, the parent and the pivot of each joint of a hero. All pivots are measured from the point between the feet, not from the
    /// parent. The figure's left is +x, and it looks along +z.
    /// </summary>
    public static readonly Rig Rig = new(
        new("Root", Parent: -1, default),
        new("Torso", Root, new(0, .40f, 0)),
        new("Head", Torso, new(0, .84f, 0)),
        new("Hair", Head, new(0, 1.3f, 0)),
        new("ArmL", Torso, new(.25f, .76f, 0)),
        new("HandL", ArmL, new(.41f, .52f, .03f)),
        new("ArmR", Torso, new(-.25f, .76f, 0)),
        new("HandR", ArmR, new(-.41f, .52f, .03f)),
        new("LegL", Root, new(.12f, .38f, 0)),
        new("LegR", Root, new(-.12f, .38f, 0)),
        new("FootL", LegL, new(.13f, .12f, 0)),
        new("FootR", LegR, new(-.13f, .12f, 0)),
        new("Back", Torso, new(0, .80f, -.17f)),
        new("Weapon", HandR, new(-.43f, .455f, .05f)),
        new("OffHand", HandL, new(.44f, .52f, .10f)),
        new("Skirt", Root, new(0, .42f, 0)));

    // "side" is 1 for the left and -1 for the right.
    public static int Arm(int side) => side > 0 ? ArmL : ArmR;
    public static int Hand(int side) => side > 0 ? HandL : HandR;
    public static int Leg(int side) => side > 0 ? LegL : LegR;
    public static int Foot(int side) => side > 0 ? FootL : FootR;
}
