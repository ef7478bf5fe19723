namespace Main;

/// <summary>The place of the story map in the hub.</summary>
public partial class MapUI
{
    public StartUI? startUI;

    public void initUI() { }
    public void InitCityTitle() { }
}
