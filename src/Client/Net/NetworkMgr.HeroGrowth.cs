using System.Globalization;
using System.Text.Json;

namespace Toybox.Client;

/// <summary>Requests that upgrade a hero, teach him talents, or reset him. The texts "失败" and "成功" are for the log.</summary>
public sealed partial class NetworkMgr
{
    /// <param name="level">How many levels the hero rises, not the level that he reaches.</param>
    public Task<bool> heroLvUp(string uid, int level) => Change("hero.LevelUp", new { id = uid, level }, "升级失败:", "升级成功", async _ =>
    {
        // The resonance gives other heroes the level of the strongest, so it may have changed too.
        await GameTask.WhenAll(getRoleSingle(uid), getItemsSingle(E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone), getSyncInfo());
        Send(E_HttpEvent.REFRESH_RES);
        Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
    });

    /// <summary>Raises a hero's rank (升阶), which unlocks higher levels.</summary>
    public Task<bool> heroRankUp(string uid) => Change("hero.UpgradeAdvance", new { id = uid }, "升阶失败:", "升阶成功", async _ =>
    {
        await GameTask.WhenAll(getItemsSingle(E_ITEM_EASY.gold, E_ITEM_EASY.heroExp, E_ITEM_EASY.lvStone), getRoleSingle(uid));
        Send(E_HttpEvent.REFRESH_RES);
        Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        TrakMgr.inst.traceEvent("heroadvance", Text(getRoleInfo(uid)!.advance));
    });

    /// <summary>
    /// Gives a hero another star by using up the heroes and tokens that the player has chosen. A token is
    /// an item that stands for a hero; its id is in needItems once for each token.
    /// </summary>
    public Task<bool> heroStarUp(string uid, string[] needUIDs, int[] needItems) =>
        Change("hero.UpgradeStar", new { id = uid, heros = needUIDs, items = Counts(needItems) }, "升星失败:", "升星成功", async reply =>
        {
            ShowReturnedMaterials(reply);
            var hero = await getRoleSingle(uid);
            TrakMgr.inst.traceEvent("herostar", Text(hero.star));
            refreshRoleList();
        });

    /// <summary>Raises one of a hero's awakening points (觉醒) by using up other heroes and tokens.</summary>
    /// <param name="point">From 0. The server counts from 1.</param>
    public Task<bool> upgradeAwakePoint(string uid, int point, string[] needUIDs, int[] needItems) =>
        Change("hero.UpgradeAwakeLevel", new { uid, pos = point + 1, heros = needUIDs, items = Counts(needItems) }, "觉醒升级失败:",
            "觉醒升级成功:", async reply =>
        {
            ShowReturnedMaterials(reply);
            // One of the spent heroes may have been one of the five strongest, who set the level of the resonance.
            await GameTask.WhenAll(getRoleSingle(uid), needUIDs.Length > 0 ? getSyncInfo() : Task.CompletedTask);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        });

    /// <summary>Chooses one of the skills that an awakened hero can have in a slot.</summary>
    /// <param name="point">The slot: 1 or 2.</param>
    /// <param name="skill">The number of the choice, not the id of a skill.</param>
    public Task<bool> setAwakeSkill(string uid, int point, int skill) =>
        ChangeHero(uid, "hero.SetAwakeSkill", new { uid, pos = Text(point), skill = Text(skill) }, "设置觉醒技能失败", "设置觉醒技能成功");

    public Task<bool> rollbackAwakeLevel(string uid) =>
        ChangeHero(uid, "hero.RollbackAwakeLevel", new { uid }, "重置觉醒失败", "重置觉醒成功", ShowRewards);

    // Talents (天赋) are learned from books, which are items. A hero has several places for them.

    public Task<bool> studyHeroTalent(string uid, int pos, int talentID) =>
        ChangeTalent(uid, "hero.StudyHeroTalent", new { uid, pos = Text(pos), tid = Text(talentID) }, "领悟天赋失败:", "领悟天赋成功",
            [BookOf(talentID)], () => TrakMgr.inst.traceEvent("studyskill", Text(talentID)));

    public Task<bool> upgradeHeroTalent(string uid, int pos, int talentID) =>
        ChangeTalent(uid, "hero.UpgradeHeroTalent", new { uid, pos = Text(pos) }, "升级天赋失败:", "升级天赋成功",
            [BookOf(talentID), E_ITEM_EASY.book]);

