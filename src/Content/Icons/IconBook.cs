/*
 * Maps the name of each icon to a function that builds its model on a MeshBuilder. Five iterator
 * methods yield pairs of name and function, and Models gathers them into one dictionary when the
 * class is initialised. Nothing is drawn at that time: most entries are lambdas, which read their
 * colours, signs and grades only when they are called with a builder. So the variables they
 * capture must keep their values after the iterator has moved on. The helpers at the end, such as
 * Rune and CircleArrows, are shared by several entries.
 */
using Toybox.Content.Figures;
using Toybox.Content.Figures.Parts;
using Toybox.Content.Kit;
using static Toybox.Content.Kit.Place;

namespace Toybox.Content.Icons;

// Without this, "dotnet format" would put line breaks into every "});" of the tuples below.
#pragma warning disable format

/// <summary>The models for all icons that are photos of 3D objects, by the name of the icon.</summary>
/// <remarks>
/// X points to the right, y up and z to the viewer; an icon reaches about one unit to each side. A gloss holds for all following solids,
/// until the next one is set. From a gloss of 2 on, parts glow.
/// </remarks>
internal static class IconBook
{
    // The signs of the camps 神仙, 妖魔, 凡人 and 名士. The names are parts of the icons' keys.
    private static readonly (string Name, Rgba Color, Vector2[] Sign)[] Camps =
    [
        ("shen", 0x6AB8F8, Outline.Star(4, outer: .34f, inner: .13f)),
        ("mo", 0x9A4AC8, Outline.FromXY(-.30f, -.16f, .30f, -.16f, .36f, .34f, .14f, .10f, 0, .26f, -.14f, .10f, -.36f, .34f)),
        ("ren", 0xF2863C, Outline.Heart(.30f)), ("shi", 0x3FB88A, Outline.Star(6, outer: .32f, inner: .20f)),
    ];

    /// <summary>The colours of the qualities from 2 to 7.</summary>
    private static readonly Rgba[] QualityColors = [0x8EC86A, 0x4AA0F0, 0xB05CF0, 0xFFA03C, 0xF2504A, 0xFFD94A];

    /// <summary>
    /// Static fields are set from top to bottom, and ToDictionary runs all five iterators right
    /// here. Camps is looped over during that run, so it has to stay above this field; further down
    /// it would still be null. AnyHeroSign may stand below because only lambdas read it, later. A
    /// name that is yielded twice makes ToDictionary throw, and then the whole class cannot be
    /// used.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, Action<MeshBuilder>> Models = Currencies().Concat(Items()).Concat(Gear())
        .Concat(HarmfulSkills()).Concat(HelpfulSkills())
        .ToDictionary(entry => entry.Name, entry => entry.Add);

    private static IEnumerable<(string Name, Action<MeshBuilder> Add)> Currencies()
    {
        yield return ("item_explore", Papers.Map);
        yield return ("item_exp", b => Signs.FlatSign(b, Outline.Star(5, outer: .95f, inner: .46f), 0x6AC8F8));
        yield return ("item_grow", Vessels.Sprout);
        yield return ("item_seven", Papers.Calendar);
        yield return ("item_heroexp", Goods.JellyBeans);
        yield return ("item_lvstone", b => Treasures.Stone(b, 0x5FD07A, Signs.Scaled(Signs.Chevron, size: .58f)));
        yield return ("item_syncstone", b => Treasures.Crystals(b, 0x3FD8C8));
    }

