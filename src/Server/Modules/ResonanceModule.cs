namespace Toybox.Server;

/// <summary>
/// Resonance (共鸣), which tables and calls name "sync": heroes in its slots fight with the shared level. It is the lowest level among the
/// player's five highest heroes, the leaders. Later the player can buy further levels.
/// </summary>
public sealed class ResonanceModule : Module
{
    private const int Slots = 40, OpenSlotsAtFirst = 2, Leaders = CfgMgr.SyncLeaders;

    /// <summary>Up to this level, the shared level follows the leaders. Further levels are bought.</summary>
    private const int LastFollowedLevel = CfgMgr.SyncFollowsUpTo;

    /// <summary>The values of a slot's "lock_state".</summary>
    private const int Locked = 0, Open = 1;

    public override void NewAccount(Player player)
    {
        var resonance = player.Part<Resonance>();
        for (int pos = 1; pos <= Slots; pos++)
        {
            int lockState = pos <= OpenSlotsAtFirst ? Open : Locked;
            resonance.cells.Add(new() { id = $"{player.Uid}-{pos}", user_id = player.Uid, pos = pos, lock_state = lockState });
        }
    }

    [Call("sync.GetSyncInfo")]
    private HttpSyncInfo Info(Player player) => player.ReadOnly<Resonance>().info;

    [Call("sync.GetSyncCell")]
    private List<HttpSyncCell> Cells(Player player) => player.ReadOnly<Resonance>().cells;

    /// <summary>Opens the next slot, for diamonds or for resonance stones.</summary>
    [Call("sync.UnlockSyncCell", Feature = E_SYSTEM_TYPE.Sync)]
    private void Unlock(Player player, UnlockRequest request)
    {
        const int PayWithGems = 1, PayWithStones = 2;
        var resonance = player.Part<Resonance>();
        var cell = resonance.cells.Find(cell => cell.lock_state == Locked) ?? throw new Refusal("共鸣位已全部解锁");
        var row = Tables.GetNextSyncUnlock(resonance.info, resonance.cells);
        Refusal.If(request.costType is not (PayWithGems or PayWithStones), "没有这种支付方式");
        if (request.costType == PayWithGems) player.Pay(E_ITEM_EASY.gem, row.cost1);
        else player.Pay(E_ITEM_EASY.syncStone, row.cost2);
        cell.lock_state = Open;
    }

    [Call("sync.SetSyncCellHero", Feature = E_SYSTEM_TYPE.Sync)]
    private void PutHeroIn(Player player, HeroRequest request)
    {
        var cell = Cell(player, request.pos);
        var hero = player.Hero(request.heroUid);
        var info = player.ReadOnly<Resonance>().info;
        Refusal.If(cell.lock_state == Locked, "共鸣位还没有解锁");
        Refusal.If(!string.IsNullOrEmpty(cell.sync_hero_id), "共鸣位上已经有英雄了");
        Refusal.If(World.Clock.SecondsLeft(cell.last_remove * 1000, Tables.GetSyncCooldown()) > 0, "共鸣位冷却中");
        Refusal.If(hero.sync > 0, "英雄已经在共鸣中");
        Refusal.If(LeadersIn(info).Contains(hero.id), "最强的五位英雄不能放入共鸣位");
        cell.sync_hero_id = hero.id;
        hero.sync = 1;
    }

    [Call("sync.RemoveSyncCellHero", Feature = E_SYSTEM_TYPE.Sync)]
    private void TakeHeroOut(Player player, CellRequest request)
    {
        var cell = Cell(player, request.pos);
        Refusal.If(string.IsNullOrEmpty(cell.sync_hero_id), "共鸣位上没有英雄");
        player.Hero(cell.sync_hero_id).sync = 0;
        cell.sync_hero_id = "";
        cell.last_remove = World.Clock.Now / 1000;
    }

    /// <summary>Buys the next shared level.</summary>
    [Call("sync.UpgradeSyncLv", Feature = E_SYSTEM_TYPE.Sync)]
    private void Upgrade(Player player)
    {
        var info = player.Part<Resonance>().info;
        Refusal.If(info.sync_lv < LastFollowedLevel, $"共鸣等级达到{LastFollowedLevel}后才能直接提升");
        var cost = Tables.GetSyncLvCost(info.sync_lv);
        Refusal.If(cost.Length == 0, "共鸣已满级");
        foreach (var (item, count) in cost) player.Pay(item, count);
        info.sync_lv++;
        bool isFirstBoughtLevel = info.sync_super == 0;
        if (!isFirstBoughtLevel) return;
        // From now on, the shared level no longer depends on the five leaders, so the player can put them into slots, too, and gets five
        // more.
        info.sync_super = 1;
        var lockedCells = player.Part<Resonance>().cells.Where(cell => cell.lock_state == Locked);
        foreach (var cell in lockedCells.Take(Leaders).ToList()) cell.lock_state = Open;
        UpdateLeaders(player);
    }

    private static HttpSyncCell Cell(Player player, int pos) =>
        player.Part<Resonance>().cells.Find(cell => cell.pos == pos) ?? throw new Refusal("没有这个共鸣位");

    private sealed record UnlockRequest(int costType);

    /// <param name="pos">The slot, from 1.</param>
    private sealed record CellRequest(int pos);

    /// <param name="pos">The slot, from 1.</param>
    private sealed record HeroRequest(int pos, string heroUid);

    /// <summary>Frees the slot of a hero whom the player no longer has.</summary>
    internal static void RemoveHero(Player player, string uid)
    {
        if (!player.ReadOnly<Resonance>().cells.Exists(cell => cell.sync_hero_id == uid)) return;
        player.Part<Resonance>().cells.Find(cell => cell.sync_hero_id == uid)!.sync_hero_id = "";
    }

    /// <summary>
    /// Updates the leaders after heroes have changed. Returns true when the shared level has changed and there are heroes who fight with it.
    /// </summary>
    internal static bool UpdateLeaders(Player player)
    {
        var info = player.ReadOnly<Resonance>().info;
        // Once a level was bought, there are no leaders any more.
        bool hasLeaders = info.sync_super == 0;
        var leaders = player.Heroes.Where(hero => hasLeaders && hero.sync == 0)
            .OrderByDescending(hero => hero.level).ThenByDescending(hero => hero.star)
            .ThenBy(hero => hero.id, StringComparer.Ordinal).Take(Leaders).ToList();
        int level = info.sync_lv;
        if (level < LastFollowedLevel) level = leaders.Count == Leaders ? leaders[^1].level : 1;
        bool hasLevelChanged = level != info.sync_lv;

        // Places without a hero are empty texts.
        string[] uids = [.. leaders.Select(hero => hero.id), .. Enumerable.Repeat("", Leaders - leaders.Count)];
        if (!hasLevelChanged && LeadersIn(info).SequenceEqual(uids)) return false;
        info = player.Part<Resonance>().info;
        info.sync_lv = level;
        (info.top_hero_1, info.top_hero_2, info.top_hero_3, info.top_hero_4, info.top_hero_5) = (uids[0], uids[1], uids[2], uids[3], uids[4]);
        return hasLevelChanged && player.Heroes.Any(hero => hero.sync > 0);
    }

    private static string[] LeadersIn(HttpSyncInfo info) => [info.top_hero_1, info.top_hero_2, info.top_hero_3, info.top_hero_4, info.top_hero_5];
}

/// <summary>The player's shared level with its leaders, and the slots for other heroes.</summary>
[Part("resonance")]
public sealed class Resonance
{
    public HttpSyncInfo info = new() { sync_lv = 1 };
    public List<HttpSyncCell> cells = [];
}
