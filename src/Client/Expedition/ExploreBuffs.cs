using Toybox.Client;

namespace Main;

/// <summary>The buffs (祝福) that the party has collected in this run of the expedition.</summary>
public partial class ExploreBuffs
{
    private const int BuffsPerPage = 12;

    private List<BuffInfo> buffs = [];

    public override void onStart()
    {
        m_arrowStatus.Changed.Add(ShowArrows);
        m_list.RowTapped.Add(ShowDescription);
    }

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        Load().Forget("the party's buffs");
    }

    /// <summary>Called by the close button and by the map's back button. The dialog then fades out and is removed.</summary>
    public override void onClosed() => this.FadeAway();

    private async Task Load()
    {
        var service = NetworkExplore.inst;
        // Unless they are here already, or on their way.
        if (service.addedBuffs == null && !service.isGainAddedBuffs) service.ToGetAddedBuff();
        await service.addedBuffsOperation;
        if (IsDisposed) return;
        // Ids without a buff are left out.
        buffs = [.. (service.addedBuffs ?? []).Select(BattleTables.Current.Buff).OfType<BuffInfo>()];
        m_list.Show<ExploreBuffNode, BuffInfo>(buffs, static (cell, buff) => cell.icon = UsefulStuff.toKitUrl(buff.icon));
        m_empty.visible = buffs.Count == 0;
        m_hint.visible = buffs.Count > 0;
        ShowArrows();
    }

    /// <summary>The list turns pages. Its current page is also that of this window's controller "arrowStatus".</summary>
    private void ShowArrows()
    {
        int page = m_arrowStatus.selectedIndex, lastPage = (buffs.Count - 1) / BuffsPerPage;
        // In spite of its name, this element has both arrows.
        m_turnLeft.m_arrowStatus.SelectedPage = ArrowPage(page, lastPage);
    }

    /// <summary>The controller's pages are named after the place where the list stands; "None" is for a list with one page.</summary>
    private static string ArrowPage(int page, int lastPage)
    {
        if (lastPage == 0) return "None";
        if (page == 0) return "Left";
        return page == lastPage ? "Right" : "Center";
    }

    private void ShowDescription(UiEventArgs args)
    {
        var cell = (ExploreBuffNode)args.Data!;
        var buff = buffs[m_list.IndexOf(cell)];
        cell.m_selected.Play();
        m_turn.Play();
        m_buffName.text = buff.name;
        m_buffDes.text = buff.des;
        m_hint.visible = false;
    }
}
