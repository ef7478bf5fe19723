namespace Toybox.Config;

/// <summary>The stats of one piece of equipment.</summary>
public sealed class EquipInfo : PropGroup
{
    // Some numbers are floats although the rest is calculated with doubles: the stats of existing heroes depend on this rounding.

    /// <summary>Factor on the first two main stats while the hero whom the piece favours wears it.</summary>
    private const double ExclusiveFactor = 1.3f;

    private readonly IPlayerState? player;
    private EquipCfg? m_cfg;

    public readonly HttpEquipInfo m_httpInfo;
    public int m_equipID, m_star, m_rank;

    public EquipInfo(HttpEquipInfo _httpEquipInfo, IPlayerState? player = null, CfgMgr? tables = null) : base(tables)
    {
        this.player = player ?? GameContext.CurrentOrNull?.Find<IPlayerState>();
        m_httpInfo = _httpEquipInfo;
        refresh();
        addProp(prop1);
        addProp(prop2);
        addProp(prop3);
        if (m_star >= 5) addProp(star5Prop);
        if (m_star >= 10) addProp(star10Prop);
        if (m_star >= 15) addProp(star15Prop);
    }

    /// <summary>Reads star, rank and row from the record again; the calculated stats don't change.</summary>
    public void refresh() => (m_equipID, m_star, m_rank) = (m_httpInfo.equipmentId, m_httpInfo.star, m_httpInfo.advance);

    public EquipCfg cfg => m_cfg ??= Tables.equipCfg.getItem(m_equipID);

    // The three main stats, nothing where the piece has fewer.
    public PropBase? prop1 => getProp1(m_star, m_rank);
    public PropBase? prop2 => getProp2(m_star, m_rank);
    // The third stat grows with the first one's factor, and favours nobody.
    public PropBase? prop3 => MainStat(2, m_star, m_rank, growth: 0, exclusive: false);

    // The same stats at another star and rank, to preview an upgrade.
    public PropBase? getProp1(int star, int rank) => MainStat(0, star, rank, growth: 0, isExclusice);
    public PropBase? getProp2(int star, int rank) => MainStat(1, star, rank, growth: 1, isExclusice);

    /// <param name="index">Which main stat, counted from 0.</param>
    /// <param name="growth">Which factor of the cell advanceAdd is applied for each rank.</param>
    private PropBase? MainStat(int index, int star, int rank, int growth, bool exclusive)
    {
        if (cfg.baseProp.Length == 0) throw new InvalidOperationException($"The equipment {m_equipID} has no main stat in the table \"equip\".");
        double[][] stats = Tables.CellNumbers(cfg.baseProp), factors = Tables.CellNumbers(cfg.advanceAdd);
        if (index >= stats.Length) return null;
        var (stat, baseValue, perStar) = ((int)stats[index][0], stats[index][1], (float)stats[index][2]);
        // A stat without a factor is lost from the first rank on; ./dev data reports that.
        float perRank = growth < factors.Length ? (float)factors[growth][0] : 0;
        double value = (baseValue + perStar * star) * Math.Pow(perRank, rank);
        return new(stat, exclusive ? value * ExclusiveFactor : value);
    }

    public PropBase? star5Prop => Bonus(cfg.s5Prop);
    public PropBase? star10Prop => Bonus(cfg.s10Prop);
    public PropBase? star15Prop => Bonus(cfg.s15Prop);

    // "is var" is always true; it only gives the first entry a name.
    private PropBase? Bonus(string cell) =>
        UsefulStuff.isNotNullCfgValue(cell) && Tables.CellNumbers(cell)[0] is var stat ? new((int)stat[0], stat[1]) : null;

    /// <summary>Whether the hero that the piece favours wears it.</summary>
    public bool isExclusice =>
        !string.IsNullOrEmpty(m_httpInfo.heroId) && player?.Role(m_httpInfo.heroId) is { } wearer && wearer.heroId == m_httpInfo.exclusive;

    /// <summary>Combat power.</summary>
    public double calCE() => Math.Floor(totalCombatValue);

    public int maxStar => getMaxStar(m_rank);
    public int getMaxStar(int rank) => (int)MaxStars[rank];
    public int maxRank => MaxStars.Length - 1;

    private double[] MaxStars => Tables.CellNumbers(Tables.equipLvCfg.getItem(cfg.lv).maxStar)[0];

    public string getName() => m_httpInfo.exclusive > 0 ? $"{cfg.name}【{Tables.roleCfg.getItem(m_httpInfo.exclusive).name}】" : cfg.name;
}
