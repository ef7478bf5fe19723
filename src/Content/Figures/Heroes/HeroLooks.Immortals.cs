/*
 * Holds the first group of looks that All returns, each built in place from a HeroPaint and an
 * object initialiser. Nothing is computed or checked here: the table is pure data, created once
 * with the class and then only read. All joins it with the other dictionaries without removing
 * duplicates, so a key must be unique across all of them and not just in this one. Otherwise a
 * caller that builds a lookup with ToDictionary would get an exception.
 */
namespace Toybox.Content.Figures.Heroes;

/// <summary>
/// The looks of all heroes by the key of their model; a comment gives each name. Here the camp 神仙 (immortals): white, sky blue, gold, halos.
/// </summary>
/// <remarks>The seven colours: skin, hair, cloth, second cloth, trimmings, item on the back, eyes.</remarks>
internal static partial class HeroLooks
{
    /// <summary>
    /// Heroes that share a piece have to differ in the others, and nothing in this table checks
    /// that, so compare a new entry with the rest by hand. For example, hero10403 and hero10601
    /// both have a Topknot, but one wears a Crown over cloth 0xE4ECF8 and the other a Lotus over
    /// 0x8C6AE0. Sizes run from .92 to 1.10; with a normal height of 1.8 units that is about 1.66
    /// to 1.98 units.
    /// </summary>
    private static readonly Dictionary<string, HeroLook> Immortals = new()
    {
        // 巡天小将
        ["hero10001"] = new(new(0xFFE3C8, 0xF6D06A, 0xFFFFFF, 0xBFE3FF, 0xFFC93F, 0xFFFFFF, 0x3BA3F0))
        { Hair = Hair.Short, Back = Back.SmallWings, Weapon = Weapon.Sword, Size = .94f },
        // 采药仙童
        ["hero10002"] = new(new(0xFFE3D0, 0x5A3A30, 0x7AD08A, 0xFFF6E0, 0xE8F8C0, 0xE8BE6E, 0x49A06A))
        { Hair = Hair.TwinBuns, Back = Back.Basket, Weapon = Weapon.Ladle, OffHand = OffHand.Gourd, Mood = Mood.Merry, Size = .92f },
        // 土地公
        ["hero10301"] = new(new(0xF8CFA8, 0xF4F4F8, 0xC08A4E, 0xF5E6C8, 0xF2C04A, 0xC08A4E, 0x6A4A2E))
        {
            Body = Body.Robe, Hair = Hair.Short, Hat = Hat.Merchant, Beard = Beard.Full, Weapon = Weapon.KnottedStaff,
            OffHand = OffHand.RoundShield, Mood = Mood.Merry, Size = .96f,
        },
        // 嫦娥
        ["hero10401"] = new(new(0xFFE9DC, 0x3A2A4A, 0xFFF4FA, 0xF9BFD6, 0x9AD8F0, 0xF7B8D8, 0x7A6AE0))
        { Body = Body.Robe, Hair = Hair.LoopBuns, Hat = Hat.Flowers, Back = Back.Ribbon, Weapon = Weapon.Orb, Size = .97f },
        // 哪吒
        ["hero10402"] = new(new(0xFFE0C8, 0x2A1E28, 0xFFF0E0, 0xF2503C, 0xF2503C, 0xF2402C, 0xD0502C))
        { Hair = Hair.TwinBuns, Back = Back.Ribbon, Weapon = Weapon.FireSpear, OffHand = OffHand.Hoop, Mood = Mood.Angry, Size = .95f },
        // 杨戬
        ["hero10403"] = new(new(0xFFD9B8, 0x2E3448, 0xE4ECF8, 0x5A7AC8, 0x4AD0F0, 0x2E5AC0, 0x3A6AD8))
        { Body = Body.Armour, Hair = Hair.Topknot, Hat = Hat.Crown, Back = Back.Cape, Weapon = Weapon.Trident, ThirdEye = true, Mood = Mood.Angry },
        // 雷震子
        ["hero10501"] = new(new(0x6FA8E8, 0xF2602C, 0x3E4A9A, 0xFFE27A, 0xFFD94A, 0xC8E4FF, 0xFFE04A))
        { Body = Body.Bare, Hair = Hair.Flame, Ears = Ears.Pointed, Back = Back.FeatherWings, Weapon = Weapon.Hammer, Mood = Mood.Angry },
        // 托塔天王
        ["hero10502"] = new(new(0xF2C29A, 0x2A2028, 0xF2C04A, 0xB8322C, 0xE0413C, 0xB8322C, 0x5A3A2A))
        {
            Body = Body.Armour, Hair = Hair.Short, Hat = Hat.Plumes, Back = Back.Cape, Beard = Beard.Full,
            Weapon = Weapon.Glaive, OffHand = OffHand.Pagoda, Mood = Mood.Angry, Size = 1.10f,
        },
        // 太上老君
        ["hero10601"] = new(new(0xFFDFC2, 0xFFFFFF, 0x8C6AE0, 0xF5F0E6, 0xFFD24A, 0xF28A3C, 0x6A5AD0))
        { Body = Body.Robe, Hair = Hair.Topknot, Hat = Hat.Lotus, Back = Back.Gourd, Beard = Beard.Full, Weapon = Weapon.Fan, Halo = true },
        // 九天玄女
        ["hero10602"] = new(new(0xFFE9DC, 0xE8ECFA, 0xFFFDF4, 0xFFE7A8, 0xFFC93F, 0xFFF6DC, 0x8A6AF0))
        { Body = Body.Robe, Hair = Hair.Long, Hat = Hat.PhoenixCrown, Back = Back.FeatherWings, Weapon = Weapon.Orb, Halo = true },
    };
}
