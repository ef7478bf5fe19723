using Toybox.Client;

namespace Main;

/// <summary>A row of stars: up to five gold ones, which are replaced by violet and then by red ones.</summary>
public partial class starRoot
{
    private const float FromLeft = 5, HalfStep = 15, Middle = 80;
    private const string Gold = "starwhite", Violet = "star", Red = "king";

    /// <param name="isMiddle">Centres fewer than five stars.</param>
    public void setStar(int starNum, bool isMiddle)
    {
        m_starRoot.x = FromLeft;
        // More can't be shown, so the stars stay as they were.
        if (starNum > 15) return;
        if (starNum <= 5 && isMiddle) m_starRoot.x = Middle - HalfStep * Math.Max(0, starNum);
        // With 7 stars, for example, two of the five gold stars are replaced by violet ones.
        var (replacement, basic) = starNum switch { <= 5 => (Gold, Gold), <= 10 => (Violet, Gold), _ => (Red, Violet) };
        int replaced = starNum <= 5 ? 0 : (starNum - 1) % 5 + 1;
        UiLoader[] stars = [m_star1, m_star2, m_star3, m_star4, m_star5];
        for (int i = 0; i < stars.Length; i++)
        {
            stars[i].visible = starNum > 5 || i < starNum;
            stars[i].Url = UsefulStuff.toKitUrl(i < replaced ? replacement : basic);
        }
    }
}
