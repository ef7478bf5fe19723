namespace Toybox.Server;

/// <summary>The level that heroes in resonance share: that of the weakest of the five strongest.</summary>
public sealed class ResonanceModule : Module
{
    private const int Slots = 40, FirstUnlocked = 2, Leaders = CfgMgr.SyncLeaders, FollowsUpTo = CfgMgr.SyncFollowsUpTo;

    public override void NewAccount(Player player)
    {
        var resonance = player.Part<Resonance>();
        for (int pos = 1; pos <= Slots; pos++)
            resonance.cells.Add(new() { id = $"{player.Uid}-{pos}", user_id = player.Uid, pos = pos, lock_state = pos <= FirstUnlocked ? 1 : 0 });
    }

    [Call("sync.GetSyncInfo")]
    private HttpSyncInfo Info(Player player) => player.ReadOnly<Resonance>().info;

    [Call("sync.GetSyncCell")]
    private List<HttpSyncCell> Cells(Player player) => player.ReadOnly<Resonance>().cells;

    /// <summary>Opens the next slot, for diamonds or for resonance stones.</summary>
    [Call("sync.UnlockSyncCell", Feature = E_SYSTEM_TYPE.Sync)]
    private void Unlock(Player player, Price request)
    {
        var resonance = player.Part<Resonance>();
        var cell = resonance.cells.Find(cell => cell.lock_state == 0) ?? throw new Refusal("共鸣位已全部解锁");
        var row = Tables.GetNextSyncUnlock(resonance.info, resonance.cells);
        Refusal.If(request.costType is not (1 or 2), "没有这种支付方式");
        if (request.costType == 1) player.Pay(E_ITEM_EASY.gem, row.cost1);
        else player.Pay(E_ITEM_EASY.syncStone, row.cost2);
        cell.lock_state = 1;
    }

    [Call("sync.SetSyncCellHero", Feature = E_SYSTEM_TYPE.Sync)]
    private void Enter(Player player, Seat request)
    {
        var cell = Cell(player, request.pos);
        var hero = player.Hero(request.heroUid);
        var info = player.ReadOnly<Resonance>().info;
        Refusal.If(cell.lock_state == 0, "共鸣位还没有解锁");
        Refusal.If(!string.IsNullOrEmpty(cell.sync_hero_id), "共鸣位上已经有英雄了");
        Refusal.If(World.Clock.SecondsLeft(cell.last_remove * 1000, Tables.GetSyncCooldown()) > 0, "共鸣位冷却中");
        Refusal.If(hero.sync > 0, "英雄已经在共鸣中");
        Refusal.If(new[] { info.top_hero_1, info.top_hero_2, info.top_hero_3, info.top_hero_4, info.top_hero_5 }.Contains(hero.id),
            "最强的五位英雄不能放入共鸣位");
        cell.sync_hero_id = hero.id;
        hero.sync = 1;
    }

    [Call("sync.RemoveSyncCellHero", Feature = E_SYSTEM_TYPE.Sync)]
    private void Remove(Player player, Place request)
    {
        var cell = Cell(player, request.pos);
        Refusal.If(string.IsNullOrEmpty(cell.sync_hero_id), "共鸣位上没有英雄");
        player.Hero(cell.sync_hero_id).sync = 0;
        cell.sync_hero_id = "";
        cell.last_remove = World.Clock.Now / 1000;
    }

    [Call("sync.UpgradeSyncLv", Feature = E_SYSTEM_TYPE.Sync)]
    private void Upgrade(Player player)
    {
        var info = player.Part<Resonance>().info;
        Refusal.If(info.sync_lv < FollowsUpTo, $"共鸣等级达到{FollowsUpTo}后才能直接提升");
        var cost = Tables.GetSyncLvCost(info.sync_lv);
        Refusal.If(cost.Length == 0, "共鸣已满级");
        foreach (var (item, count) in cost) player.Pay(item, count);
        info.sync_lv++;
        if (info.sync_super > 0) return;
        // Once a level was bought, the shared level no longer depends on the five leaders, so they get slots of their own.
        info.sync_super = 1;
        foreach (var cell in player.Part<Resonance>().cells.Where(cell => cell.lock_state == 0).Take(Leaders).ToList()) cell.lock_state = 1;
        // They are no longer leaders, so they can be put into the slots at once.
        UpdateLeaders(player);
    }

    private static HttpSyncCell Cell(Player player, int pos) =>
        player.Part<Resonance>().cells.Find(cell => cell.pos == pos) ?? throw new Refusal("没有这个共鸣位");

    private sealed record Price(int costType);
    private sealed record Place(int pos);
    private sealed record Seat(int pos, string heroUid);

    internal static void Leave(Player player, string hero)
    {
        if (!player.ReadOnly<Resonance>().cells.Exists(cell => cell.sync_hero_id == hero)) return;
        player.Part<Resonance>().cells.Find(cell => cell.sync_hero_id == hero)!.sync_hero_id = "";
    }

    /// <summary>Updates the leaders after heroes have changed. Returns true when the shared level has changed.</summary>
    internal static bool UpdateLeaders(Player player)
    {
        var leaders = player.Heroes.Where(hero => hero.sync == 0 && player.ReadOnly<Resonance>().info.sync_super == 0)
            .OrderByDescending(hero => hero.level).ThenByDescending(hero => hero.star)
            .ThenBy(hero => hero.id, StringComparer.Ordinal).Take(Leaders).ToList();
        string Uid(int place) => place < leaders.Count ? leaders[place].id : "";
        var now = player.ReadOnly<Resonance>().info;
        int level = now.sync_lv;
        if (level < FollowsUpTo) level = leaders.Count == Leaders ? leaders[^1].level : 1;
        if (level == now.sync_lv && now.top_hero_1 == Uid(0) && now.top_hero_2 == Uid(1) && now.top_hero_3 == Uid(2)
            && now.top_hero_4 == Uid(3) && now.top_hero_5 == Uid(4)) return false;
        bool other = level != now.sync_lv;
        now = player.Part<Resonance>().info;
        now.sync_lv = level;
        (now.top_hero_1, now.top_hero_2, now.top_hero_3, now.top_hero_4, now.top_hero_5) = (Uid(0), Uid(1), Uid(2), Uid(3), Uid(4));
        return other && player.Heroes.Any(hero => hero.sync > 0);
    }
}

[Part("resonance")]
public sealed class Resonance
{
    public HttpSyncInfo info = new() { sync_lv = 1 };
    public List<HttpSyncCell> cells = [];
}
