using System.Globalization;

namespace Main;

/// <summary>The label of a house in the town (城市按钮), with a tail that points at the house.</summary>
public partial class cityBtn
{
    // The space for the icon and the edges of the label, and a reserve so that the title isn't cut off. In pixels.
    private const float IconAndEdges = 82, TitleReserve = 4;

    /// <summary>Makes the label as wide as its title needs.</summary>
    public void Fit()
    {
        float titleWidth = m_title.NaturalSize.X;
        width = titleWidth + IconAndEdges;
        m_title.width = titleWidth + TitleReserve;
    }

    /// <summary>Moves the tail to the house, in pixels from the label's centre.</summary>
    public void Point(float offset)
    {
        // The sign is drawn by code, which takes the tail's position as a text. Only every second pixel, because each change is drawn again.
        string param = (MathF.Round(offset / 2) * 2).ToString(CultureInfo.InvariantCulture);
        if (m_sign.Param != param) m_sign.Param = param;
    }
}
