using Toybox.Client;

namespace Main;

/// <summary>A row of stars: up to five gold ones, which are replaced by violet and then by red ones.</summary>
public partial class starRoot
{
    private const float FromLeft = 5, HalfStep = 15, Middle = 80;

    /// <param name="isMiddle">Centres fewer than five stars.</param>
    public void setStar(int starNum, bool isMiddle)
    {
        m_starRoot.x = FromLeft;
        if (starNum > 15) return;
        if (starNum <= 5 && isMiddle) m_starRoot.x = Middle - HalfStep * Math.Max(0, starNum);
        UiLoader[] stars = [m_star1, m_star2, m_star3, m_star4, m_star5];
        var (better, plain) = starNum switch { <= 5 => ("starwhite", "starwhite"), <= 10 => ("star", "starwhite"), _ => ("king", "star") };
        int betterOnes = starNum <= 5 ? 0 : (starNum - 1) % 5 + 1;
        for (int i = 0; i < stars.Length; i++)
        {
            stars[i].visible = starNum > 5 || i < starNum;
            stars[i].Url = UsefulStuff.toKitUrl(i < betterOnes ? better : plain);
        }
    }
}
