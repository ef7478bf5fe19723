using Main;

namespace Toybox.Client;

/// <summary>The layout elements that show one player in a race.</summary>
public readonly record struct RunnerParts(UiText Place, headIcon Head, UiText Name, UiText Power, UiText Score);

/// <summary>A row of a race's leaderboard. It shows a player, or the condition for a place that is still free.</summary>
public interface IRacePlace
{
    RunnerParts Runner { get; }
    (Controller Status, PlaceMedal Medal, UiText Condition, Transition Entrance) Parts { get; }
}

/// <summary>
/// A race is a leaderboard with prizes in a server's first week; there is one for story stages and one for summons. This is what both screens share:
/// the countdown, the hundred places, the player's own place and its prize.
/// </summary>
/// <param name="board">The leaderboard: <see cref="Board.StageRace"/> or <see cref="Board.SummonRace"/>.</param>
public sealed class Race(int board)
{
    /// <summary>The races that the player has looked at since the game started.</summary>
    private sealed class Visits
    {
        public readonly HashSet<int> Boards = [];
    }

    /// <summary>Seconds between the appearance of one row and the next.</summary>
    public const double RowSeconds = .15;

    /// <summary>The first three places have a medal. The page after them is for all others.</summary>
    private const int MedalCount = 3;

    /// <summary>The prizes, each for a range of places.</summary>
    public List<RankListReward> rankingInfoList => CfgMgr.inst.rankingCfg.getGroup(board) ?? [];

    /// <summary>The leaderboard as the server has last sent it.</summary>
    private RankInfos? Standings => NetworkRank.inst.rankInfos.GetValueOrDefault(board);

    public static bool WasSeen(int board) => GameContext.Current.Get<Visits>().Boards.Contains(board);

    /// <summary>The time that is left in the race; after it, the time for which the results are still shown.</summary>
    /// <param name="sinceOpening">Milliseconds since the server was opened.</param>
    /// <returns>Time is null in the last minute; the caller then keeps the previous text.</returns>
    public static (string Title, string? Time) Countdown(long sinceOpening)
    {
        // Both limits, RaceMs and ResultsMs, also count from the opening.
        bool isOver = sinceOpening > Board.RaceMs;
        string title = isOver ? "公示时间：" : "剩余时间：";
        var left = TimeSpan.FromMilliseconds((isOver ? Board.ResultsMs : Board.RaceMs) - sinceOpening);
        string? time = left switch
        {
            { Ticks: < 0 } => "已结束",
            { Days: > 0 } => $"{left.Days}天{left.Hours:00}小时",
            { Hours: > 0 } => $"{left.Hours:00}小时{left.Minutes}分钟",
            { Minutes: > 0 } => $"{left.Minutes:00}分钟{left.Seconds}秒",
            _ => null,
        };
        return (title, time);
    }

    public static void ShowCountdown(UiText title, UiText time)
    {
        var net = NetworkMgr.inst;
        bool isOpenTimeKnown = net.serverOpenTime != 0;
        if (!isOpenTimeKnown) return;
        var countdown = Countdown(net.serverTime - net.serverOpenTime);
        title.text = countdown.Title;
        time.text = countdown.Time ?? time.text;
    }

    /// <summary>Lets the rows appear one after another.</summary>
    public static void ShowEntrance(UiList places)
    {
        for (int i = 0; i < places.ChildCount; i++)
        {
            var row = places.ChildAt(i);
            row.Appear(((IRacePlace)row).Parts.Entrance, i * RowSeconds);
        }
    }

    public void MarkSeen()
    {
        GameContext.Current.Get<Visits>().Boards.Add(board);
        RedDots.Changed();
    }

    /// <summary>Shows the cached leaderboard now, and again whenever the server has sent a newer one.</summary>
    public void Follow(UiComponent screen, Action show)
    {
        NetworkRank.inst.OnRefreshRankInfoNode.On(screen, updatedBoard =>
        {
            if (updatedBoard == board) show();
        });
        show();
        NetworkRank.inst.LeaderboardById(board).Forget("the standings of a race");
    }

    /// <summary>Opens the window with the prizes for all places.</summary>
    public void OpenPrizes() => UIMgr.Ins.OpenView<RankRewardUI>().Init(rankingInfoList);

    public void ShowPlaces(UiList list)
    {
        var players = Standings?.rankInfo ?? [];
        list.FillRow = (index, node) => ShowPlace((IRacePlace)node, place: index + 1, players.ElementAtOrDefault(index));
        list.numItems = Math.Max(Board.RacePlaces, players.Count);
    }

    /// <summary>Shows the player's own place and its prize.</summary>
    /// <param name="onRank">Controllers that show whether the player has a place: their pages are YES and NO.</param>
    public void SetSelfRankInfo(RunnerParts runner, UiText place, UiList rewards, params Controller[] onRank)
    {
        var net = NetworkMgr.inst;
        var own = Standings?.playerInfo
            ?? new() { avatarUrl = net.Avater, level = net.UserLv, displayName = net.NickName, CE = net.UserCE, num = "0" };
        // The server only sends an id for a player who has a place.
        bool hasPlace = own.uid.Length > 0;
        foreach (var controller in onRank) controller.SelectedPage = hasPlace ? "YES" : "NO";
        place.text = runner.Place.text = $"{own.rank}";
        ShowRunner(runner, own);
        // A player without a place sees the stage he has reached instead of a score.
        if (!hasPlace && board == Board.StageRace) runner.Score.text = CfgMgr.inst.mapCfg.getItem(net.m_HttpAfkCheck!.stageId).num;
        // Without a place, the best prize is shown.
        var prize = PrizeOf(own.rank) ?? rankingInfoList.FirstOrDefault();
        rewards.Show<ItemCell2, rewardItem>(prize?.Reward ?? [], RankRewardNode.ShowPrize);
    }

    private RankListReward? PrizeOf(int place) => rankingInfoList.Find(prize => prize.Covers(place));

    /// <param name="player">The player at this place; null, or without an id, if the place is free.</param>
    private void ShowPlace(IRacePlace node, int place, RankPlayerInfo? player)
    {
        var (status, medal, condition, _) = node.Parts;
        node.Runner.Place.text = $"{place}";
        medal.m_place.selectedIndex = Math.Min(place - 1, MedalCount);
        if (player is { uid.Length: > 0 })
        {
            status.SelectedPage = "Player";
            ShowRunner(node.Runner, player);
        }
        else
        {
            status.SelectedPage = "Null";
            condition.text = ConditionOf(place);
        }
    }

    /// <summary>How many summons, or which stage, this place needs.</summary>
    private string ConditionOf(int place)
    {
        if (PrizeOf(place) is not { } prize) return "";
        return board == Board.SummonRace ? $"需要召唤{prize.parameter}次" : "需要通过关卡" + CfgMgr.inst.mapCfg[prize.parameter].num;
    }

    private void ShowRunner(RunnerParts runner, RankPlayerInfo player)
    {
        runner.Head.init(player.avatarUrl);
        runner.Head.m_userLvText.text = $"{player.level}";
        runner.Name.text = player.displayName;
        runner.Power.text = $"{player.CE}";
        runner.Score.text = board == Board.SummonRace ? $"{player.score}" : player.num;
    }
}
