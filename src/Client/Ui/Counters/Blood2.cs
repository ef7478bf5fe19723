namespace Main;

/// <summary>The small health bar under a hero's card.</summary>
public partial class Blood2
{
    public override void onStart() => m_Status.Changed.Add(() => Style = m_Status.SelectedPage == "Red" ? "bar.health.enemy" : "bar.health");
}