    private static IEnumerable<(string Name, Action<MeshBuilder> Add)> Items()
    {
        yield return ("item_ticket", b => Papers.Ticket(b, 0x4AA8F0, Outline.Star(5, outer: .30f, inner: .14f)));
        yield return ("item_ticket_high", b => Papers.Ticket(b, 0xF2503C, Outline.Star(8, outer: .30f, inner: .19f)));
        yield return ("item_ticket_friend", b => Papers.Ticket(b, 0xFF6A8A, Outline.Heart(.26f)));
        yield return ("item_ticket_camp", b => Papers.Ticket(b, 0x9A6AE8, Outline.Star(4, outer: .32f, inner: .14f)));
        yield return ("item_ticket_arena", b => Papers.Ticket(b, 0xF2A03C, () => Papers.CrossedSwords(b)));
        // Items in three sizes.
        for (int i = 1; i <= 3; i++)
        {
            // A for loop has one variable for all its rounds, and the lambdas run after it has
            // ended, when i is 4. The copy gives each lambda its own value; without it, all three
            // hourglasses would get the large colours. The names need no copy, as they are made
            // while yielding.
            int step = i;
            yield return ($"item_equipexp{i}", b => Treasures.Stone(b, ByStep(step, 0x9AA8C0, 0x5A9AE8, 0xFFB83C),
                Outline.Star(2 + 2 * step, outer: .30f + .08f * step, inner: .18f), signColor: 0xFFF3B0));
            yield return ($"item_equiprank{i}", b => Treasures.Ingots(b, ByStep(step, 0xC8D4E8, 0x5A5678, 0x8A9AF8), count: step));
            // Their qualities are 3 to 5.
            yield return ($"item_runestone{i}", b => Treasures.Crystals(b, QualityColors[step], count: step + 1));
            yield return ($"item_hour{i}", b =>
                Vessels.Hourglass(b, metal: ByStep(step, 0xB8703E, 0xC8D0E4, 0xF6C24A), sand: ByStep(step, 0xF28A6A, 0x6AD8F0, 0xFFC81E)));
            yield return ($"item_recharge{i}", b => Treasures.Gems(b, step));
            yield return ($"item_parcel{i}", b =>
                Goods.Parcel(b, paper: ByStep(step, 0xE8C088, 0x5FB87A, 0xE03A4A), ribbon: ByStep(step, 0xE0503C, Paint.Gold, Paint.Gold)));
        }
        yield return ("item_remake", b => Treasures.Stone(b, 0x5A9AE8, () => b.At(Size(.55f), () => CircleArrows(b, Paint.White))));
        yield return ("item_remake_choose", b => Treasures.Stone(b, 0xF2603C, () =>
        {
            // The tubes of the arrows have a radius of .14 around a circle of .70. Scaled by .62,
            // they stay about .35 away from the centre, where the heart goes.
            b.At(Size(.62f), () => CircleArrows(b, 0xFFF0B0));
            b.Plate(default, Outline.Heart(.20f), halfDepth: .06f, bevel: .03f, Paint.White);
        }));
        yield return ("item_talentbook", b => Papers.Book(b, 0x7A4AD0, Outline.Star(6, outer: .32f, inner: .18f), signColor: Paint.Gold));
        yield return ("item_book", Goods.TornPage);
        (Rgba Wood, Rgba Metal)[] chests = [(0xB8703E, Paint.Steel), (0x5FAE5A, Paint.Steel), (0x3F86E8, 0xF2D8A0), (0x8A4AD0, Paint.Gold),
            (0xE0703C, Paint.Gold), (0xE03A4A, 0xFFE27A)];
        for (int i = 0; i < chests.Length; i++)
        {
            // Declared inside the loop's body, so each lambda has its own pair. The index is used
            // only for the name, from item_chest1 to item_chest6.
            var (wood, metal) = chests[i];
            yield return ($"item_chest{i + 1}", b => Vessels.Chest(b, wood, metal));
        }
        yield return ("item_visitor", Goods.VisitorBox);
        yield return ("item_casket3", b => Goods.Casket(b, 0x3F86E8, () => Rune(b, grade: 3)));
        yield return ("item_casket4", b => Goods.Casket(b, 0xB8503E, () => Rune(b, grade: 4)));
        // With a sign, Parcel leaves out the ribbon across the front. It shrinks the sign to .42
        // and moves it to the front itself, so the sign is given here at full icon size.
        yield return ("item_choice_epic", b =>
            Goods.Parcel(b, paper: 0x8A4AD0, ribbon: Paint.Gold, () => Signs.FlatSign(b, Outline.Star(5, outer: .95f, inner: .46f), 0xFFE04A)));
        yield return ("item_choice_legend", b =>
            Goods.Parcel(b, paper: 0xE0503C, ribbon: Paint.Gold, () => Signs.FlatSign(b, Outline.Star(8, outer: 1, inner: .62f), 0xFFE04A)));
        yield return ("item_choice_book", b =>
            Goods.Parcel(b, paper: 0x4AB8A8, ribbon: Paint.Gold, () =>
                Papers.Book(b, 0x7A4AD0, Outline.Star(6, outer: .32f, inner: .18f), signColor: Paint.Gold)));
        yield return ("item_choice_gear", b => Goods.Parcel(b, paper: 0x3F6AC8, ribbon: Paint.Gold, () => GearIcons.Armour(b, grade: 5)));
        yield return ("item_wok", Goods.BrokenWok);
        yield return ("item_shard", b => Treasures.Shard(b, 0xFFB03C, Outline.Star(5, outer: .36f, inner: .17f)));
        yield return ("item_shard_random", b => Treasures.Shard(b, 0x3FC8B8, AnyHeroSign));
        // A foreach variable is new in each round, so the lambda can use it without a copy. For 9,
        // BarColor has no case of its own and gives gold.
        foreach (int stars in (int[])[5, 6, 9])
            yield return ($"item_card{stars}", b => Goods.Puppet(b, smock: 0x7A86B8, AnyHeroSign, BarColor(stars)));
        foreach (var (name, color, sign) in Camps)
            for (int stars = 5; stars <= 6; stars++)
            {
                // This loop is a for again, so the lambda needs a copy; otherwise all bars would
                // be drawn for 7 stars, in gold. The name is made at once, for example
                // item_card_shen5.
                int count = stars;
                yield return ($"item_card_{name}{stars}", b => Goods.Puppet(b, color, sign, BarColor(count)));
            }
        yield return ("item_beastegg1", b => Treasures.Egg(b, shell: 0xFFB06A, spots: 0xE0503C));
        yield return ("item_beastegg2", b => Treasures.Egg(b, shell: 0xF0F6FF, spots: 0x5F7EC8));
        yield return ("item_beastegg3", b => Treasures.Egg(b, shell: 0x9AE0B0, spots: 0x2F8A7A));
        yield return ("item_potion", b => Vessels.Potion(b, 0xF2405A));
        yield return ("item_key", b => Vessels.Key(b, 0xE08A4A));
        yield return ("item_revive", Goods.Bell);
        yield return ("item_refresh", b => Papers.Ticket(b, 0x5AC86A, () => b.At(Size(.34f), () => CircleArrows(b, 0x3FA85A))));
    }

