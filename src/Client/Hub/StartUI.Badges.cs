using Toybox.Client;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Main;

// Red dots of the hub. They are worked out anew whenever the hub opens or a screen over it has closed. They never call the
// player to a page that is still empty.
public partial class StartUI
{
    private const int FirstStage = 1, MuchIdleSeconds = 7200, ManyWeakHeroes = 30, RankTasks = 3;

    // A refresh joins the questions that are still on their way.
    private Task asking = System.Threading.Tasks.Task.CompletedTask;

    public void refreshAllRed()
    {
        var player = NetworkMgr.inst;
        foreach (var tab in (mButton[])[m_mainBtn, m_trailBtn, m_storyBtn, m_heroBtn]) tab.m_rednewState.selectedIndex = Normal;
        m_yxcz.m_red.visible = UIMgr.HasView("HeroMgrUI") && player.checkLowBCount() >= ManyWeakHeroes;
        if (player.m_HttpAfkCheck is { } idle && (idle.stageId <= FirstStage || player.checkAfkTime() > MuchIdleSeconds
            || UsefulStuff.checkOpen((int)AfkQuick) && player.checkAfkFreeCount() > 0))
            m_storyBtn.m_rednewState.selectedIndex = 1;
        chatRed();
        refreshInventoryRed();
        refreshSummonRed();
        refreshHeroRed();
        refreshSyncRed();
        if (asking.IsCompleted) (asking = AskAndShow()).Forget("red dots");
    }

    public void chatRed() => m_chatTitle.m_chatBtn.m_rednewState.selectedIndex = NetworkMgr.inst.unreadList.Count > 0 ? 1 : 0;

    public void refreshInventoryRed() =>
        m_bagBtn.m_rednewState.selectedIndex = UIMgr.HasView("InventoryUI") && NetworkMgr.inst.m_httpItemInfo.Exists(static item => UsefulStuff.checkItemRed(item.id, item.count)) ? 1 : 0;

    /// <summary>A free summon, or tickets for more than ten.</summary>
    public void refreshSummonRed()
    {
        var player = NetworkMgr.inst;
        bool isFree = player.m_httpSummonInfoDic.Values.Any(static info => info.freeDraw > 0 && info.infoTime - Now + info.freeDrawCountDown <= 0);
        m_zh.m_red.visible = UIMgr.HasView("SummonUI")
            && (isFree || Enumerable.Range(1, 3).Select(CfgMgr.inst.drawCfg.getItem).Any(pool => player.getItemCount(pool.item) > pool.num * 10));
        if (m_zh.m_red.visible) m_mainBtn.m_rednewState.selectedIndex = 1;
    }

    public void refreshHeroRed()
    {
        if (NetworkMgr.inst.m_httpRoleInfo?.Exists(static hero => UsefulStuff.checkHeroInForm(hero.id) && UsefulStuff.checkRoleRed(hero.id)) == true)
            m_heroBtn.m_rednewState.selectedIndex = 1;
    }

    public void refreshSyncRed() => m_wg.m_red.visible = UIMgr.HasView("SyncInfoUI") && UsefulStuff.checkOpen((int)Sync) && CanResonate();

    private Task AskAndShow()
    {
        List<Task> questions = [];
        if (UIMgr.HasView("BeastUI") && UsefulStuff.checkOpen((int)Beast)) questions.Add(refreshBeastRed());
        if (UIMgr.HasView("GrowUI") && UsefulStuff.checkOpen((int)Road)) questions.Add(refreshGrowRed());
        if (UsefulStuff.checkOpen((int)Rent)) questions.Add(refreshRentRed());
        return GameTask.WhenAll(questions);
    }

    public async Task refreshBeastRed()
    {
        m_sqgf.m_red.visible = false;
        if (await NetworkMgr.inst.Quietly(NetworkMgr.inst.getBeastInfo)) m_sqgf.m_red.visible = NetworkMgr.inst.m_httpBeastInfo!.Exists(CanGrow);
    }

    public async Task refreshGrowRed()
    {
        m_growBtn.m_rednewState.selectedIndex = 0;
        if (!await NetworkMgr.inst.Quietly(NetworkMgr.inst.getGrowRoadInfo)) return;
        var road = NetworkMgr.inst.m_httpGrowRoadInfo!;
        if (road.Tasks.Exists(IsReady) || road.Tasks.Count(static task => task.rewarded) >= RankTasks || !ServerCalendar.inst.IsToday(road.last_claim_daily * 1000L))
            m_growBtn.m_rednewState.selectedIndex = 1;
    }

    public async Task refreshRentRed()
    {
        await NetworkMgr.inst.Quietly(NetworkMgr.inst.getRentInfo);
        m_rentRed.visible = NetworkMgr.inst.m_httpRentInfos is [{ left: > 0 }, ..];
    }

    private static bool IsReady(HttpTaskInfo task) => task is { taskCompleted: true, rewarded: false };

    private static bool CanGrow(HttpBeastInfo beast)
    {
        if (beast.level < 1) return beast.Tasks.Exists(IsReady);
        var (row, player) = (CfgMgr.inst.beastLvCfg.getItem(beast.level), NetworkMgr.inst);
        return player.getItemCount(row.getCoinID(beast.beast_id)) >= row.getCoinCount(beast.beast_id)
            && player.getItemCount(row.getExpID(beast.beast_id)) >= row.getExpCount(beast.beast_id);
    }

    private static bool CanResonate()
    {
        var player = NetworkMgr.inst;
        if (player.m_syncInfo is not { } sync || player.m_syncCells is not { } cells) return false;
        int next = 1 + cells.Count(static cell => cell.lock_state > 0);
        if (player.getItemCount(E_ITEM_EASY.syncStone) >= CfgMgr.inst.syncUnlockCfg.getItem(sync.sync_super > 0 ? next - 5 : next).cost2) return true;
        var level = CfgMgr.inst.syncLvCfg.getItem(sync.sync_lv);
        return sync.sync_super > 0 && player.getItemCount(E_ITEM_EASY.gold) >= level.coin
            && player.getItemCount(E_ITEM_EASY.heroExp) >= level.exp && player.getItemCount(E_ITEM_EASY.lvStone) >= level.stone;
    }
}
