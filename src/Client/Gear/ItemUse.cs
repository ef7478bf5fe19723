using System.Globalization;
using Main;

namespace Toybox.Client;

/// <summary>The rules for using items, shared by the bag and its two dialogs.</summary>
public static class ItemUse
{
    /// <summary>A box with rewards, of any kind.</summary>
    public static bool IsBox(ItemCfg row) => row.itemType is E_ItemType.小时礼包3 or E_ItemType.奖励礼包4 or E_ItemType.自选礼包5;
    /// <summary>A box (自选礼包) from which the player chooses a reward.</summary>
    public static bool IsChoice(ItemCfg row) => row.itemType == E_ItemType.自选礼包5;
    /// <summary>A shard (碎片). Several equal ones are composed into a hero.</summary>
    public static bool IsShard(ItemCfg row) => row.itemType is E_ItemType.指定英雄碎片6 or E_ItemType.随机英雄碎片7;

    /// <summary>How many boxes of a stack can be opened, or how many heroes can be composed from its shards.</summary>
    public static long Uses(ItemCfg row, long count)
    {
        if (IsBox(row)) return count;
        int shardsForHero = row.value2;
        return IsShard(row) && shardsForHero > 0 ? count / shardsForHero : 0;
    }

    /// <summary>Fills the elements that both dialogs have in their upper part.</summary>
    internal static void Describe(HttpItemInfo stack, itemCell cell, UiText name, UiText count, UiText description, UiLabel kind, UiLabel grade)
    {
        var look = ItemLook.Of(stack);
        cell.showTip = false;
        cell.init(look);
        name.text = look.Name;
        name.Color = QualityLook.NameColor(look.Quality);
        count.text = stack.count.ToString(CultureInfo.InvariantCulture);
        description.text = look.Text;
        kind.title = look.KindName;
        grade.title = QualityLook.Grade(look.Quality);
        grade.visible = look.Quality > 0;
    }
}