    public Task<bool> forgetHeroTalent(string uid, int pos, int talentID) =>
        Change("hero.ForgetHeroTalent", new { uid, pos = Text(pos) }, "遗忘天赋失败:", "遗忘天赋成功", async reply =>
        {
            Screens.ShowToast(Read<List<HttpResultItem>>(reply.data!.Value));
            await GameTask.WhenAll(getRoleSingle(uid), getItemsSingle(BookOf(talentID), E_ITEM_EASY.gem));
            Send(E_HttpEvent.REFRESH_RES);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        });

    /// <summary>Dismisses heroes for rewards. The server sends a notification for each of them, which removes him from the cache.</summary>
    public Task<bool> deleteHero(string[] uids) => Change("hero.RepatriateHero", new { ids = uids }, "分解英雄失败", "分解英雄成功", reply =>
    {
        ShowRewards(reply);
        TrakMgr.inst.traceEvent("herofire");
        return Task.CompletedTask;
    });

    // These three take back a part of a hero's growth and return what it has cost: his levels, or his stars above 6 or 9.

    public Task<bool> rebornHero(string uid) => ResetHero(uid, "hero.RebornHero", "重生英雄", E_GLOBALPAR.rebornCost, "heroreborn");
    public Task<bool> rollbackHero(string uid) => ResetHero(uid, "hero.RollbackHeroTo6Star", "回退英雄", E_GLOBALPAR.rollbackCost, "heroback1");
    public Task<bool> reviveHero(string uid) => ResetHero(uid, "hero.RollbackHeroTo9Star", "转生英雄", E_GLOBALPAR.reviveCost, "heroback2");

    /// <param name="action">The name of the change, for the log.</param>
    /// <param name="price">The row of the table "globalPar" that has the price.</param>
    private Task<bool> ResetHero(string uid, string rpcID, string action, E_GLOBALPAR price, string analytics) =>
        Change(rpcID, new { id = uid }, action + "失败", action + "成功", async reply =>
        {
            ShowRewards(reply);
            // The price is written as "item:count".
            int paidItem = UsefulStuff.toCfgInt(UsefulStuff.toGlobalCfg((int)price).parameter, 0, ':');
            await GameTask.WhenAll(getItemsSingle(paidItem), ReadHeroesAndResonance());
            Send(E_HttpEvent.REFRESH_RES);
            Send(E_HttpEvent.REFRESH_ALL_ROLE);
            TrakMgr.inst.traceEvent(analytics);
        });

    private Task<bool> ChangeHero(string uid, string rpcID, object request, string failure, string success, Action<httpRes>? then = null) =>
        Change(rpcID, request, failure, success, async reply =>
        {
            then?.Invoke(reply);
            await getRoleSingle(uid);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
        });

    private Task<bool> ChangeTalent(string uid, string rpcID, object request, string failure, string success, int[] items, Action? then = null)
    {
        // The server's notifications change the record before the reply arrives.
        var before = Snapshot(uid);
        return Change(rpcID, request, failure, success, async _ =>
        {
            await GameTask.WhenAll(getRoleSingle(uid), getItemsSingle(items));
            Send(E_HttpEvent.REFRESH_RES);
            calculatePropChange(before, Snapshot(uid), onlyBase: false);
            Send(E_HttpEvent.REFRESH_ROLE_SINGLE, uid);
            then?.Invoke();
        });
    }

    private void ShowRewards(httpRes reply)
    {
        m_HttpResultItems = Read<List<HttpResultItem>>(reply.data!.Value);
        Screens.ShowRewards(m_HttpResultItems);
    }

    /// <summary>Shows the materials that come back from the used heroes.</summary>
    private void ShowReturnedMaterials(httpRes reply)
    {
        if (reply.data is not { ValueKind: JsonValueKind.Array } data || data.GetArrayLength() == 0) return;
        Screens.ShowToast(Read<List<HttpResultItem>>(data));
        Send(E_HttpEvent.REFRESH_RES);
    }

    /// <summary>How often each item is in the list, by item id.</summary>
    private static Dictionary<string, int> Counts(int[] items) =>
        items.GroupBy(item => item).ToDictionary(group => Text(group.Key), group => group.Count());

    /// <summary>The id of the item from which a talent is learned.</summary>
    private static int BookOf(int talentID) => CfgMgr.inst.runeSkillCfg.getItem(talentID).itemId;

    /// <summary>Some calls expect their numbers as texts.</summary>
    private static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);
}
