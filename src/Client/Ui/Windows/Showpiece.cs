namespace Main;

public partial class Showpiece
{
    /// <summary>With less height than this, the model would be too small to see.</summary>
    public const float LeastHeight = 200;

    private const float MostHeight = 540;

    public override void onStart()
    {
        Resized.Add(Fit);
        Fit();
    }

    private void Fit()
    {
        m_icon.visible = height >= LeastHeight;
        m_icon.height = Math.Min(height, MostHeight);
        m_icon.y = height - m_icon.height;
    }
}
