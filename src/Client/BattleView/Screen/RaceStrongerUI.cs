namespace Main;

/// <summary>The window that explains which camp (race) is stronger than which.</summary>
public partial class RaceStrongerUI
{
    public override void onStart()
    {
        base.onStart();
        m_close.onClick.Add(close);
        m_back.onClick.Add(close);
    }
}
