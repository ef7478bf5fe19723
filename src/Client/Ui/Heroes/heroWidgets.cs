using Toybox.Client;

namespace Main;

/// <summary>A hero's name: a picture if there is one, otherwise text.</summary>
public partial class heroName
{
    public void init(int id)
    {
        m_firstName.Url = Lettering($"heroname{id}");
        m_afterName.Url = Lettering($"aftername_{id}");
        m_afterName.visible = m_afterName.Url.Length > 0;
        m_words.text = m_firstName.Url.Length > 0 ? "" : UsefulStuff.toRoleCfg(id).name;
        if (m_words.text.Length > 0) width = m_words.NaturalSize.X;
    }

    private static string Lettering(string name) => Pictures.Has(name) ? UsefulStuff.toKitUrl(name) : "";
}

/// <summary>The badge for a hero's quality, with a glow from the fourth quality on.</summary>
public partial class heroQuality
{
    private const int FirstGlow = 3, Best = 7, GlowMargin = 72;

    private SceneObjectHost? gw;

    public void showVfx()
    {
        int page = m_quality.selectedIndex;
        if (page >= FirstGlow && page < Best) Play(page).Forget();
        else Effects.Clear(gw);
    }

    public void destoryVfx()
    {
        Effects.Clear(gw);
        gw = null;
    }

    private async Task Play(int page)
    {
        var shown = await Effects.Play($"Eff_UILevel{Best - page}", m_vfxRoot, gw, margin: GlowMargin);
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
        _ = new heroItemListController(m_heroList, data);
    }
}
