using Toybox.Client;

namespace Main;

/// <summary>The void realm and today's camp realm: their stages, chests and best players.</summary>
[Feature(E_SYSTEM_TYPE.Phantom)]
public partial class PhantomUI
{
    /// <summary>The two tabs in the layout. "devil" is today's camp realm, whichever camp that is.</summary>
    private const string BasePage = "vacant", OtherPage = "devil";

    /// <summary>How many of a realm's best players are shown.</summary>
    private const int TopPlaces = 3;

    private const int VoidRealm = (int)PhantomStageType.vacant;

    /// <summary>Whether closing returns to the adventure hub.</summary>
    public bool isAventure;

    /// <summary>The stages of the realm that is shown.</summary>
    private List<PhantomInfo> selectPhantoms = [];

    private static NetworkPhantom Service => NetworkPhantom.inst;
    /// <summary>Whether the player has unlocked the camp realms.</summary>
    private static bool IsOtherOpen => UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.PhantomOther);

    /// <summary>The realm that is shown.</summary>
    private int Realm => m_page.SelectedPage == BasePage ? VoidRealm : Service.OtherRealm;

    private PhantomTreasure[] Chests => [m_reward1, m_reward2, m_reward3];

    /// <summary>The selected stage, whose chests are shown.</summary>
    private PhantomInfo? selectedInfo => selectPhantoms.ElementAtOrDefault(m_list.selectedIndex);

    /// <summary>The only stage that is ready to fight, which need not be the selected one; null when all are passed.</summary>
    private PhantomInfo? NextStage => selectPhantoms.FindLast(static row => PhantomNode.StatusOf(row) == PhantomNode.Attack);

    public override void onStart()
    {
        m_page.Changed.Add(selectPage);
        m_list.RowTapped.Add(ShowChests);
        m_board.onClick.Add(OnListClick);
        m_challenge.onClick.Add(DoChallenge);
        foreach (var (chest, wave) in Chests.Zip(PhantomInfo.ChestWaves))
        {
            chest.title = $"{wave}波";
            chest.onClick.Add(() => OnChestClick(chest, wave));
        }
    }

    /// <summary>Opens with today's camp realm, if there is one.</summary>
    public override void onOpened() => onOpened(Service.OtherRealm);

    public void onOpened(int realm)
    {
        PubUtils.OpenMaxDialog(this);
        m_view.onClose = () => AdventureUI.Leave(this, isAventure);
        Service.onRefresh.On(this, Show);
        m_page.SelectedPage = realm != VoidRealm && IsOtherOpen ? OtherPage : BasePage;
        // Needed when the page was already selected.
        Show();
        // Loads the records again: the player may have won waves in a fight that he didn't finish, and others may have fought too.
        Service.Read().Forget("the phantom realms");
        CheckGuide();
    }

    public override void onClosed()
    {
        base.onClosed();
        // The first visit is over. From now on, only chests light the red dot.
        Service.isEnterView = true;
        RedDots.Changed();
    }

    private void selectPage()
    {
        // Only a check: if the feature is locked, tryOpen tells the player why.
        bool isLocked = m_page.SelectedPage == OtherPage && !UsefulStuff.tryOpen((int)E_SYSTEM_TYPE.PhantomOther);
        // Changing the page calls this method again, which then shows the void realm.
        if (isLocked) m_page.SelectedPage = BasePage;
        else Show();
    }

    private void Show()
    {
        bool isNewRealm = selectPhantoms.FirstOrDefault()?.type != Realm;
        selectPhantoms = JsonManager.phantomInfos.FindAll(row => row.type == Realm);
        m_realm.selectedIndex = Realm;
        m_basePage.Init(VoidRealm, isOpen: true);
        m_page1.Init(Service.OtherRealm, IsOtherOpen);
        m_list.Show<PhantomNode, PhantomInfo>(selectPhantoms, static (node, row) => node.Init(row));
        if (isNewRealm && selectPhantoms.Count > 0) EnterRealm();
        var best = Service.rankInfos.GetValueOrDefault(Realm)?.rankInfo ?? [];
        int[] ranks = [.. Enumerable.Range(0, TopPlaces)];
        m_rankList.Show<PhantomRankNode, int>(ranks, (node, rankIndex) => node.Init(rankIndex, best.ElementAtOrDefault(rankIndex)));
        m_challenge.greyed = NextStage == null;
        m_challenge.title = NextStage is { } next ? $"挑战第{next.lv}层" : "全部通关";
        ShowChests();
    }

    /// <summary>Shows the guard of the realm, and selects the next stage to fight; the last stage if all are passed.</summary>
    private void EnterRealm()
    {
        // "draw" means a portrait.
        m_guard.Url = CfgMgr.inst.roleCfg[selectPhantoms[0].bossid].mod + "_draw";
        m_appear.Play();
        m_list.selectedIndex = selectPhantoms.IndexOf(NextStage ?? selectPhantoms[^1]);
        // Keeps the last passed stage in view, with the red dot of its chests.
        m_list.ScrollToItem(Math.Max(0, m_list.selectedIndex - 1), animated: false, first: true);
        m_list.PlayEntrance();
    }

    private void ShowChests()
    {
        var record = selectedInfo is { } row ? Service.RecordOf(row.id) : null;
        int wavesWon = record?.maxWave ?? 0;
        m_stageName.text = $"第{selectedInfo?.lv}层";
        m_treasureProgress.text = $"{wavesWon}";
        m_progress.max = PhantomInfo.Waves;
        m_progress.value = wavesWon;
        foreach (var (chest, wave) in Chests.Zip(PhantomInfo.ChestWaves)) chest.Init(record, wave);
    }

    private async Task OnChestClick(PhantomTreasure chest, int wave)
    {
        if (selectedInfo is not { } row) return;
        if (Service.RecordOf(row.id)?.IsDue(wave) != true)
        {
            chest.Preview([.. rewardItem.Plain(row.ChestOf(wave))]);
            return;
        }
        if (await Service.OnReceiveReward(row.id, wave) is not { } rewards) return;
        SoundManager.inst.Play(_eSoundLayer.Effect, "ui_chest");
        await MessageUI.Ins.AddMessages(rewards);
    }

    /// <summary>Opens the whole leaderboard of the realm.</summary>
    private void OnListClick() => RankInfoUI.Open(Board.FirstPhantom + Realm);

    private void DoChallenge()
    {
        if (NextStage is { } stage) ChallengeBattle.Of<PhantomBattle>().Challenge(stage);
        else UIMgr.Ins.showToast("这座幻境已经全部通关了");
    }
}
