using System.Globalization;

namespace Main;

/// <summary>The label of a house, with a tail that points at it.</summary>
public partial class cityBtn
{
    private const float Around = 82;

    public void Fit()
    {
        float words = m_title.NaturalSize.X;
        width = words + Around;
        m_title.width = words + 4;
    }

    /// <summary>Moves the tail to the house, in pixels from the label's centre.</summary>
    public void Point(float offset)
    {
        string param = (MathF.Round(offset / 2) * 2).ToString(CultureInfo.InvariantCulture);
        if (m_sign.Param != param) m_sign.Param = param;
    }
}