    private static IEnumerable<(string Name, Action<MeshBuilder> Add)> Gear()
    {
        for (int i = 1; i <= 6; i++)
        {
            // Each grade yields five entries, 30 in all. Without the copy the lambdas would see 7,
            // and a lookup such as the one in GradeWeapon would be out of range.
            int grade = i;
            yield return ($"equip_weapon{i}", b => GearIcons.GradeWeapon(b, grade));
            yield return ($"equip_helmet{i}", b => GearIcons.Helmet(b, grade));
            yield return ($"equip_armor{i}", b => GearIcons.Armour(b, grade));
            yield return ($"equip_boots{i}", b => GearIcons.Boots(b, grade));
            yield return ($"rune{i}", b => Rune(b, grade));
        }
    }

    private static IEnumerable<(string Name, Action<MeshBuilder> Add)> HarmfulSkills()
    {
        yield return ("skill_slash", b => Signs.BladeStroke(b, Weapon.Sword, 0x6AD0FF));
        // The grip is put at (0, -.45) and then turned by 2.4 radians, which brings it to about
        // (.30, .33), and the spear points to the lower left.
        yield return ("skill_stab", b => GearIcons.DiagonalWeapon(b, Weapon.Spear, size: 1.15f, turn: 2.4f, y: -.45f));
        yield return ("skill_smash", b => Signs.BladeStroke(b, Weapon.Hammer, 0xFFB04A));
        yield return ("skill_arrow", b => b.At(Roll(2.2f), () => Signs.Arrow(b, 0x6AC85A)));
        yield return ("skill_arrowrain", b =>
        {
            for (int i = 0; i < 3; i++)
                b.At(Size(.85f) * Roll(.35f) * Move(-.46f + i * .46f, -.12f + (i == 1 ? .18f : 0), i * .15f), () => Signs.Arrow(b, Paint.Red));
        });
        yield return ("skill_spin", b =>
        {
            // Each sabre is first moved .12 away from the centre and then turned by a quarter turn
            // more than the last, like the sails of a windmill. The steps of .05 in z keep the
            // four from lying in one plane where they come close.
            for (int i = 0; i < 4; i++)
                b.At(Size(.92f) * Roll(i * MathF.PI / 2) * Move(0, 0, i * .05f), () =>
                    b.At(Move(0, .12f, 0), () => Weapons.Add(b, Weapon.Sabre, GearIcons.PlainPaint)));
        });
        yield return ("skill_fire", b => Signs.Flame(b, outer: 0xF2502C, middle: 0xFF9A2C, core: 0xFFE87A));
        yield return ("skill_firestorm", b =>
        {
            // The height is used for z as well, so the highest flame, which is also the largest,
            // stands in front at .24 and the two lower ones behind it.
            foreach (var (x, y, size) in ((float, float, float)[])[(-.48f, -.20f, .56f), (.50f, -.24f, .52f), (0, .24f, .70f)])
                b.At(Size(size) * Move(x, y, y), () => Signs.Flame(b, outer: 0xE0382C, middle: 0xFF7A2C, core: 0xFFC84A));
        });
        yield return ("skill_ice", b => Treasures.Crystals(b, 0x4AC0FF));
        yield return ("skill_blizzard", b => Signs.Snowflake(b, 0x8AE0FF));
        yield return ("skill_thunder", b => b.At(Roll(-.1f), () => Signs.FlatSign(b, Signs.Bolt, 0xFFE04A, gloss: .9f)));
        yield return ("skill_wind", b => Signs.Wind(b, 0x6AE0B0));
        yield return ("skill_poison", b => Signs.Drop(b, 0x8ADC4A, withSkull: true));
        yield return ("skill_dark", b =>
            Treasures.Orb(b, 0x7A3AD0, () => b.Plate(default, Outline.Star(4, outer: .34f, inner: .10f), halfDepth: .06f, bevel: .03f, 0xE0B0FF)));
        yield return ("skill_light", b => Signs.Sun(b, 0xFFC83C, core: 0xFFF3C0));
        yield return ("skill_star", b => Signs.FlatSign(b, Outline.Star(5, outer: .98f, inner: .48f), 0xFFD94A));
        yield return ("skill_weak", b => Signs.Chevrons(b, dark: 0x6A7AD8, light: 0x9AA8F8, down: true));
        yield return ("skill_stun", Signs.Stars);
        yield return ("skill_sleep", b => Signs.Letters(b, 0x8AA8F8));
        yield return ("skill_taunt", b =>
        {
            // An exclamation mark on a burst. The bar narrows towards its lower end at y -.16, and
            // the ball at -.40 is the dot. Both are moved to the front, or the star would swallow
            // them.
            Signs.FlatSign(b, Outline.Star(11, outer: .98f, inner: .70f), 0xF2503C);
            b.Plate(new(0, .18f, .20f), Outline.FromXY(-.10f, -.34f, .10f, -.34f, .18f, .40f, -.18f, .40f), halfDepth: .06f, bevel: .03f,
                Paint.White);
            b.Ball(new(0, -.40f, .24f), radius: new(.13f), Paint.White, faces: (10, 7), shade: 0);
        });
        yield return ("skill_curse", b => Signs.Skull(b, 0xC04AE8));
        yield return ("skill_break", b =>
        {
            Signs.FlatSign(b, Signs.Scaled(Signs.Shield, size: 2.0f), 0x9AA8C8);
            b.At(Size(.92f) * Roll(.12f) * Move(0, 0, .16f), () => Signs.FlatSign(b, Signs.Bolt, 0x4A3A5E, gloss: .1f));
        });
        yield return ("skill_silence", Signs.Lips);
    }

