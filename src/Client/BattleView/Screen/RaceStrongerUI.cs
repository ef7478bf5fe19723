namespace Main;

public partial class RaceStrongerUI
{
    public override void onStart()
    {
        base.onStart();
        m_close.onClick.Add(close);
        m_back.onClick.Add(close);
    }
}
