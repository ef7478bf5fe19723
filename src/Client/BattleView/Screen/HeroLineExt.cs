using Toybox.Client;

namespace Main;

/// <summary>The turn order at the top of the battle screen: the active fighter and those after him.</summary>
public partial class HeroLineExt
{
    private IReadOnlyList<BattleProperties> actors = [];

    /// <summary>Plays the entrance of the turn order.</summary>
    public void StartBattle()
    {
        m_refreshList.Stop();
        m_start.Play();
        m_enterList.Play();
    }

    /// <summary>Called when a round begins. The list isn't copied: the fight removes the old enemies from it when a new wave comes.</summary>
    public void ChangeHeroList(IReadOnlyList<BattleProperties> order)
    {
        actors = order;
        ChangeSelected(index: 0);
    }

    /// <param name="index">The place of the active fighter in the order of the round.</param>
    public void ChangeSelected(int index)
    {
        if (actors.Count == 0) return;
        index = Math.Clamp(index, 0, actors.Count - 1);
        m_acting.Init(actors[index], isActing: true);
        // Fighters who have had their turn are listed last, because they act again in the next round.
        BattleProperties[] next = [.. actors.Skip(index + 1), .. actors.Take(index)];
        m_heroList.Show<HeroShowButtonExt, BattleProperties>(next, OnListRender);
        m_refreshList.Play();
    }

    private static void OnListRender(HeroShowButtonExt head, BattleProperties fighter) => head.Init(fighter, isActing: false);
}

/// <summary>The head of a fighter in the turn order.</summary>
public partial class HeroShowButtonExt
{
    private BattleProperties? roleInfo;

    public void Init(BattleProperties fighter, bool isActing)
    {
        roleInfo = fighter;
        string sidePage = fighter.side == TeamSide.OwnSide ? "own" : "enemy";
        m_side.SelectedPage = isActing ? "acting" : sidePage;
        m_node.Url = fighter.build.Info?.cfg.icon ?? "";
        OnUpdate();
    }

    public override void OnUpdate() => m_status.SelectedPage = roleInfo is { isDead: true } ? "Dead" : "Alive";
}
