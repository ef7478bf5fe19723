namespace Toybox.Config;

/// <summary>A piece of equipment, or a stack of equal free ones, which has no uid.</summary>
public class HttpEquipInfo
{
    public string id = "";

    /// <summary>Uid of the wearer; empty when free.</summary>
    public string heroId = "";

    public int equipmentId;
    public int position;
    public int star;
    public int advance;

    /// <summary>Row id of the hero whom the piece favours, and the one a remake offers.</summary>
    public int exclusive, newExclusive;

    public int exp;
    public int count;

    public HttpEquipInfo clone() => (HttpEquipInfo)MemberwiseClone();

    /// <summary>A copy that stands for so many of the pieces.</summary>
    public HttpEquipInfo WithCount(int pieces)
    {
        var copy = clone();
        copy.count = pieces;
        return copy;
    }
}

public class HttpRuneInfo
{
    public string id = "";

    /// <summary>Uid of the wearer; empty when free.</summary>
    public string heroId = "";

    public int runeId;
    public int position;
    public int baseProp1, basePropValue1;
    public int baseProp2, basePropValue2;
    public int baseProp3, basePropValue3;
    public int baseAbility1, baseAbility2;
    public int evolve;

    /// <summary>What a remake offers, until it is accepted.</summary>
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
