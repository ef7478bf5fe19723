/*
 * Keeps two tables of looks, one for a camp and one for characters outside the camps, and joins
 * them with the other three through All, the only way in for callers. All is a property with a
 * body, so it reads the dictionaries when it is called, after the class has been initialised. As a
 * static field it could run too early, because the order of static initialisers across the
 * declarations of a partial class isn't defined. Each call builds a new lazy sequence, so code
 * that looks up single keys should copy it into a dictionary once.
 */
namespace Toybox.Content.Figures.Heroes;

/// <summary>The looks of the camp 名士 (sages): black hair, jade, crimson, hats and flags of office.</summary>
/// <remarks>The seven colours: skin, hair, cloth, second cloth, trimmings, item on the back, eyes.</remarks>
internal static partial class HeroLooks
{
    /// <summary>
    /// A piece that is left out means its first enum value, not an error: hero40501 names no Weapon
    /// and so carries only the Scroll in the other hand, and no entry here names Ears, so all have
    /// Round ones. Size is a factor with a default of 1; it goes from .90 for hero40001 to 1.12 for
    /// hero40602, or about 1.62 to 2.02 units against the normal 1.8. A repeated key within the
    /// table would replace the earlier entry without a message, while the same key in two tables
    /// would come out of All twice.
    /// </summary>
    private static readonly Dictionary<string, HeroLook> Sages = new()
    {
        // 书童
        ["hero40001"] = new(new(0xFFE0CC, 0x2A2230, 0x4A8AE0, 0xFFF6E0, 0xBFE3FF, 0xD9A860, 0x3A4A7A))
        {
            Body = Body.Robe, Hair = Hair.TwinBuns, Back = Back.BookBox, Weapon = Weapon.Brush,
            OffHand = OffHand.Book, Mood = Mood.Merry, Size = .90f,
        },
        // 琴师
        ["hero40002"] = new(new(0xFFE0CC, 0x221C2C, 0x5FC8A8, 0xF5FFF6, 0xF2E0A8, 0x5FC8A8, 0x3A7A6A))
        { Body = Body.Robe, Hair = Hair.Long, Weapon = Weapon.Lute, Size = .97f },
        // 荆轲
        ["hero40301"] = new(new(0xF8CFA8, 0x1E1A28, 0x4A4664, 0xC8C0D8, 0xE0413C, 0x4A4664, 0x5A3A3A))
        { Hair = Hair.Ponytail, Hat = Hat.Headband, Weapon = Weapon.Sword, OffHand = OffHand.Scroll, Mood = Mood.Angry },
        // 鲁班
        ["hero40401"] = new(new(0xF2C29A, 0x2A2230, 0x2E9E7A, 0xF5F0E6, 0xF2C04A, 0x2E9E7A, 0x5A3A2A))
        {
            Body = Body.Armour, Hair = Hair.Topknot, Beard = Beard.Goatee, Weapon = Weapon.Hammer,
            OffHand = OffHand.GearShield, Mood = Mood.Merry, Size = 1.06f,
        },
        // 华佗
        ["hero40402"] = new(new(0xFFDCC0, 0xB8B4C4, 0x4E9E5A, 0xE8F4D0, 0xF2C04A, 0x3A7A4A, 0x3A6A4A))
        { Body = Body.Robe, Hair = Hair.Topknot, Hat = Hat.Kerchief, Beard = Beard.Full, Weapon = Weapon.NeedleStaff, OffHand = OffHand.Gourd },
        // 李白
        ["hero40403"] = new(new(0xFFDCC0, 0x1E1A28, 0xFFFFFF, 0xBFE0F0, 0x4A9AD8, 0xD9603C, 0x3A5A8A))
        { Body = Body.Robe, Hair = Hair.Loose, Back = Back.Gourd, Beard = Beard.Moustache, Weapon = Weapon.Sword, Mood = Mood.Merry },
        // 庄周
        ["hero40501"] = new(new(0xFFE4D0, 0x3A3448, 0xD8D0F4, 0xFFFFFF, 0xFFD98A, 0x6A8AF8, 0x7A8AC0))
        { Body = Body.Robe, Hair = Hair.Long, Hat = Hat.Official, Back = Back.ButterflyWings, Beard = Beard.Goatee, OffHand = OffHand.Scroll },
        // 穆桂英
        ["hero40502"] = new(new(0xFFDCC8, 0x241A28, 0xD9302C, 0xFFE6D0, 0x4AC8E0, 0xFF8A5A, 0x6A3A3A))
        { Body = Body.Armour, Hair = Hair.Ponytail, Hat = Hat.Plumes, Back = Back.Flags, Weapon = Weapon.Spear, Mood = Mood.Angry },
        // 诸葛亮
        ["hero40601"] = new(new(0xFFDCC0, 0x2A2634, 0xF8F8FF, 0x3A3A5E, 0x8AC8F8, 0x3A3A5E, 0x3A4A7A))
        { Body = Body.Robe, Hair = Hair.Short, Hat = Hat.Kerchief, Back = Back.Stars, Beard = Beard.Goatee, Weapon = Weapon.Fan },
        // 关公
        ["hero40602"] = new(new(0xD9573C, 0x1E1A28, 0x2F8A4E, 0xE8D6A0, 0xF2C04A, 0x2F8A4E, 0x3A1E1A))
        {
            Body = Body.Armour, Hair = Hair.Short, Hat = Hat.Kerchief, Back = Back.Cape, Beard = Beard.Full,
            Weapon = Weapon.Glaive, Mood = Mood.Angry, Size = 1.12f,
        },
    };

