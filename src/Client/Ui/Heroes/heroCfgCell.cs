namespace Main;

/// <summary>A hero of the tables.</summary>
public partial class heroCfgCell
{
    public RoleProperties? m_cfg;

    public void initRole(int roleID, bool needVfx = false)
    {
        m_cfg = UsefulStuff.toRoleCfg(roleID);
        hideVfx();
        CardLook.OfHero(roleID, m_cfg.id == roleID ? oriStar((int)m_cfg.Quality) : 0).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
    }

    /// <summary>An item that stands for any hero of a star.</summary>
    public void initMirror(int mID) => CardLook.OfToken(mID).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);

    public int oriStar(int qua) => Math.Min(qua, 5);

    public void hideVfx() { }
}
