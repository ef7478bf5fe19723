namespace Main;

/// <summary>A picture of a toy that stands on a panel, in the height that the panel leaves free.</summary>
public partial class Showpiece
{
    /// <summary>With less height than this, the toy would be too small to see, and is hidden.</summary>
    public const float MinHeight = 200;

    private const float MaxHeight = 540;

    public override void onStart()
    {
        Resized.Add(Fit);
        Fit();
    }

    private void Fit()
    {
        m_icon.visible = height >= MinHeight;
        m_icon.height = Math.Min(height, MaxHeight);
        m_icon.y = height - m_icon.height;
    }
}