    /// <summary>Characters that can't be summoned. All of them are enemies, and some also speak in the story.</summary>
    private static readonly Dictionary<string, HeroLook> Strangers = new()
    {
        // 孤王
        ["hero9001"] = new(new(0xE4D4E0, 0x1E1826, 0x3A3450, 0x6A4A8E, 0xB04AE8, 0x5A2A7E, 0xA03AE0))
        { Body = Body.Armour, Hair = Hair.Long, Hat = Hat.Crown, Back = Back.Cape, Weapon = Weapon.Sword, Mood = Mood.Angry, Size = 1.15f },
        // 渡苦僧
        ["hero9002"] = new(new(0xD9A888, 0x6A6070, 0x9A98A8, 0xE0B050, 0x8E4A2E, 0x9A98A8, 0x5A5060))
        { Body = Body.Robe, Hair = Hair.Bald, Weapon = Weapon.RingStaff, Beads = true, Size = 1.06f },
        // 守门人
        ["hero9003"] = new(new(0xC8C0D8, 0x3A3A4A, 0x2E3A5E, 0x55628A, 0xE0413C, 0x2E3A5E, 0x3A3A4A))
        { Body = Body.Robe, Hair = Hair.Long, Hat = Hat.Straw, Back = Back.Cape, Weapon = Weapon.Lantern, Mask = true, Size = 1.08f },
        // 守门天兵, 山贼, 鼓妖: common enemies.
        ["soldier"] = new(new(0xE8BE98, 0x4A3A38, 0x6A7AB8, 0xD8DCEC, 0xFFC93F, 0x3F6AD0, 0x4A5A7A))
        { Body = Body.Armour, Hair = Hair.Short, Hat = Hat.Helmet, Weapon = Weapon.Spear, OffHand = OffHand.TallShield },
        ["bandit"] = new(new(0xD9A07A, 0x2E2628, 0x8A5A3A, 0xC8B090, 0x5FA84A, 0x6A4A3A, 0x5A3A2A))
        { Hair = Hair.Loose, Hat = Hat.Headband, Beard = Beard.Full, Weapon = Weapon.Axe, Mood = Mood.Angry, Size = 1.04f },
        ["drummer"] = new(new(0x8AB8D8, 0xF2E0A8, 0x3E4A8E, 0x8E9AD0, 0xFFD94A, 0xE0603C, 0xFFD23C))
        { Body = Body.Bare, Hair = Hair.Flame, Ears = Ears.Pointed, Back = Back.Drums, Weapon = Weapon.Hammer, Tusks = true, Mood = Mood.Merry },
    };

    /// <summary>All looks by the key of their model.</summary>
    public static IEnumerable<KeyValuePair<string, HeroLook>> All => Immortals.Concat(Demons).Concat(Mortals).Concat(Sages).Concat(Strangers);
}
