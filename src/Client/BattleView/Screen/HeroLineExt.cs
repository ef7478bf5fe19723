using Toybox.Client;

namespace Main;

/// <summary>Whose turn it is, and who comes after him.</summary>
public partial class HeroLineExt
{
    private IReadOnlyList<BattleProperties> actors = [];

    public void StartBattle()
    {
        m_refreshList.Stop();
        m_start.Play();
        m_enterList.Play();
    }

    /// <summary>A round has begun. The list is the fight's own.</summary>
    public void ChangeHeroList(IReadOnlyList<BattleProperties> order)
    {
        actors = order;
        ChangeSelected(0);
    }

    public void ChangeSelected(int index)
    {
        if (actors.Count == 0) return;
        index = Math.Clamp(index, 0, actors.Count - 1);
        m_acting.Init(actors[index], isActing: true);
        // Fighters who have had their turn stand last, because they act again in the next round.
        BattleProperties[] next = [.. actors.Skip(index + 1), .. actors.Take(index)];
        m_heroList.Show<HeroShowButtonExt, BattleProperties>(next, OnListRender);
        m_refreshList.Play();
    }

    private static void OnListRender(HeroShowButtonExt head, BattleProperties fighter) => head.Init(fighter, isActing: false);
}

public partial class HeroShowButtonExt
{
    private BattleProperties? roleInfo;

    public void Init(BattleProperties fighter, bool isActing)
    {
        roleInfo = fighter;
        m_side.SelectedPage = isActing ? "acting" : fighter.side == TeamSide.OwnSide ? "own" : "enemy";
        m_node.Url = fighter.build.Info?.cfg.icon ?? "";
        OnUpdate();
    }

    public override void OnUpdate() => m_status.SelectedPage = roleInfo is { isDead: true } ? "Dead" : "Alive";
}