    private static IEnumerable<(string Name, Action<MeshBuilder> Add)> HelpfulSkills()
    {
        // A plus sign.
        yield return ("skill_heal", b =>
            Signs.FlatSign(b, Outline.FromXY(-.28f, -.85f, .28f, -.85f, .28f, -.28f, .85f, -.28f, .85f, .28f, .28f, .28f, .28f, .85f, -.28f, .85f,
                -.28f, .28f, -.85f, .28f, -.85f, -.28f, -.28f, -.28f), 0x6AE87A));
        yield return ("skill_revive", b =>
        {
            for (int side = -1; side <= 1; side += 2)
                for (int i = 0; i < 4; i++)
                {
                    // Four feathers for each wing, from top to bottom. The turn falls from .95 to
                    // -.31 and the distance from 1.0 to .7, so on the right the first tip is at
                    // about (.83, .46) and the last at (.71, -.71).
                    float turn = .95f - i * .42f, distance = 1.0f - .1f * i;
                    b.Gloss = .3f;
                    b.Horn(new(.10f * side, -.25f, 0), bend: new(side * (.12f + MathF.Cos(turn) * .55f), -.10f + MathF.Sin(turn) * .6f, .05f),
                        tip: new(side * (.1f + MathF.Cos(turn - .2f) * distance), -.22f + MathF.Sin(turn - .2f), 0), radius: .07f,
                        i % 2 == 0 ? Paint.White : 0xFFE9B0, flatness: 2.4f, rootExtra: .01f);
                }
            b.At(Move(0, -.12f, .20f), () => Treasures.Heart(b, 0xFF6A8A, size: .44f));
            // Set after the wings and the heart are built, so that it makes the ring glow and not
            // them.
            b.Gloss = 2.1f;
            b.At(Pitch(.35f) * Move(0, .78f, 0), () => b.Ring(default, radius: .32f, tubeRadius: .055f, 0xFFE27A, faces: (22, 6)));
        });
        // The with expression makes a copy, so PlainPaint, which other icons share, keeps its
        // colours.
        yield return ("skill_shield", b =>
            b.At(Size(1.75f), () => OffHands.Add(b, OffHand.TallShield, GearIcons.PlainPaint with { Cloth = 0x3F8AF2, Trim = 0xFFF0B0 })));
        yield return ("skill_wall", b =>
        {
            b.Gloss = .1f;
            // Even rows hold three bricks at x -.6, 0 and .6, odd rows two at -.3 and .3, so the
            // joints are staggered. A brick is .56 wide and .36 high on a grid of .60 by .40,
            // which leaves gaps of .04.
            for (int row = 0; row < 4; row++)
                for (int i = 0; i < 3 - row % 2; i++)
                    b.Box(new((i - (row % 2 == 0 ? 1 : .5f)) * .60f, -.62f + row * .40f, 0), half: new(.28f, .18f, .24f),
                        (i + row) % 2 == 0 ? 0xC8B0A0 : 0xA8909A, bevel: .05f);
        });
        yield return ("skill_buff", b => Signs.Chevrons(b, dark: 0x4AB86A, light: 0x9AF08A));
        yield return ("skill_rage", b => Signs.Chevrons(b, dark: 0xF2503C, light: 0xFF8A4A));
        yield return ("skill_speed", GearIcons.WingedBoot);
        yield return ("skill_guard", b => b.At(Size(2.9f), () => OffHands.Add(b, OffHand.RoundShield, GearIcons.PlainPaint)));
        yield return ("skill_counter", b =>
        {
            CircleArrows(b, 0x5A9AE8);
            GearIcons.DiagonalWeapon(b, Weapon.Sword, size: 1.5f, turn: -.75f, y: -.54f);
        });
        yield return ("skill_steal", b => Signs.Drop(b, 0xE0304A, withSkull: false));
        yield return ("skill_crit", b =>
        {
            Signs.FlatSign(b, Outline.Star(9, outer: 1.0f, inner: .52f), 0xF2402C);
            b.At(Move(0, 0, .18f), () => Signs.FlatSign(b, Outline.Star(9, outer: .62f, inner: .32f), 0xFFD24A));
        });
        yield return ("skill_dodge", b =>
        {
            b.At(Size(.92f) * Move(.10f, 0, 0), () => Signs.Wind(b, 0x8AC8F8));
        });
        yield return ("skill_hit", b =>
        {
            b.Gloss = .6f;
            // Discs with radii of .92, .62 and .32 in red, white and red. Each is .07 further to
            // the front than the one before; at the same depth their faces would coincide.
            for (int i = 0; i < 3; i++)
                b.Plate(new(0, 0, i * .07f), Outline.Oval(corners: 26, .92f - .30f * i, .92f - .30f * i), halfDepth: .10f, bevel: .04f,
                    i % 2 == 0 ? 0xF2504A : Paint.White);
            b.At(Size(.72f) * Pitch(-.9f) * Roll(.5f) * Move(.22f, .30f, .62f), () => Signs.Arrow(b, 0x4AA0F0));
        });
        yield return ("skill_hp", b => Treasures.Heart(b, 0x5FD07A));
        yield return ("skill_def", b => Signs.FlatSign(b, Signs.Scaled(Signs.Shield, size: 2.0f), 0x6AA8F0));
        yield return ("skill_luck", Signs.Clover);
    }

