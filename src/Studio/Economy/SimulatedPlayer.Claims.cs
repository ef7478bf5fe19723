using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// Rewards that only have to be claimed.
internal sealed partial class SimulatedPlayer
{
    private const int MaxForQuickIdle = 50, EnoughFriends = 20;

    private void ClaimIdleRewards()
    {
        Visit(Afk);
        var idle = Read<HttpAfkReward>("hangon.CheckMyRewardList");
        if (idle.duration >= 60 * MinutesBetweenRounds / 2) Tap("hangon.WithdrawReward");
        if (!Visit(AfkQuick)) return;
        foreach (int price in idle.quickWithdrawCostItemCount.Skip(idle.quickWithdrawCount))
        {
            if (price > Math.Min(MaxForQuickIdle, Held(E_ITEM_EASY.gem))) break;
            Tap("hangon.QuickWithdrawReward");
        }
    }

    private void ClaimGifts()
    {
        if (Visit(Mail) && Read<List<MailInfo>>("mail.AllMail").Exists(mail => mail.HasUnclaimed())) Tap("mail.ReceiveAllRewards");
        if (Visit(NewbeeSeven)) CheckIn("FreshPlayer");
        if (Visit(DailyGift)) CheckIn("Monthly");
        if (!Visit(Rent)) return;
        for (int left = Read<List<HttpRentInfo>>("item.RentalStatus")[0].left; left > 0; left--) Tap("item.Rental", new { type = 1 });
    }

    private void CheckIn(string calendar)
    {
        var status = Read<HttpDailyGiftInfo>($"commonCheckin.{calendar}Status");
        if (!status.couldCheckin) return;
        Tap($"commonCheckin.{calendar}Checkin", new { status.day });
        history.ClaimedTasks.Add(status.taskId);
    }

    private void MeetFriends()
    {
        if (!Visit(Friend)) return;
        var friends = server.World.Relations.Of(Account.Uid, FriendShipState.Friends);
        if (friends.Exists(friend => !Account.IsToday(friend.SentDay))) Tap("friend.SendReceiveAllFriendCoin");
        if (friends.Count >= EnoughFriends || askedForFriendsOn == Account.Today) return;
        askedForFriendsOn = Account.Today;
        TryTap("friend.Add", new { ids = Read<List<HttpUser>>("friend.recommend").Select(user => user.id) });
    }

    private int askedForFriendsOn;

    private void RunErrands()
    {
        if (!Visit(Search)) return;
        string[] back = [.. Errands().Where(task => task.finished).Select(task => task.id)];
        if (back.Length > 0) Tap("explore.ReceivedRewards", new { taskIds = back });
        if (Errands().Count == 0 && Held(E_ITEM_EASY.explorePoint) > 2000 && Account.ReadOnly<DispatchState>().refreshes > 0) Tap("explore.RefreshTask");
        foreach (var task in Errands().Where(task => !task.received).OrderByDescending(task => task.quality))
            if (task.cost <= Held(E_ITEM_EASY.explorePoint) && PartyFor(task) is { } party)
                Tap("explore.DoTask", new { taskId = task.id, heros = party });

        List<SearchTaskInfo> Errands() => [.. Read<List<SearchTaskInfo>>("explore.AllTask")];
    }

    private string[]? PartyFor(SearchTaskInfo task)
    {
        string[] away = Read<SearchReadyHeroInfo>("explore.WorkingHero").tasks;
        var idle = Account.Heroes.Where(hero => !away.Contains(hero.id)).OrderBy(hero => hero.star).ToList();
        if (idle.Find(hero => hero.star >= task.star) is not { } leader) return null;
        var partner = idle.Prepend(leader).FirstOrDefault(hero => DispatchRules.RefusalReason(task, [leader, hero]) == null);
        return partner == null ? null : [.. new[] { leader.id, partner.id }.Distinct()];
    }

    private void ClaimTasks()
    {
        ClaimGroup(E_SYSTEM_TYPE.Task, TaskGroup.Screen);
        ClaimGroup(Customs, TaskGroup.Milestones);
        ClaimGroup(Online, TaskGroup.Online);
        ClaimGroup(Event, TaskGroup.SummonRace);
        ClaimGroup(Event, TaskGroup.UpStar);
        if (Visit(QiRi)) FollowSevenDays();
        if (Visit(E_SYSTEM_TYPE.Task))
        {
            OpenActivityBox("Daily");
            OpenActivityBox("Weekly");
        }
        if (Visit(Road)) WalkRoad();
        if (Visit(Beast)) WakeBeasts();
    }

    /// <summary>Event rewards may be over, or not available yet.</summary>
    private void ClaimGroup(E_SYSTEM_TYPE feature, int group)
    {
        if (!Visit(feature)) return;
        foreach (var task in Read<List<HttpTaskInfo>>("task.GetTaskByShowUI", new { showUI = group }).Where(IsDue))
            if (TryTap("task.ReceiveReward", new { taskId = new[] { task.id } })) history.ClaimedTasks.Add(task.id);
    }

    private void FollowSevenDays()
    {
        if (Read<SevenDayActivity>("task.SevenDayActivity").expireAt <= server.World.Clock.Now) return;
        ClaimGroup(QiRi, TaskGroup.SevenDays);
        foreach (var box in Read<SevenDayRewardBox>("task.GetSevenDayActivityRewardBox").rewardBox
            .Where(box => box is { taskCompleted: true, rewarded: false }))
            Tap("task.OpenSevenDayRewardBox", new { medalCount = new[] { box.medalCount } });
    }

    private void OpenActivityBox(string period)
    {
        var due = Read<ActiveTask>($"task.Get{period}RewardBox").rewardBox.Where(tier => tier is { taskCompleted: true, rewarded: false });
        foreach (var tier in due) Tap($"task.Open{period}RewardBox", new { medalCount = new[] { tier.medalCount } });
    }

    private void WalkRoad()
    {
        var road = Read<HttpGrowRoadInfo>("grow.GetGrowRoadInfo");
        if (!Account.IsToday(server.World.Clock.DayOf(road.last_claim_daily * 1000L))) Tap("grow.ClaimGrowDaily");
        foreach (var task in road.Tasks.Where(IsDue))
        {
            Tap("grow.ClaimGrowTask", new { tid = task.id });
            history.ClaimedTasks.Add(task.id);
        }
        if (road.Tasks.TrueForAll(task => task.taskCompleted)) TryTap("grow.UpgradeGrowRank");
    }

    private void WakeBeasts()
    {
        foreach (var beast in Read<List<HttpBeastInfo>>("beast.GetBeastInfo").Where(beast => beast.level == 0))
        {
            foreach (var task in beast.Tasks.Where(IsDue))
            {
                Tap("beast.ClaimBeast", new { bid = beast.beast_id, tid = task.id });
                history.ClaimedTasks.Add(task.id);
            }
            if (beast.Tasks.TrueForAll(task => task.taskCompleted)) Tap("beast.UnlockBeast", new { bid = beast.beast_id });
        }
    }

    private static bool IsDue(HttpTaskInfo task) => task is { taskCompleted: true, rewarded: false };
}
