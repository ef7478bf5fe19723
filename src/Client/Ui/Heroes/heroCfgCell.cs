using Toybox.Client;

namespace Main;

/// <summary>A card for a hero from the tables.</summary>
public partial class heroCfgCell
{
    private const int Shines = 4, Rich = 4;
    private const float Hold = .6f, Front = .55f;
    private const float BackMargin = 70, FrontMargin = 8;
    private const int BurstMs = 500;

    public RoleProperties? m_cfg;
    private SceneObjectHost? botWrap, upWrap, starWrap;
    private int showing;

    /// <param name="needVfx">Has no effect; call <see cref="showVfx"/> to show effects.</param>
    public void initRole(int roleID, bool needVfx = false)
    {
        m_cfg = UsefulStuff.toRoleCfg(roleID);
        hideVfx();
        CardLook.OfHero(roleID, m_cfg.id == roleID ? m_cfg.star : 0).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
    }

    /// <summary>Shows an item that replaces any hero with a certain number of stars.</summary>
    public void initMirror(int mID) => CardLook.OfToken(mID).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);

    /// <summary>High-quality heroes appear with a jump and light effects.</summary>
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

    /// <summary>Whether the card shows another hero by now. The effect that has just arrived is then removed.</summary>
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
