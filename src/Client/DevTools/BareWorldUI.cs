namespace Main;

/// <summary>Stands in for the hub while a developer looks at the world without it, and leads back.</summary>
public partial class BareWorldUI
{
    public override void onStart() => onClick.Add(Leave);

    private void Leave()
    {
        close();
        StartUI.Open();
    }
}
