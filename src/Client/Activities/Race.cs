using Main;

namespace Toybox.Client;

/// <summary>The elements that show one player in a race.</summary>
public readonly record struct RunnerParts(UiText Place, headIcon Head, UiText Name, UiText Power, UiText Score);

/// <summary>A row of a race's list.</summary>
public interface IRacePlace
{
    RunnerParts Runner { get; }
    (Controller Status, PlaceMedal Medal, UiText Condition, Transition Entrance) Parts { get; }
}

/// <summary>What the screens of the two races share: the countdown, the hundred places, the player's own place and its prize.</summary>
public sealed class Race(int board)
{
    /// <summary>The races that the player has looked at in this run.</summary>
    private sealed class Visits
    {
        public readonly HashSet<int> Boards = [];
    }

    public const double RowSeconds = .15;
    private const int Medals = 3;

    public List<RankListReward> rankingInfoList => CfgMgr.inst.rankingCfg.getGroup(board) ?? [];

    private RankInfos? Page => NetworkRank.inst.rankInfos.GetValueOrDefault(board);

    public static bool WasSeen(int board) => GameContext.Current.Get<Visits>().Boards.Contains(board);

    /// <summary>Time is null in the last minute; the caller then keeps the previous text.</summary>
    public static (string Title, string? Time) Countdown(long sinceOpening)
    {
        bool isOver = sinceOpening > Board.RaceMs;
        var left = TimeSpan.FromMilliseconds((isOver ? Board.ResultsMs : Board.RaceMs) - sinceOpening);
        return (isOver ? "公示时间：" : "剩余时间：", left switch
        {
            { Ticks: < 0 } => "已结束",
            { Days: > 0 } => $"{left.Days}天{left.Hours:00}小时",
            { Hours: > 0 } => $"{left.Hours:00}小时{left.Minutes}分钟",
            { Minutes: > 0 } => $"{left.Minutes:00}分钟{left.Seconds}秒",
            _ => null,
        });
    }

    public static void ShowCountdown(UiText title, UiText time)
    {
        var net = NetworkMgr.inst;
        if (net.serverOpenTime == 0) return;
        var countdown = Countdown(net.serverTime - net.serverOpenTime);
        title.text = countdown.Title;
        time.text = countdown.Time ?? time.text;
    }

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

    /// <summary>Shows the cached page now, and again when a newer one arrives.</summary>
    public void Follow(UiComponent screen, Action show)
    {
        NetworkRank.inst.OnRefreshRankInfoNode.On(screen, fresh =>
        {
            if (fresh == board) show();
        });
        show();
        NetworkRank.inst.LeaderboardById(board).Forget("the standings of a race");
    }

    public void OpenPrizes() => UIMgr.Ins.OpenView<RankRewardUI>().Init(rankingInfoList);

    public void ShowPlaces(UiList list)
    {
        var rows = Page?.rankInfo ?? [];
        list.FillRow = (index, node) => ShowPlace((IRacePlace)node, index + 1, rows.ElementAtOrDefault(index));
        list.numItems = Math.Max(Board.RacePlaces, rows.Count);
    }

    /// <param name="onRank">Controllers with the pages YES and NO.</param>
    public void SetSelfRankInfo(RunnerParts runner, UiText place, UiList rewards, params Controller[] onRank)
    {
        var net = NetworkMgr.inst;
        var own = Page?.playerInfo ?? new() { avatarUrl = net.Avater, level = net.UserLv, displayName = net.NickName, CE = net.UserCE, num = "0" };
        foreach (var controller in onRank) controller.SelectedPage = own.uid.Length > 0 ? "YES" : "NO";
        place.text = runner.Place.text = $"{own.rank}";
        ShowRunner(runner, own);
        // A player without a place sees the stage he has reached instead of a score.
        if (own.uid.Length == 0 && board == Board.StageRace) runner.Score.text = CfgMgr.inst.mapCfg.getItem(net.m_HttpAfkCheck!.stageId).num;
        var curRankInfo = PrizeOf(own.rank) ?? rankingInfoList.FirstOrDefault();
        rewards.Show<ItemCell2, rewardItem>(curRankInfo?.Reward ?? [], RankRewardNode.ShowPrize);
    }

    private RankListReward? PrizeOf(int place) => rankingInfoList.Find(prize => prize.Covers(place));

    private void ShowPlace(IRacePlace node, int place, RankPlayerInfo? row)
    {
        var (status, medal, condition, _) = node.Parts;
        node.Runner.Place.text = $"{place}";
        medal.m_place.selectedIndex = Math.Min(place - 1, Medals);
        status.SelectedPage = row is { uid.Length: > 0 } ? "Player" : "Null";
        if (row is { uid.Length: > 0 }) ShowRunner(node.Runner, row);
        else if (PrizeOf(place) is not { parameter: var need }) condition.text = "";
        else condition.text = board == Board.SummonRace ? $"需要召唤{need}次" : "需要通过关卡" + CfgMgr.inst.mapCfg[need].num;
    }

    private void ShowRunner(RunnerParts runner, RankPlayerInfo row)
    {
        runner.Head.init(row.avatarUrl);
        runner.Head.m_userLvText.text = $"{row.level}";
        runner.Name.text = row.displayName;
        runner.Power.text = $"{row.CE}";
        runner.Score.text = board == Board.SummonRace ? $"{row.score}" : row.num;
    }
}
