/*
 * Maps the model keys of one camp to finished looks: seven colours plus the chosen pieces. The
 * dictionary is private and filled once, when the class is initialised; callers reach it only
 * through All, which puts its pairs after those of Immortals and before those of Mortals. The
 * looks are records with init-only properties, so every reader can share the same object, and a
 * variant needs a "with" copy. A new entry shows up in All with no further registration.
 */
namespace Toybox.Content.Figures.Heroes;

/// <summary>The looks of the camp 妖魔 (demons): odd skin, horns, wine and violet.</summary>
/// <remarks>The seven colours: skin, hair, cloth, second cloth, trimmings, item on the back, eyes.</remarks>
internal static partial class HeroLooks
{
    /// <summary>
    /// The colours are positional, so two swapped ones still compile and only show up in the
    /// picture. Pieces that aren't named keep their defaults: hero20002 gives no Body and no Size,
    /// so it wears a Tunic at size 1. Entries are set through the indexer, so a repeated key would
    /// silently replace the earlier look instead of throwing. Muzzle is for furry heads only, here
    /// hero20403 and hero20602; elsewhere it stays null.
    /// </summary>
    private static readonly Dictionary<string, HeroLook> Demons = new()
    {
        // 巡山小妖
        ["hero20001"] = new(new(0xE8A05C, 0x6A3A2A, 0x6E5A8E, 0x8A6A4A, 0xF2C04A, 0xF2574A, 0xFFD23C))
        {
            Body = Body.Bare, Hair = Hair.Short, Ears = Ears.Pointed, Back = Back.Flag,
            Weapon = Weapon.Sabre, Tusks = true, Mood = Mood.Merry, Size = .94f,
        },
        // 狐小妹
        ["hero20002"] = new(new(0xFFE4D2, 0xFFB36A, 0xF27A9A, 0xFFF0E6, 0xFFE27A, 0xFFFFFF, 0x8E5CE8))
        { Hair = Hair.TwinBuns, Ears = Ears.Fox, Back = Back.Tail, Weapon = Weapon.Fan, Mood = Mood.Merry, Size = .92f },
        // 蘑菇精
        ["hero20301"] = new(new(0xB8E09A, 0x6A8A4A, 0x7A5AA8, 0xE8DCF8, 0xE8483C, 0x7A5AA8, 0x4A9A3A))
        { Body = Body.Robe, Hair = Hair.Bald, Hat = Hat.Mushroom, Weapon = Weapon.KnottedStaff, Size = .92f },
        // 牛魔王
        ["hero20401"] = new(new(0x9A5A4A, 0x3A2228, 0x5A2A3A, 0x7A4A4A, 0xFFC23C, 0x8E2E3C, 0xFF7A3C))
        {
            Body = Body.Armour, Hair = Hair.Short, Horns = Horns.Bull, Ears = Ears.Pointed, Weapon = Weapon.Hammer,
            OffHand = OffHand.TallShield, NoseRing = true, Mood = Mood.Angry, Size = 1.12f,
        },
        // 蛛丝娘
        ["hero20402"] = new(new(0xE4D2F0, 0x241A30, 0x6A3A9A, 0xB088E0, 0xB8F06A, 0x3A2A4E, 0xB04AE8))
        { Body = Body.Robe, Hair = Hair.Long, Back = Back.SpiderArms, Weapon = Weapon.Orb },
        // 黑熊精
        ["hero20403"] = new(new(0x5A4A5E, 0x463A4C, 0xA84A3A, 0x6A5A6E, 0xF2C04A, 0xE0903C, 0xFFB03C))
        { Body = Body.Armour, Hair = Hair.Short, Ears = Ears.Bear, Back = Back.Gourd, Weapon = Weapon.Spear, Muzzle = 0xD8B08A, Size = 1.14f },
        // 九尾狐
        ["hero20501"] = new(new(0xFFE0D0, 0xFFF0E4, 0xA02A5E, 0xFFD0DC, 0xFFD24A, 0xE0487A, 0xE04A6A))
        { Body = Body.Robe, Hair = Hair.Long, Ears = Ears.Fox, Back = Back.Tails, Weapon = Weapon.Fan },
        // 金翅大鹏
        ["hero20502"] = new(new(0xF2C07A, 0x7A3A2A, 0x4A2A6E, 0x8A5AC0, 0xE8483C, 0xFFC93F, 0xFF7A2C))
        {
            Body = Body.Armour, Hair = Hair.Spiky, Hat = Hat.Beak, Ears = Ears.Pointed, Back = Back.FeatherWings,
            Weapon = Weapon.Trident, Mood = Mood.Angry, Size = 1.05f,
        },
        // 白骨夫人
        ["hero20601"] = new(new(0xF0EAF8, 0xFFFFFF, 0xD8CCE8, 0x8E5CC8, 0xC04AE8, 0x5A3A7E, 0xC04AE8))
        { Body = Body.Robe, Hair = Hair.Long, Hat = Hat.Bones, Back = Back.BatWings, Weapon = Weapon.Skull },
        // 齐天大圣
        ["hero20602"] = new(new(0xD98A3C, 0xC8742C, 0xF2C04A, 0xD93A2C, 0xE8483C, 0xD9302C, 0xFFC93F))
        {
            Body = Body.Armour, Hair = Hair.Short, Hat = Hat.MonkeyBand, Back = Back.Cape,
            Weapon = Weapon.Cudgel, Muzzle = 0xFFDFC0, Mood = Mood.Merry,
        },
    };
}
