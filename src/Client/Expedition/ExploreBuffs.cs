using Toybox.Client;

namespace Main;

/// <summary>The buffs that the party has collected in this run.</summary>
public partial class ExploreBuffs
{
    private const int OnPage = 12;

    private List<BuffInfo> buffs = [];

    public override void onStart()
    {
        m_arrowStatus.Changed.Add(ShowArrows);
        m_list.RowTapped.Add(Explain);
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        Load().Forget("the blessings");
    }

    public override void onClosed() => this.FadeAway();

    private async Task Load()
    {
        var service = NetworkExplore.inst;
        if (service.addedBuffs == null && !service.isGainAddedBuffs) service.ToGetAddedBuff();
        await service.addedBuffsOperation;
        if (IsDisposed) return;
        buffs = [.. (service.addedBuffs ?? []).Select(BattleTables.Current.Buff).OfType<BuffInfo>()];
        m_list.Show<ExploreBuffNode, BuffInfo>(buffs, static (cell, buff) => cell.icon = UsefulStuff.toKitUrl(buff.icon));
        m_empty.visible = buffs.Count == 0;
        m_hint.visible = buffs.Count > 0;
        ShowArrows();
    }

    private void ShowArrows()
    {
        int last = (buffs.Count - 1) / OnPage, page = m_arrowStatus.selectedIndex;
        m_turnLeft.m_arrowStatus.SelectedPage = last == 0 ? "None" : page == 0 ? "Left" : page == last ? "Right" : "Center";
    }

    private void Explain(UiEventArgs args)
    {
        var cell = (ExploreBuffNode)args.Data!;
        var buff = buffs[m_list.IndexOf(cell)];
        cell.m_selected.Play();
        m_turn.Play();
        (m_buffName.text, m_buffDes.text) = (buff.name, buff.des);
        m_hint.visible = false;
    }
}