    /// <summary>On items for heroes of any camp, and for random ones.</summary>
    private static readonly Vector2[] AnyHeroSign = Outline.Star(7, outer: .34f, inner: .22f);

    /// <summary>A rune of one of the six grades.</summary>
    private static void Rune(MeshBuilder b, int grade)
    {
        // Gravel, brook stone, jade, amethyst, amber, and the red of the evening sky.
        Rgba[] stones = [0x9A94A0, 0x6A98B8, 0x3FB88A, 0x8A4AD0, 0xE8901E, 0xD82E3A];
        // One sign for each stone, in the same order: both lists are read at grade - 1, so a new
        // grade needs an entry in each. A grade outside 1 to 6 is out of range.
        Vector2[][] signs = [Outline.Star(4, outer: .46f, inner: .16f), Signs.Scaled(Signs.Bolt, size: .52f), Signs.Shield,
            Outline.Star(6, outer: .46f, inner: .22f),
            Outline.Heart(.42f), Outline.Star(8, outer: .50f, inner: .26f)];
        Treasures.Rune(b, stones[grade - 1], Rgba.Mix(stones[grade - 1], 0xFFFBE0, .75f), signs[grade - 1]);
    }

    /// <summary>The colour of the bar that a puppet hangs from shows the hero's stars.</summary>
    private static Rgba BarColor(int stars) => stars switch { 5 => Paint.Wood, 6 => Paint.Steel, _ => Paint.Gold };

