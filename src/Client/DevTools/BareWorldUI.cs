namespace Main;

/// <summary>Replaces the hub while a developer looks at the world without it; a tap returns to the hub.</summary>
public partial class BareWorldUI
{
    public override void onStart() => onClick.Add(Leave);

    private void Leave()
    {
        close();
        StartUI.Open();
    }
}
