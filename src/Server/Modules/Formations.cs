using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Server;

/// <summary>The line-up of each battle mode: which heroes fight, and in which layout they stand.</summary>
public sealed class Formations : Module
{
    private const int Seats = 5, Layouts = 6, LongestUid = 40;

    /// <summary>Battle modes are numbered from 1 to this number.</summary>
    private static readonly int LastMode = (int)Enum.GetValues<E_BATTLE_STAGE>().Max();

    /// <summary>Runs after the module that gives a new account its heroes.</summary>
    public override int Order => 10;

    // With the tutorial only one hero is placed, because it teaches how to place the others.
    public override void NewAccount(Player player) => SeatFirst(player, World.Settings.Tutorial ? 1 : Seats);

    /// <summary>Puts the player's first heroes into the line-up of every mode.</summary>
    internal static void SeatFirst(Player player, int count = Seats)
    {
        var heroes = player.Heroes.DistinctBy(hero => hero.heroId).Select(hero => hero.id).Take(count).ToArray();
        // The seats without a hero become null.
        Array.Resize(ref heroes, Seats);
        // Modes without a line-up use the story's. Inhabitants from older versions have a line-up for each mode, so these are removed.
        player.Part<FormationState>().modes.Clear();
        Store(player, (int)E_BATTLE_STAGE.Story, layout: 1, heroes);
    }

    /// <summary>The line-up of a mode, for reading only. A mode without its own line-up uses the story's.</summary>
    public static HttpFormationData Of(Player player, E_BATTLE_STAGE mode)
    {
        var modes = player.ReadOnly<FormationState>().modes;
        return modes.GetValueOrDefault((int)mode) ?? modes[(int)E_BATTLE_STAGE.Story];
    }

    [Call("formation.Formation")]
    private List<HttpFormationData> All(Player player) => [.. player.ReadOnly<FormationState>().modes.Values];

    [Call("formation.updateformation")]
    private HttpFormationData SetForOneMode(Player player, HttpFormationData request)
    {
        Set(player, request.battlefieldId, request.formationId, request.heros);
        return player.ReadOnly<FormationState>().modes[request.battlefieldId];
    }

    [Call("formation.syncformation")]
    private void SetForSeveralModes(Player player, HttpFormationData2 request)
    {
        Refusal.If(request.battlefieldIds.Length > LastMode, "阵容不正确");
        foreach (int mode in request.battlefieldIds) Set(player, mode, request.formationId, request.heros);
    }

    private void Set(Player player, int mode, int layout, string[] heroes)
    {
        Refusal.If(mode < 1 || mode > LastMode || layout is < 1 or > Layouts || heroes.Length != Seats, "阵容不正确");
        Refusal.If(heroes.Any(uid => uid?.Length > LongestUid), "阵容不正确");
        var seated = heroes.Where(uid => !string.IsNullOrEmpty(uid)).ToList();
        Refusal.If(seated.Distinct().Count() != seated.Count, "同一个英雄不能上阵两次");
        // In the expedition, the line-up may also contain heroes that were rescued there. They aren't checked, so uids have a maximum length.
        Refusal.If(mode != (int)E_BATTLE_STAGE.Explore && !seated.TrueForAll(player.Heroes.Has), "阵容里有不存在的英雄");
        // The player may own several copies of a hero, but only one of them can fight.
        var heroIds = seated.Where(player.Heroes.Has).Select(uid => player.Heroes.ReadOnly(uid)!.heroId).ToList();
        Refusal.If(heroIds.Distinct().Count() != heroIds.Count, "禁止上阵相同英雄");
        // The function counts layouts from 0, but requests and accounts count them from 1.
        int unlockLevel = Tables.GetFormUnlockLevel(layout - 1);
        Refusal.If(player.ReadOnly<Profile>().level < unlockLevel, $"{unlockLevel}级解锁阵型");
        Store(player, mode, layout, heroes);
    }

    private static void Store(Player player, int mode, int layout, string?[] heroes) => player.Part<FormationState>().modes[mode] = new()
    {
        // "helpers" has a place for each seat, but the game doesn't use them.
        battlefieldId = mode, formationId = layout, heros = [.. heroes.Select(uid => uid ?? "")], helpers = ["", "", "", "", ""],
    };

    /// <summary>Removes a hero from all line-ups.</summary>
    internal static void RemoveHero(Player player, string uid)
    {
        if (!player.ReadOnly<FormationState>().modes.Values.Any(mode => mode.heros.Contains(uid))) return;
        foreach (var mode in player.Part<FormationState>().modes.Values)
            mode.heros = [.. mode.heros.Select(seated => seated == uid ? "" : seated)];
        player.Notices.AddState(Code.NOTIFICATION_CODE_FORMATION_UPDATE);
    }
}

[Part("formations")]
public sealed class FormationState
{
    /// <summary>The line-ups by the number of their <see cref="E_BATTLE_STAGE"/>.</summary>
    public SortedDictionary<int, HttpFormationData> modes = [];
}
