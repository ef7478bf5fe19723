/*
 * Supplies the looks that All returns between those of Demons and Sages. Each entry is complete in
 * itself: it refers to no other entry, so one can be changed or moved without touching the rest.
 * The key is the only link to the model, so renaming one here makes the look unreachable under its
 * old name. The objects are shared by all readers for the life of the program.
 */
namespace Toybox.Content.Figures.Heroes;

/// <summary>The looks of the camp 凡人 (mortals): primary colours, cloth, straw, leather.</summary>
/// <remarks>The seven colours: skin, hair, cloth, second cloth, trimmings, item on the back, eyes.</remarks>
internal static partial class HeroLooks
{
    /// <summary>
    /// All seven colours are required, even where no piece uses one: hero30403 names no Back, yet
    /// still passes 0xF2863C for it. The sixth colour would take effect as soon as a Back is added.
    /// Three heroes wear the Headband, hero30001, hero30501 and hero30602, so they are told apart
    /// by Short, Ponytail and Loose hair and by cloth in 0x3F7BE0, 0x55607E and 0xFFD24A.
    /// </summary>
    private static readonly Dictionary<string, HeroLook> Mortals = new()
    {
        // 镖局伙计
        ["hero30001"] = new(new(0xF2C29A, 0x5A3A28, 0x3F7BE0, 0xF5F0E6, 0xE0413C, 0xE0413C, 0x5A3A2A))
        { Hair = Hair.Short, Hat = Hat.Headband, Beard = Beard.Moustache, Weapon = Weapon.Sabre, OffHand = OffHand.RoundShield, Size = .98f },
        // 小郎中
        ["hero30002"] = new(new(0xFFDCC0, 0x8C5A3A, 0x5FB86A, 0xFFF6E0, 0xFFD98A, 0xF2C56A, 0x49A06A))
        { Hair = Hair.Long, Hat = Hat.Straw, Weapon = Weapon.Lantern, OffHand = OffHand.Gourd, Size = .94f },
        // 猎户
        ["hero30301"] = new(new(0xE8B088, 0x6E4426, 0x9A6236, 0xE0C090, 0x6AA84A, 0x7A4E30, 0x4A7A3A))
        { Hair = Hair.Short, Hat = Hat.Fur, Back = Back.Quiver, Beard = Beard.Goatee, Weapon = Weapon.Bow },
        // 花木兰
        ["hero30401"] = new(new(0xFFD9B8, 0x4A2A28, 0xE0413C, 0xF5E6D8, 0xFFC93F, 0xE8503C, 0x8A4A2A))
        { Body = Body.Armour, Hair = Hair.Ponytail, Back = Back.Cape, Weapon = Weapon.Spear },
        // 铁锅厨娘
        ["hero30402"] = new(new(0xFFDCC0, 0xE88A4A, 0xF28A3C, 0xFFFFFF, 0xF2574A, 0xFFFFFF, 0x3A9A6A))
        { Body = Body.Apron, Hair = Hair.TwinBuns, Weapon = Weapon.Ladle, OffHand = OffHand.Pan, Mood = Mood.Merry, Size = .97f },
        // 炮仗师傅
        ["hero30403"] = new(new(0xF0BE96, 0x4A4450, 0xD9302C, 0xFFD24A, 0xFFC23C, 0xF2863C, 0xD0702C))
        { Hair = Hair.Spiky, Beard = Beard.Moustache, Weapon = Weapon.Fireworks, Mood = Mood.Merry },
        // 铸剑师
        ["hero30501"] = new(new(0xD99A70, 0x8A3A22, 0x55607E, 0x9A6236, 0xFF9A3C, 0x7A4A2B, 0xB05A2A))
        {
            Body = Body.Apron, Hair = Hair.Ponytail, Hat = Hat.Headband, Beard = Beard.Full, Weapon = Weapon.Hammer,
            OffHand = OffHand.HotBlade, Mood = Mood.Angry, Size = 1.10f,
        },
        // 皮影师
        ["hero30502"] = new(new(0xF8D4B4, 0x3A2A3E, 0x4A3A78, 0xE8C07A, 0xFFC93F, 0x4A3A78, 0x8A5AC0))
        { Body = Body.Robe, Hair = Hair.Short, Hat = Hat.Wizard, Beard = Beard.Goatee, Weapon = Weapon.Puppets, OffHand = OffHand.Puppet },
        // 愚公
        ["hero30601"] = new(new(0xE0A880, 0xFFFFFF, 0x3F86C8, 0x8A6A4A, 0xF2C04A, 0x8E82B8, 0x6A4A2E))
        { Body = Body.Bare, Hair = Hair.Short, Hat = Hat.Straw, Back = Back.Mountain, Beard = Beard.Full, Weapon = Weapon.Pickaxe, Size = 1.04f },
        // 妙笔画师
        ["hero30602"] = new(new(0xFFDCC0, 0x3A2A30, 0xFFD24A, 0x4AB4F8, 0x4AB4F8, 0xF28AC0, 0x3A7AE0))
        { Hair = Hair.Loose, Hat = Hat.Headband, Back = Back.Paints, Weapon = Weapon.Brush, Mood = Mood.Merry, Size = .98f },
    };
}
