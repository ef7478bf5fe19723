using Toybox.Client;

namespace Main;

/// <summary>A hero's name: a picture if there is one, otherwise text.</summary>
public partial class heroName
{
    public void init(int id)
    {
        m_firstName.Url = PictureOrNone($"heroname{id}");
        m_afterName.Url = PictureOrNone($"aftername_{id}");
        m_afterName.visible = m_afterName.Url.Length > 0;
        m_words.text = m_firstName.Url.Length > 0 ? "" : UsefulStuff.toRoleCfg(id).name;
        if (m_words.text.Length > 0) width = m_words.NaturalSize.X;
    }

    private static string PictureOrNone(string name) => Pictures.Has(name) ? UsefulStuff.toKitUrl(name) : "";
}

/// <summary>The badge for a hero's quality, with a glow from the fourth quality on.</summary>
public partial class heroQuality
{
    // Pages count from 0. The glows are numbered from the best quality (1) down to the fourth (4).
    private const int FirstPageWithGlow = 3, Pages = 7;
    private const int GlowMargin = 72;

    /// <summary>The glow.</summary>
    private SceneObjectHost? gw;

    public void showVfx()
    {
        int page = m_quality.selectedIndex;
        if (page >= FirstPageWithGlow && page < Pages) Play(page).Forget();
        else Effects.Clear(gw);
    }

    public void destoryVfx()
    {
        Effects.Clear(gw);
        gw = null;
    }

    private async Task Play(int page)
    {
        var shown = await Effects.Play($"Eff_UILevel{Pages - page}", m_vfxRoot, gw, margin: GlowMargin);
        // The cell may show another hero by now.
        if (IsDisposed || m_quality.selectedIndex != page) Effects.Clear(shown);
        else gw = shown;
    }
}

/// <summary>Shows the heroes from a list of rewards.</summary>
public partial class heroList
{
    public List<HttpResultItem> m_data = [];

    public void initData(List<HttpResultItem> data)
    {
        m_data = data;
        // The constructor fills the list.
        _ = new heroItemListController(m_heroList, data);
    }
}
