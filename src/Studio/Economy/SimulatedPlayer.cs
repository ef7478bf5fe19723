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
    /// <summary>In minutes.</summary>
    public const int FirstHour = 60, Day = 1440;

    /// <summary>In minutes. Each day has two sessions: one at its beginning, and one ten hours later.</summary>
    private const int SessionLength = 30, SecondSessionAt = 10 * 60;

    /// <summary>After this time, the player looks again at all features with a red dot.</summary>
    private const int MinutesBetweenRounds = 8;

    /// <summary>The number of invented players in his world: only the strongest of a real world, because the others would only take time.</summary>
    private const int Inhabitants = 60;

    private const double SecondsPerTap = 2.5, SecondsToOtherScreen = 5;

    /// <summary>A Monday morning, so that the first week is a whole one.</summary>
    private static readonly DateTimeOffset Opening = new(2025, 3, 3, 9, 0, 0, TimeSpan.Zero);

    private readonly bool isCasual = style == PlayStyle.Casual;
    private readonly PlayerHistory history = new(style);
    private readonly Dice dice = new(seed);

    /// <summary>The features that he has used before.</summary>
    private readonly HashSet<E_SYSTEM_TYPE> usedFeatures = [];

    /// <summary>The feature that he has visited last, and the one in which he has tapped last.</summary>
    private E_SYSTEM_TYPE currentFeature, lastTappedFeature;

    private double nextRoundAt;

    private Player Account => server.Player;
    private CfgMgr Tables => server.World.Tables;

    /// <summary>In minutes since his start.</summary>
    private double Now => (server.World.Clock.UtcNow - Opening).TotalMinutes;

    /// <summary>The next stage of the story.</summary>
    private int Stage
    {
        get
        {
            var story = Account.ReadOnly<Story>();
            return story.finished ? story.stage + 1 : story.stage;
        }
    }

    /// <summary>Lets a player play for some days in a world of his own.</summary>
    public static PlayerHistory Play(TableSet tables, ulong seed, int days, PlayStyle style)
    {
        // A casual player uses no feature in which he would meet others.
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
            bool isFirstDay = day == 0;
            PlaySession(isFirstDay ? FirstHour : SessionLength, staysToEnd: isFirstDay);
            if (isFirstDay && !isCasual) history.BestSummon = BestSummon();
            RestUntil(day * Day + SecondSessionAt);
            PlaySession(SessionLength, staysToEnd: false);
            RestUntil((day + 1) * Day);
            RecordSnapshot();
        }
        history.End = Now;
        history.CountedTargets.UnionWith(Account.ReadOnly<TaskCounters>().done.Keys.Select(target => (E_TASK_TARGET)target));
    }

    private void RestUntil(double minute)
    {
        double hours = (minute - Now) / 60;
        if (IsLocked(Tables.mapCfg[Stage])) history.HoursLocked += hours;
        else if (triesAtStage > 0) history.HoursBeaten += hours;
        history.Rests.Add((Now, minute));
        server.AdvanceOffline(Opening.AddMinutes(minute) - server.World.Clock.UtcNow);
    }

    private void PlaySession(int minutes, bool staysToEnd)
    {
        double end = Now + minutes;
        nextRoundAt = 0;
        losses.Clear();
        PlayUntil(end, staysToEnd);
        if (!isCasual) ClaimTasks();
        history.Teams.Add((Now, squad));
    }

    /// <summary>Alternates between the story and other fights.</summary>
    /// <param name="staysToEnd">If false, the player leaves as soon as nothing is left to do.</param>
    private void PlayUntil(double end, bool staysToEnd)
    {
        while (Now < end)
        {
            // After a defeat, the player first tries again, following the advice on the defeat screen.
            if (Now >= nextRoundAt && triesAtStage != 1) MakeRound();
            bool hasFought = FightStage();
            // In the first hour, he is curious how the story goes on. "|=" instead of "||", so that he fights even if he already has.
            if (Now < FirstHour) hasFought |= FightStage();
            hasFought |= !isCasual && FightElsewhere();
            if (hasFought) continue;

            double powerBefore = squad.Power;
            MakeRound();
            if (squad.Power > powerBefore * NoticeableGain) continue;
            if (!staysToEnd) return;
            // Waits for idle rewards. The extra second makes sure that the end is reached.
            double minutesToWait = Math.Min(MinutesBetweenRounds / 2, end - Now);
            Pass(60 * minutesToWait + 1, isWorthwhile: false);
        }
    }

    /// <summary>Claims and buys what is there, and makes the heroes stronger. A real player follows the red dots.</summary>
    private void MakeRound()
    {
        ClaimIdleRewards();
        if (!isCasual)
        {
            ClaimGifts();
            MeetFriends();
            SendHeroesOnErrands();
            SweepInstances();
            ClaimTasks();
            Shop();
            OpenBag();
            Summon();
            RaiseStars();
        }
        GrowHeroes();
        nextRoundAt = Now + MinutesBetweenRounds;
    }

    private void GrowHeroes()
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

    /// <summary>
    /// Goes to a feature, in which the next taps count. Returns false while it is locked. Callers only ignore the result where that can't happen.
    /// </summary>
    private bool Visit(E_SYSTEM_TYPE feature)
    {
        currentFeature = feature;
        return Account.IsOpen(feature);
    }

    /// <summary>How many of an item the player has.</summary>
    private long Held(int item) => Account.Items.Held(item);
    private bool CanPay(IEnumerable<(int Item, int Count)> costs) => costs.FirstMissing(Held) == 0;

    /// <summary>A call that only reads.</summary>
    private T Read<T>(string call, object? request = null) => server.Call<T>(call, request);

    /// <summary>
    /// A call that stands for a tap by the player. It takes some seconds, and its gains and costs are recorded in the history.
    /// </summary>
    private object? Tap(string call, object? request = null, bool isWorthwhile = true)
    {
        var itemsBefore = new Dictionary<int, long>(Account.Items);
        object? answer = server.Call(call, request);
        foreach (var (item, count) in Account.Items)
        {
            long change = count - itemsBefore.GetValueOrDefault(item);
            var source = (currentFeature, item);
            if (change > 0) history.Earned[source] = history.Earned.GetValueOrDefault(source) + change;
            // Minus, because the change is negative, and costs are recorded as positive numbers.
            if (change < 0) history.Spent[item] = history.Spent.GetValueOrDefault(item) - change;
        }
        if (usedFeatures.Add(currentFeature)) NoteNovelty($"第一次{Tables.systemCfg[(int)currentFeature].name}");
        Pass(SecondsPerTap + (currentFeature == lastTappedFeature ? 0 : SecondsToOtherScreen), isWorthwhile);
        lastTappedFeature = currentFeature;
        return answer;
    }

    /// <summary>For buttons that may be disabled for reasons that only the server knows. Returns false when the call was refused.</summary>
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

    /// <summary>Lets time pass. In the first hour, it also records a snapshot every ten minutes.</summary>
    /// <param name="isWorthwhile">Whether the player enjoys this time or gains something by it.</param>
    private void Pass(double seconds, bool isWorthwhile)
    {
        int TenMinutes() => (int)Now / 10;
        int before = TenMinutes();
        server.AdvanceOnline(TimeSpan.FromSeconds(seconds));
        if (isWorthwhile) history.WorthwhileMinutes[^1] += seconds / 60;
        if (before < FirstHour / 10 && TenMinutes() > before) RecordSnapshot();
    }

    private void NoteNovelty(string novelty) => history.Novelties.Add(new(Now, novelty));

    private void RecordSnapshot()
    {
        var worn = WornGear().ToList();
        double Mean(IEnumerable<int> values) => values.DefaultIfEmpty().Average();
        history.Snapshots.Add(new(
            Now,
            Stage,
            Floor: Account.ReadOnly<TowerState>().passed,
            Realms: Account.ReadOnly<PhantomState>().stages.Values.Count(stage => stage.passed),
            PlayerLevel: Account.ReadOnly<Profile>().level,
            squad,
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
