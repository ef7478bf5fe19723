using Toybox.Battle;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Studio;

/// <summary>
/// A simulated player for testing the game's balance. He gets everything by calls to a <see cref="Sandbox"/> and by real fights, and only
/// decides what to tap. If a call is refused that should have worked, the simulation ends with an error.
/// </summary>
internal sealed partial class SimulatedPlayer(Sandbox server, BattleTables fights, ulong seed, PlayStyle style)
{
    public const int FirstHour = 60, Day = 1440;
    private const int SessionMinutes = 30, SecondSessionAt = 10 * 60, MinutesBetweenRounds = 8;

    /// <summary>Only the strongest inhabitants of a real world. The others would only take time.</summary>
    private const int Inhabitants = 60;

    private const double SecondsPerTap = 2.5, SecondsToScreen = 5;

    /// <summary>A Monday morning, so that the first week is a whole one.</summary>
    private static readonly DateTimeOffset Opening = new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero);

    private readonly bool isCasual = style == PlayStyle.Casual;
    private readonly PlayerHistory history = new(style);
    private readonly Dice dice = new(seed);
    private readonly HashSet<E_SYSTEM_TYPE> used = [];
    private E_SYSTEM_TYPE place, screen;
    private double nextRound;

    private Player Account => server.Player;
    private CfgMgr Tables => server.World.Tables;
    private double Now => (server.World.Clock.UtcNow - Opening).TotalMinutes;
    private int Stage => Account.ReadOnly<Story>() is var story && story.finished ? story.stage + 1 : story.stage;

    public static PlayerHistory Play(TableSet tables, ulong seed, int days, PlayStyle style)
    {
        using var server = new Sandbox(tables, seed, Opening, style == PlayStyle.Casual ? 0 : Inhabitants);
        var player = new SimulatedPlayer(server, new(server.World.Tables), seed, style);
        player.PlayDays(days);
        return player.history;
    }

    private void PlayDays(int days)
    {
        for (int day = 0; day < days; day++)
        {
            history.WorthwhileMinutes.Add(0);
            Session(day == 0 ? FirstHour : SessionMinutes, staysToEnd: day == 0);
            if (day == 0 && !isCasual) history.BestDraw = BestDraw();
            RestUntil(day * Day + SecondSessionAt);
            Session(SessionMinutes, staysToEnd: false);
            RestUntil((day + 1) * Day);
            RecordSnapshot();
        }
        history.End = Now;
        history.Deeds.UnionWith(Account.ReadOnly<TaskCounters>().done.Keys.Select(deed => (E_TASK_TARGET)deed));
    }

    private void RestUntil(double minute)
    {
        double hours = (minute - Now) / 60;
        if (IsLocked(Tables.mapCfg[Stage])) history.HoursLocked += hours;
        else if (triesAtStage > 0) history.HoursBeaten += hours;
        history.Rests.Add((Now, minute));
        server.AdvanceOffline(Opening.AddMinutes(minute) - server.World.Clock.UtcNow);
    }

    /// <summary>Alternates between the story and other fights. The player leaves early when nothing is left to do.</summary>
    private void Session(int minutes, bool staysToEnd)
    {
        double end = Now + minutes;
        nextRound = 0;
        losses.Clear();
        Play(end, staysToEnd);
        if (!isCasual) ClaimTasks();
        history.Teams.Add((Now, squad));
    }

    private void Play(double end, bool staysToEnd)
    {
        while (Now < end)
        {
            // After a defeat, the player first tries again, following the advice on the defeat screen.
            if (Now >= nextRound && triesAtStage != 1) MakeRound();
            bool hasFought = FightStage();
            if (Now < FirstHour) hasFought |= FightStage();
            hasFought |= !isCasual && FightElsewhere();
            if (hasFought) continue;

            double power = squad.Power;
            MakeRound();
            if (squad.Power > power * NoticeableGain) continue;
            if (!staysToEnd) return;
            Pass(60 * Math.Min(MinutesBetweenRounds / 2, end - Now) + 1, isWorthwhile: false);
        }
    }

    /// <summary>Follows the red dots.</summary>
    private void MakeRound()
    {
        ClaimIdleRewards();
        if (!isCasual)
        {
            ClaimGifts();
            MeetFriends();
            RunErrands();
            SweepInstances();
            ClaimTasks();
            Shop();
            OpenBag();
            Summon();
            RaiseStars();
        }
        Grow();
        nextRound = Now + MinutesBetweenRounds;
    }

    private void Grow()
    {
        ChooseTeam();
        WearGear();
        if (!isCasual)
        {
            RaiseGear();
            RaiseRunes();
            RaiseBeasts();
            LearnTalents();
            FillResonance();
        }
        RaiseLevels();
        squad = SquadOf(Team);
        if (history.Teams.Count == 0 || squad.Level > history.Teams[^1].Team.Level) history.Teams.Add((Now, squad));
    }

    // ---- Calls ----

    /// <summary>Opens a feature; the following calls count as done there. Returns false while it is locked.</summary>
    private bool Visit(E_SYSTEM_TYPE feature)
    {
        place = feature;
        return Account.IsOpen(feature);
    }

    private long Held(int item) => Account.Items.Held(item);
    private bool CanPay(IEnumerable<(int Item, int Count)> costs) => costs.FirstMissing(Held) == 0;

    /// <summary>A call that only reads.</summary>
    private T Read<T>(string call, object? request = null) => server.Call<T>(call, request);

    /// <summary>A call that stands for a tap by the player. Its gains and costs are recorded in the history.</summary>
    private object? Tap(string call, object? request = null, bool isWorthwhile = true)
    {
        var before = new Dictionary<int, long>(Account.Items);
        object? answer = server.Call(call, request);
        foreach (var (item, count) in Account.Items)
        {
            long change = count - before.GetValueOrDefault(item);
            if (change > 0) history.Earned[(place, item)] = history.Earned.GetValueOrDefault((place, item)) + change;
            if (change < 0) history.Spent[item] = history.Spent.GetValueOrDefault(item) - change;
        }
        if (used.Add(place)) Note($"第一次{Tables.systemCfg[(int)place].name}");
        Pass(SecondsPerTap + (place == screen ? 0 : SecondsToScreen), isWorthwhile);
        screen = place;
        return answer;
    }

    /// <summary>For buttons that may be disabled for reasons that only the server knows.</summary>
    private bool TryTap(string call, object? request = null)
    {
        try
        {
            Tap(call, request);
            return true;
        }
        catch (Refusal)
        {
            return false;
        }
    }

    private void Pass(double seconds, bool isWorthwhile)
    {
        int tens = (int)Now / 10;
        server.AdvanceOnline(TimeSpan.FromSeconds(seconds));
        if (isWorthwhile) history.WorthwhileMinutes[^1] += seconds / 60;
        if (tens < FirstHour / 10 && (int)Now / 10 > tens) RecordSnapshot();
    }

    private void Note(string novelty) => history.Novelties.Add(new(Now, novelty));

    private void RecordSnapshot()
    {
        var worn = WornGear().ToList();
        double Mean(IEnumerable<int> values) => values.DefaultIfEmpty().Average();
        history.Looks.Add(new(
            Now, Stage, Account.ReadOnly<TowerState>().passed, Account.ReadOnly<PhantomState>().stages.Values.Count(stage => stage.passed),
            Account.ReadOnly<Profile>().level, squad,
            GearGrade: Mean(worn.Select(GradeOf)),
            GearStar: Mean(worn.Select(piece => piece.star)),
            GearRank: Mean(worn.Select(piece => piece.advance)),
            RuneQuality: Mean(WornRunes().Select(rune => rune.runeId)),
            Talents: Team.Sum(hero => Tables.runeSkillCfg[hero.talent_id_1].lv + Tables.runeSkillCfg[hero.talent_id_2].lv),
            Awakenings: Team.Sum(hero => hero.getTotalLv()),
            BeastLevels: Account.ReadOnly<BeastState>().beasts.Sum(beast => beast.level),
            Earned: new(history.Earned)));
    }
}
