namespace Toybox.Server;

/// <summary>The level that heroes in resonance share: that of the weakest of the five strongest.</summary>
public sealed class ResonanceModule : Module
{
    private const int Slots = 40, FirstUnlocked = 2, Leaders = 5;

    /// <summary>From this level on the resonance has to be raised by itself.</summary>
    private const int FollowsUpTo = 255;

    public override void NewAccount(Player player)
    {
        var resonance = player.Part<Resonance>();
        for (int pos = 1; pos <= Slots; pos++)
            resonance.cells.Add(new() { id = $"{player.Uid}-{pos}", user_id = player.Uid, pos = pos, lock_state = pos <= FirstUnlocked ? 1 : 0 });
    }

    [Call("sync.GetSyncInfo")]
    private HttpSyncInfo Info(Player player) => player.Look<Resonance>().info;

    [Call("sync.GetSyncCell")]
    private List<HttpSyncCell> Cells(Player player) => player.Look<Resonance>().cells;

    internal static void Leave(Player player, string hero)
    {
        if (!player.Look<Resonance>().cells.Exists(cell => cell.sync_hero_id == hero)) return;
        player.Part<Resonance>().cells.Find(cell => cell.sync_hero_id == hero)!.sync_hero_id = "";
    }

    /// <summary>Finds the leaders after a change of the roster; true when the shared level is another one now.</summary>
    internal static bool Follow(Player player)
    {
        var leaders = player.Heroes.Where(hero => hero.sync == 0)
            .OrderByDescending(hero => hero.level).ThenByDescending(hero => hero.star).ThenBy(hero => hero.id, StringComparer.Ordinal).Take(Leaders).ToList();
        string Uid(int place) => place < leaders.Count ? leaders[place].id : "";
        var now = player.Look<Resonance>().info;
        int level = now.sync_lv;
        if (leaders.Count == Leaders && level < FollowsUpTo) level = leaders[^1].level;
        if (level == now.sync_lv && now.top_hero_1 == Uid(0) && now.top_hero_2 == Uid(1) && now.top_hero_3 == Uid(2)
            && now.top_hero_4 == Uid(3) && now.top_hero_5 == Uid(4)) return false;
        bool other = level != now.sync_lv;
        now = player.Part<Resonance>().info;
        (now.sync_lv, now.top_hero_1, now.top_hero_2, now.top_hero_3, now.top_hero_4, now.top_hero_5) = (level, Uid(0), Uid(1), Uid(2), Uid(3), Uid(4));
        return other && player.Heroes.Any(hero => hero.sync > 0);
    }
}

[Part("resonance")]
public sealed class Resonance
{
    public HttpSyncInfo info = new() { sync_lv = 1 };
    public List<HttpSyncCell> cells = [];
}
