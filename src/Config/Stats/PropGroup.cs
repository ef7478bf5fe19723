namespace Toybox.Config;

/// <summary>One stat in a <see cref="PropGroup"/>.</summary>
public sealed class PropBase(int id, double num)
{
    public int propID = id;
    /// <summary>In the stat's own unit: 15 means 15 % for a percentage.</summary>
    public double propNum = num;

    public string pName() => UsefulStuff.toPropCfg(propID).name;
    public string pValueStr() => propNum.ToString("F0", System.Globalization.CultureInfo.InvariantCulture) + UsefulStuff.isPerProp(propID);
    /// <summary>The combat power of this stat alone.</summary>
    public double calCE() => calCE(CfgMgr.inst);
    internal double calCE(CfgMgr cfg) => Math.Floor(propNum * cfg.propInfoCfg.getItem(propID).combatRatio);
}

/// <summary>Adds up stats from many sources, and combines the four main stats.</summary>
public class PropGroup(CfgMgr? tables = null)
{
    protected readonly CfgMgr Tables = tables ?? CfgMgr.inst;

    public readonly Dictionary<int, PropBase> m_propGroupDic = [];

    public void addProp(Dictionary<int, PropBase> dic)
    {
        foreach (var prop in dic.Values) addProp(prop);
    }

    /// <summary>Adds a stat. The group may keep this object and add later stats to it, so the caller must not use it any more.</summary>
    public void addProp(PropBase? pb)
    {
        if (pb is null) return;
        if (m_propGroupDic.TryGetValue(pb.propID, out var held)) held.propNum += pb.propNum;
        else m_propGroupDic.Add(pb.propID, pb);
    }

    public void addProp(int propId, double propValue)
    {
        if (propId <= 0) return;
        if (m_propGroupDic.TryGetValue(propId, out var held)) held.propNum += propValue;
        else m_propGroupDic.Add(propId, new(propId, propValue));
    }

    protected void addProp(E_PropID propId, double propValue) => addProp((int)propId, propValue);

    public bool CheckProp(int propId) => m_propGroupDic.ContainsKey(propId);

    public double getProp(E_PropID type) => Raw((int)type);

    /// <summary>The value as fights use it: percentages are divided by 100.</summary>
    public float getProp(PropType type)
    {
        double value = Raw((int)type);
        return (float)(Tables.propInfoCfg.getItem((int)type).isPercent > 0 ? value * 0.01 : value);
    }

    private double Raw(int id) => m_propGroupDic.TryGetValue(id, out var held) ? held.propNum : 0;

    public double totalHpd => Total(E_PropID.BaseHp, E_PropID.GlobalHp, E_PropID.BaseHpPc, E_PropID.GlobalHpPc);
    public double totalAtkd => Total(E_PropID.BaseAtk, E_PropID.GlobalAtk, E_PropID.BaseAtkPc, E_PropID.GlobalAtkPc);
    public double totalDefd => Total(E_PropID.BaseDef, E_PropID.GlobalDef, E_PropID.BaseDefPc, E_PropID.GlobalDefPc);
    public double totalSpdd => Total(E_PropID.BaseSpd, E_PropID.GlobalSpd, E_PropID.BaseSpdPc, E_PropID.GlobalSpdPc);

    public int totalHp => (int)totalHpd;
    public int totalAtk => (int)totalAtkd;
    public int totalDef => (int)totalDefd;
    public int totalSpd => (int)totalSpdd;
    public int CurrentHp => (int)getProp(E_PropID.CurHp);

    private double Total(E_PropID flat, E_PropID global, E_PropID percent, E_PropID globalPercent) =>
        (getProp(flat) + getProp(global)) * (getProp(percent) / 100 + 1) * (getProp(globalPercent) / 100 + 1);

    /// <summary>The combat power of the stats. A main stat counts as a whole, and only if its flat part is present.</summary>
    public double totalCombatValue
    {
        get
        {
            double sum = 0;
            foreach (var prop in m_propGroupDic.Values) sum += Worth(prop);
            return sum;
        }
    }

    /// <summary>The combat power that one entry adds. The shares of a main stat add none, because they are in its total.</summary>
    public double Worth(PropBase prop) => (E_PropID)prop.propID switch
    {
        E_PropID.BaseAtk => PowerOf(totalAtkd, prop.propID),
        E_PropID.BaseHp => PowerOf(totalHpd, prop.propID),
        E_PropID.BaseDef => PowerOf(totalDefd, prop.propID),
        E_PropID.BaseSpd => PowerOf(totalSpdd, prop.propID),
        >= E_PropID.BaseAtkPc and <= E_PropID.BaseSpdPc => 0,
        // Accounts give only attack and health to all their heroes, so the other global stats are missing here.
        E_PropID.GlobalAtk or E_PropID.GlobalHp or E_PropID.GlobalAtkPc or E_PropID.GlobalHpPc => 0,
        _ => prop.calCE(Tables),
    };

    private double PowerOf(double total, int id) => Math.Floor(total * Tables.propInfoCfg.getItem(id).combatRatio);

    public float hit => getProp(PropType.Hit);
    public float avd => getProp(PropType.Avd);
    public float crt => getProp(PropType.Crt);
    /// <summary>Despite its name, the defence against critical hits.</summary>
    public float crt_hit => getProp(PropType.Crt_Def);
    public float buff_hit => getProp(PropType.Control_hit);
    public float buff_def => getProp(PropType.Control_def);
    public float atk_add => getProp(PropType.Atk_add);
    public float atk_reduce => getProp(PropType.Atk_reduce);
    public float matk_add => getProp(PropType.Matk_add);
    public float matk_reduce => getProp(PropType.Matk_reduce);
    public float crthurt_add => getProp(PropType.Crthurt_add);
    public float crthurt_reduce => getProp(PropType.Crthurt_reduce);
    public float treat_add => getProp(PropType.Treat_add);
    public float treat_reduce => getProp(PropType.Treat_reduce);
    public float hurt_add => getProp(PropType.Hurt_add);
    public float hurt_reduce => getProp(PropType.Hurt_reduce);
    public float luck_add => getProp(PropType.Luck_add);
    public float luck_reduce => getProp(PropType.Luck_reduce);
}
