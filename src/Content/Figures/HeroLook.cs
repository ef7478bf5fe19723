namespace Toybox.Content.Figures;

// The pieces that a hero is put together from. Each value has its own method in the folder Parts. A look that doesn't name a piece gets the
// first value.
public enum Body { Tunic, Robe, Armour, Bare, Apron }
public enum Hair { Spiky, Long, Topknot, TwinBuns, Ponytail, Flame, Short, Bald, LoopBuns, Loose }
public enum Hat
{
    None, Wizard, Helmet, Straw, Official, Crown, Headband, Flowers, Plumes, Lotus, Kerchief, PhoenixCrown, Mushroom, Beak, Bones,
    Fur, Merchant, MonkeyBand,
}
public enum Horns { None, Bull }
public enum Ears { Round, Pointed, Fox, Bear }
public enum Back
{
    None, Cape, FeatherWings, SmallWings, BatWings, Ribbon, Flag, Flags, Tail, Tails, ButterflyWings, Drums, Gourd, BookBox, Quiver,
    SpiderArms, Mountain, Basket, Paints, Stars,
}
public enum Weapon
{
    None, Sword, Staff, Hammer, Spear, Fan, Bow, Orb, Brush, Axe, Sabre, Lute, Lantern, Trident,
    Glaive, Cudgel, Ladle, FireSpear, Pickaxe, Fireworks, Puppets, RingStaff, KnottedStaff, NeedleStaff, Skull,
}
public enum OffHand { None, RoundShield, TallShield, Book, Scroll, Gourd, Pagoda, Pan, HotBlade, GearShield, Hoop, Puppet }
public enum Beard { None, Full, Moustache, Goatee }
public enum Mood { Calm, Angry, Merry }

/// <summary>The colours of a hero.</summary>
/// <param name="Cloth2">The second colour of the clothes.</param>
/// <param name="Back">The colour of the item on the back, such as a cape.</param>
public readonly record struct HeroPaint(Rgba Skin, Rgba Hair, Rgba Cloth, Rgba Cloth2, Rgba Trim, Rgba Back, Rgba Eye);

/// <summary>
/// The appearance of a hero. Two heroes of the same camp may share at most one of hair, hat and main colour, so that players can
/// distinguish them even when they are small.
/// </summary>
public sealed record HeroLook(HeroPaint Paint)
{
    public Body Body { get; init; }
    public Hair Hair { get; init; }
    public Hat Hat { get; init; }
    public Horns Horns { get; init; }
    public Ears Ears { get; init; }
    public Back Back { get; init; }
    public Weapon Weapon { get; init; }
    public OffHand OffHand { get; init; }
    public Beard Beard { get; init; }
    public Mood Mood { get; init; }
    public bool Halo { get; init; }
    public bool Tusks { get; init; }
    public bool ThirdEye { get; init; }
    public bool NoseRing { get; init; }
    public bool Beads { get; init; }
    /// <summary>The face is hidden behind a white mask.</summary>
    public bool Mask { get; init; }
    /// <summary>The colour of a light face in a furry head; null for a bare head.</summary>
    public Rgba? Muzzle { get; init; }
    /// <summary>The size relative to a normal hero.</summary>
    public float Size { get; init; } = 1;
}
