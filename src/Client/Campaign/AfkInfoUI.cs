using Toybox.Client;

namespace Main;

/// <summary>The dialog with the idle rewards (挂机): shows what has been collected so far, and lets the player claim it.</summary>
public partial class AfkInfoUI
{
    /// <summary>The server is asked again only after this time.</summary>
    private const double MinSecondsBetweenRequests = 2;

    /// <summary>The idle rewards as last received from the server.</summary>
    public HttpAfkReward checkInfo = new();
    private bool refreshing;
    /// <summary>The time of the last request, in seconds.</summary>
    private double requestTime;

    public override void onStart()
    {
        m_rewardBtn.onClick.Add(rewardBtnOnClick);
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_block.onClick.Add(blockOnClick);
    }

    public override void onOpened()
    {
        checkInfo = NetworkMgr.inst.m_HttpAfkCheck!;
        ShowAll();
        refreshInfo().Forget("the idle rewards");
        ShowFight();
        CheckGuide();
    }

    /// <summary>Shows a small endless fight on a meadow (<see cref="AFKMgr"/>).</summary>
    private void ShowFight()
    {
        if (m_idleFight.View != null) return;
        var meadow = AssetCatalog.Current.Make("IdleDiorama");
        // It disappears with this dialog, and not already when another scene is loaded.
        meadow.KeepAcrossScenes();
        // Far above the other scenes, where their cameras don't see it.
        meadow.Position = new(0, 1500, 0);
        var view = meadow.Get<RenderView>()!;
        (view.Width, view.Height) = (m_idleFight.width, m_idleFight.height);
        // The element now owns the meadow, and removes it when the dialog closes.
        m_idleFight.View = view;
    }

    public override void OnUpdate() => setTime();

    public static string TimeText(int seconds) =>
        $"[color=#FFFFFF]挂机时间：[/color][color=#FFFF00]{seconds / 3600}[/color]小时[color=#FFFF00]{seconds % 3600 / 60}[/color]分钟";

    public void setTime()
    {
        double now = GameClock.Current.RealTime;
        int seconds = checkInfo.duration + (int)(now - checkInfo.receiveTime);
        bool isFull = seconds >= checkInfo.maxHangOnTime;
        m_afkTimeText.text = isFull ? TimeText(checkInfo.maxHangOnTime) + "（满了）" : TimeText(seconds);

        // The server adds rewards once a minute.
        bool hasNewRewards = seconds % 60 == 0;
        // This method runs in each frame, so a full second has many calls.
        bool hasJustAsked = refreshing || now - requestTime <= MinSecondsBetweenRequests;
        if (hasNewRewards && !hasJustAsked) refreshInfo().Forget("the idle rewards");
    }

    public async Task refreshInfo()
    {
        refreshing = true;
        requestTime = GameClock.Current.RealTime;
        try
        {
            checkInfo = await NetworkMgr.inst.InBackground(NetworkMgr.inst.CheckAfkList);
            if (!IsDisposed) ShowAll();
        }
        catch (ServerError e)
        {
            // The old values stay on the screen. They are read again after a minute.
            Log.Warning(e.Message);
        }
        finally
        {
            refreshing = false;
        }
    }

    private void ShowAll()
    {
        setTime();
        setStage();
        setList();
    }

    /// <summary>Shows what the player's stage gives in a minute.</summary>
    private void setStage()
    {
        var stage = CfgMgr.inst.mapCfg.getItem(checkInfo.stageId);
        Show(m_goldTimeCell, E_ITEM_EASY.gold, stage.reward_coin);
        Show(m_pExpTimeCell, E_ITEM_EASY.playerExp, stage.reward_playerexp);
        Show(m_expTimeCell, E_ITEM_EASY.heroExp, stage.reward_heroexp);
        Show(m_ePointCell, E_ITEM_EASY.lvStone, stage.reward_travel);
    }

    private void setList()
    {
        m_itemList.Show<itemCell, HttpResultItem>(checkInfo.rewards, static (cell, reward) => cell.init(reward));
        m_emptyTip.visible = checkInfo.rewards.Length == 0;
        m_rewardBtn.IsEnabled = checkInfo.rewards.Length > 0;
    }

    private static void Show(resTimeCell cell, int item, int perMinute)
    {
        cell.icon = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(item).icon);
        cell.m_count.text = $"{perMinute}";
    }

    private void closeBtnOnClick()
    {
        if (!IsHeldByGuide) close();
    }

    private void blockOnClick()
    {
        if (!IsHeldByGuide) close();
    }

    private async Task rewardBtnOnClick()
    {
        if (checkInfo.rewards.Length == 0) return;
        if (checkItemFull())
            UIMgr.Ins.openCCWindow("探索点超过上限，多出的会丢失\n是否继续领取？", confirmCb: () => doClaimAfkReward().Forget("the claim of idle rewards"));
        else await doClaimAfkReward();
    }

    /// <summary>Whether the rewards contain more exploration points than the player can still hold. The rest would be lost.</summary>
    private bool checkItemFull()
    {
        int item = E_ITEM_EASY.explorePoint;
        long freeSpace = ItemCaps.FreeSpace(CfgMgr.inst, item, NetworkMgr.inst.getItemCount(item));
        return checkInfo.rewards.Any(reward =>
            reward.itemType == (int)rewardItem.RewardType.道具1 && reward.itemTypeId == item && reward.count > freeSpace);
    }

    private async Task doClaimAfkReward()
    {
        if (await NetworkMgr.inst.ClaimAfkReward() == null)
        {
            GuideAfterFailure();
            return;
        }
        UIMgr.Ins.OpenView<AfkRewardUI>(view => view.onOpened(isQuick: false));
        close();
        NetworkMgr.inst.RefreshAfk().Forget("the idle rewards");
    }
}
