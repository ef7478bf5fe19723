using Toybox.Client;

namespace Main;

/// <summary>The party of the expedition with its current health, and the item that revives all heroes.</summary>
public partial class ExplorePartner
{
    /// <summary>The height of the list on a normal and on a tall canvas.</summary>
    private const float NormalListHeight = 609, TallListHeight = 860;

    public override void onStart() => m_revive.onClick.Add(AskToRevive);

    public override void onOpened()
    {
        PubUtils.OpenMaxDialog(this);
        bool isTall = UiRoot.Ins.height >= ExploreHospital.TallCanvas;
        float listBottom = m_roleList.y + m_roleList.height;
        m_roleList.m_status.SelectedPage = isTall ? "three" : "double";
        m_roleList.height = isTall ? TallListHeight : NormalListHeight;
        // The list grows upwards.
        m_roleList.y = listBottom - m_roleList.height;
        m_roleList.init();
        RefreshPayCount();
    }

    /// <summary>Closes the dialog. The map's back button also calls this.</summary>
    public override void onClosed() => this.FadeAway();

    private void RefreshPayCount()
    {
        long held = NetworkMgr.inst.getItemCount(ExpeditionRules.ReviveItem);
        m_payCount.text = $"{held}[color=#FDEF45]/1[/color]";
        m_canPay.SelectedPage = held < 1 ? "NO" : "YES";
    }

    /// <summary>The revival item is rare, so ask first when no hero is dead. If nobody is even wounded, the server refuses.</summary>
    private void AskToRevive()
    {
        var party = NetworkExplore.inst.statusInfosDictionary.Values;
        bool isOnlyWounded = party.All(static hero => hero.alive) && party.Any(static hero => hero.curHp < hero.hp);
        GrowthScreens.ConfirmLoss(isOnlyWounded ? "没有伙伴倒下" : null, () => ReviveAll().Forget("the revival of the party"));
    }

    private async Task ReviveAll()
    {
        if (!await NetworkExplore.inst.DoAllRevive()) return;
        SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_revive");
        ExploreUI.onRefresh?.Invoke();
        if (IsDisposed) return;
        m_roleList.init();
        RefreshPayCount();
    }
}

/// <summary>The list of the party's heroes, with a tab for each camp. The player can only look at it.</summary>
public partial class ExplorePartnerShow
{
    /// <summary>A shorter list is filled up with empty cards.</summary>
    private const int MinCells = 14;

    private HeroPicker picker = null!;

    public override void onStart()
    {
        picker = new(m_herolist1, MinCells) { touchSwitch = false };
        m_chooseRace.m_raceList.RowTapped.Add(OnTabChange);
        m_herolist1.scrollPane!.Scrolled.Add(OnRefreshDir);
    }

    public void init()
    {
        picker.Roster = ExploreBattle.Ins;
        bool isTall = m_status.SelectedPage == "three";
        m_herolist1.RowCount = isTall ? 4 : 3;
        m_chooseRace.m_raceList.selectedIndex = 0;
        OnTabChange();
    }

    private void OnTabChange()
    {
        picker.chooseRace(m_chooseRace.m_raceList.selectedIndex);
        OnRefreshDir();
    }

    private void OnRefreshDir() => m_turnLeft.ShowDirections(m_herolist1.scrollPane!);
}