    /// <summary>
    /// Any step other than 1 and 2 gets the large value, so 0 or 4 would not fail here.
    /// </summary>
    private static Rgba ByStep(int step, Rgba small, Rgba medium, Rgba large) => step switch { 1 => small, 2 => medium, _ => large };

    /// <summary>Two arrows that follow each other in a circle.</summary>
    private static void CircleArrows(MeshBuilder b, Rgba color)
    {
        b.Gloss = .7f;
        for (int i = 0; i < 2; i++)
            b.At(Roll(i * MathF.PI), () =>
            {
                // An arc from .35 to 2.51 radians, about 20 to 144 degrees. The second arrow is
                // the same half a turn further, and the gaps between the two arcs leave room for
                // the heads.
                b.Tube(color, sides: 10,
                    [.. Enumerable.Range(0, 9).Select(k =>
                        (new Vector3(MathF.Cos(.35f + k * .27f) * .70f, MathF.Sin(.35f + k * .27f) * .70f, 0), .14f))]);
                // The head sits near the start of the arc, which is at about (.66, .24), and
                // points down until it is rolled. Turned by the same .35 as the start, it follows
                // the circle there, so the arrows run clockwise. If the start of the arc changes,
                // this turn and the position have to change with it.
                b.At(Roll(.35f) * Move(.66f, .16f, 0), () => b.Plate(default, Outline.FromXY(0, -.34f, .36f, .10f, -.36f, .10f), halfDepth: .16f,
                    bevel: .07f, color, edgeColor: color.Shade(.7f)));
            });
    }
}
