using Toybox.Client;

namespace Main;

/// <summary>A hero of the tables.</summary>
public partial class heroCfgCell
{
    private const int Shines = 4, Rich = 4;
    private const float Hold = .6f, Front = .55f;
    private const float BackMargin = 70, FrontMargin = 8;
    private const int BurstMs = 500;

    public RoleProperties? m_cfg;
    private SceneObjectHost? botWrap, upWrap, starWrap;
    private int showing;

    /// <param name="needVfx">Kept for its callers; effects are asked for with <see cref="showVfx"/>.</param>
    public void initRole(int roleID, bool needVfx = false)
    {
        m_cfg = UsefulStuff.toRoleCfg(roleID);
        hideVfx();
        CardLook.OfHero(roleID, m_cfg.id == roleID ? m_cfg.star : 0).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
    }

    /// <summary>An item that stands for any hero of a star.</summary>
    public void initMirror(int mID) => CardLook.OfToken(mID).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);

    /// <summary>Good heroes jump in with light behind and before them.</summary>
    public void showVfx()
    {
        if (m_cfg is { } cfg && (int)cfg.Quality >= Shines) playVfx((int)cfg.Quality == Rich ? "2" : "").Forget();
        else hideVfx();
    }

    public async Task playVfx(string color)
    {
        int round = ++showing;
        bool isBest = (int)m_cfg!.Quality > Rich;
        scale = new(isBest ? 5 : 3);
        AnimateScale(Vector2.One, isBest ? .5 : .2).With(isBest ? Ease.BackInOut : Ease.QuadOut);
        botWrap = await Effects.Play("Eff_CardHoldBot" + color, m_backVfx, botWrap, Hold, margin: BackMargin);
        if (IsOver(round, botWrap)) return;
        upWrap = await Effects.Play("Eff_CardHoldUp" + color, m_frontVfx, upWrap, Front, margin: FrontMargin);
        if (IsOver(round, upWrap)) return;
        starWrap = await Effects.Play("Eff_CardBrustStar" + color, m_starVfx, starWrap, Front, margin: BackMargin);
        if (IsOver(round, starWrap)) return;
        await GameTask.Delay(BurstMs);
        if (round == showing) Effects.Clear(starWrap);
    }

    /// <summary>The card shows another hero by now, so the light that has just come isn't his.</summary>
    private bool IsOver(int round, SceneObjectHost? arrived)
    {
        if (round == showing && !IsDisposed) return false;
        Effects.Clear(arrived);
        return true;
    }

    public void hideVfx()
    {
        showing++;
        foreach (var host in new[] { botWrap, upWrap, starWrap }) Effects.Clear(host);
    }
}
