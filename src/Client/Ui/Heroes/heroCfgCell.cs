using Toybox.Client;

namespace Main;

/// <summary>A card for a hero from the tables.</summary>
public partial class heroCfgCell
{
    // Epic heroes.
    private const RoleQuality FirstWithEffects = RoleQuality.史诗;
    private const float BackScale = .6f, FrontScale = .55f;
    private const float BackMargin = 70, FrontMargin = 8;
    private const int BurstMs = 500;

    public RoleProperties? m_cfg;
    /// <summary>The effects behind the card, in front of it, and the burst of stars.</summary>
    private SceneObjectHost? botWrap, upWrap, starWrap;
    /// <summary>Counts how often effects were started or hidden. A running <see cref="playVfx"/> stops when it isn't the latest.</summary>
    private int latestPlay;

    /// <param name="needVfx">Has no effect; call <see cref="showVfx"/> to show effects.</param>
    public void initRole(int roleID, bool needVfx = false)
    {
        m_cfg = UsefulStuff.toRoleCfg(roleID);
        hideVfx();
        // An id that isn't in the table gives an empty row.
        int star = m_cfg.id == roleID ? m_cfg.star : 0;
        CardLook.OfHero(roleID, star).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);
    }

    /// <summary>Shows an item that replaces any hero with a certain number of stars.</summary>
    public void initMirror(int mID) => CardLook.OfToken(mID).Show(m_heroIcon.m_icon, m_quality, m_race, m_starRoot);

    /// <summary>High-quality heroes appear with a jump and light effects.</summary>
    public void showVfx()
    {
        if (m_cfg == null || m_cfg.Quality < FirstWithEffects) hideVfx();
        else playVfx(m_cfg.Quality == FirstWithEffects ? "2" : "").Forget();
    }

    /// <param name="color">The end of the effects' names: "2" for the lowest quality that has effects, empty for those above it.</param>
    public async Task playVfx(string color)
    {
        int play = ++latestPlay;
        bool isBest = m_cfg!.Quality > FirstWithEffects;
        scale = new(3);
        AnimateScale(Vector2.One, isBest ? .5 : .2).With(isBest ? Ease.BackInOut : Ease.QuadOut);
        botWrap = await Effects.Play("Eff_CardHoldBot" + color, m_backVfx, botWrap, BackScale, margin: BackMargin);
        if (IsOver(play, botWrap)) return;
        upWrap = await Effects.Play("Eff_CardHoldUp" + color, m_frontVfx, upWrap, FrontScale, margin: FrontMargin);
        if (IsOver(play, upWrap)) return;
        starWrap = await Effects.Play("Eff_CardBrustStar" + color, m_starVfx, starWrap, FrontScale, margin: BackMargin);
        if (IsOver(play, starWrap)) return;
        await GameTask.Delay(BurstMs);
        if (play == latestPlay) Effects.Clear(starWrap);
    }

    /// <summary>Whether the card shows another hero by now. The effect that has just arrived is then removed.</summary>
    private bool IsOver(int play, SceneObjectHost? arrived)
    {
        if (play == latestPlay && !IsDisposed) return false;
        Effects.Clear(arrived);
        return true;
    }

    public void hideVfx()
    {
        latestPlay++;
        foreach (var host in new[] { botWrap, upWrap, starWrap }) Effects.Clear(host);
    }
}
