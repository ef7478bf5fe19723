namespace Main;

/// <summary>Stands in for a feature that isn't there yet.</summary>
public partial class FeatureUI
{
    public override void onOpened(object? customData)
    {
        base.onOpened(customData);
        m_view.title = customData as string ?? "";
        m_view.Init();
        m_view.onClose = close;
    }
}
