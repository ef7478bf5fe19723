using Toybox.Client;

namespace Main;

/// <summary>
/// The dialog of a node of the expedition with heroes in cages. The player can rescue one of them, who then fights for the party until the run ends.
/// </summary>
public partial class ExploreSurvivor : IExploreDialog
{
    public ExploreMapInfo mapInfo = new();
    public ExploreSurvivorInfo survivorInfo = new();

    public override void onStart() => m_rescue.onClick.Add(Rescue);

    public void Init(ExploreMapInfo mapInfo)
    {
        this.mapInfo = mapInfo;
        survivorInfo = (ExploreSurvivorInfo)mapInfo.nodeInfo!;
        m_list.Show<ExploreSurvivorNode, HttpRoleInfo>(survivorInfo.heros, static (cell, hero) => cell.Init(hero));
    }

    public override void onOpened() => PubUtils.OpenMaxDialog(this);

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.FadeAway();
    public override void OnUpdate() => m_rescue.greyed = m_list.selectedIndex < 0;

    private async Task Rescue()
    {
        if (survivorInfo.heros.ElementAtOrDefault(m_list.selectedIndex) is not { } hero) return;
        if (!await this.EndNode(() => NetworkExplore.inst.DoSurvivorEvent(mapInfo.id, hero.id))) return;
        MessageUI.Ins.AddMessage("营救成功");
        // The voices are sorted by camp and profession.
        SoundManager.inst.Play(_eSoundLayer.Effect, $"joy_{hero.camp}{hero.job}");
        onClosed();
    }
}

/// <summary>One of the heroes to rescue.</summary>
public partial class ExploreSurvivorNode
{
    public void Init(HttpRoleInfo roleInfo)
    {
        m_heroCell.init(roleInfo);
        m_heroName.text = roleInfo.cfg.name;
        m_CE.text = $"{roleInfo.CE}";
    }
}
