namespace Main;

/// <summary>Stands in for a feature that isn't there yet.</summary>
public partial class FeatureUI
{
    public void onOpened(string title)
    {
        m_view.title = title;
        m_view.Init();
        m_view.onClose = close;
    }
}
