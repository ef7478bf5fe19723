namespace Toybox.Config;

/// <summary>A piece of equipment, or a stack of equal free ones, which has no uid.</summary>
public class HttpEquipInfo
{
    public string id = "";

    /// <summary>Uid of the wearer; empty when free.</summary>
    public string heroId = "";

    /// <summary>The row of "equip".</summary>
    public int equipmentId;
    public int position;
    public int star;
    /// <summary>The rank.</summary>
    public int advance;

    /// <summary>The row id of the hero that the piece favours, and of the one that a remake offers instead.</summary>
    public int exclusive, newExclusive;

    /// <summary>Experience since the last star.</summary>
    public int exp;
    public int count;

    public HttpEquipInfo clone() => (HttpEquipInfo)MemberwiseClone();

    /// <summary>A copy of this record for the given number of pieces.</summary>
    public HttpEquipInfo WithCount(int pieces)
    {
        var copy = clone();
        copy.count = pieces;
        return copy;
    }
}

/// <summary>A rune (法宝) with the stats and abilities that were drawn for it.</summary>
public class HttpRuneInfo
{
    public string id = "";

    /// <summary>Uid of the wearer; empty when free.</summary>
    public string heroId = "";

    public int runeId;
    public int position;
    public int baseProp1, basePropValue1;
    public int baseProp2, basePropValue2;
    /// <summary>0 until the rune is tempered for the first time.</summary>
    public int baseProp3, basePropValue3;
    public int baseAbility1, baseAbility2;
    /// <summary>How often it was tempered.</summary>
    public int evolve;

    /// <summary>The result of a remake, until the player accepts it.</summary>
    public HttpRuneInfo? rebuildStatus;

    public void clone(HttpRuneInfo cloneObj)
    {
        id = cloneObj.id;
        heroId = cloneObj.heroId;
        runeId = cloneObj.runeId;
        position = cloneObj.position;
        baseProp1 = cloneObj.baseProp1;
        basePropValue1 = cloneObj.basePropValue1;
        baseProp2 = cloneObj.baseProp2;
        basePropValue2 = cloneObj.basePropValue2;
        baseProp3 = cloneObj.baseProp3;
        basePropValue3 = cloneObj.basePropValue3;
        baseAbility1 = cloneObj.baseAbility1;
        baseAbility2 = cloneObj.baseAbility2;
        evolve = cloneObj.evolve;
        rebuildStatus = cloneObj.rebuildStatus;
    }
}
