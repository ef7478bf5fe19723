using Toybox.Config;
using Toybox.Server;
using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Studio;

// How the simulated player claims rewards that need no fight: idle rewards, gifts, friends' presents, errands and tasks.
internal sealed partial class SimulatedPlayer
{
    /// <summary>The most diamonds that he pays for a quick idle reward.</summary>
    private const int MaxQuickIdlePrice = 50;

    private const int EnoughFriends = 20;

    private void ClaimIdleRewards()
    {
        Visit(Afk);
        var idle = Read<HttpAfkReward>("hangon.CheckMyRewardList");
        // In seconds. Smaller rewards aren't worth a tap.
        if (idle.duration >= 60 * MinutesBetweenRounds / 2) Tap("hangon.WithdrawReward");
        if (!Visit(AfkQuick)) return;
        // Each quick reward of a day has its own price.
        foreach (int price in idle.quickWithdrawCostItemCount.Skip(idle.quickWithdrawCount))
        {
            if (price > Math.Min(MaxQuickIdlePrice, Held(E_ITEM_EASY.gem))) break;
            Tap("hangon.QuickWithdrawReward");
        }
    }

    private void ClaimGifts()
    {
        if (Visit(Mail) && Read<List<MailInfo>>("mail.AllMail").Exists(mail => mail.HasUnclaimed())) Tap("mail.ReceiveAllRewards");
        if (Visit(NewbeeSeven)) CheckIn("FreshPlayer");
        if (Visit(DailyGift)) CheckIn("Monthly");
        if (Visit(Rent)) CollectFreeRent();
    }

    /// <summary>Rent (收租) comes in several sizes. Only the smallest is free.</summary>
    private void CollectFreeRent()
    {
        var smallest = Read<List<HttpRentInfo>>("item.RentalStatus")[0];
        for (int i = 0; i < smallest.left; i++) Tap("item.Rental", new { smallest.type });
    }

    /// <summary>Claims today's reward of a calendar.</summary>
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
        // One request a day is enough.
        if (friends.Count >= EnoughFriends || lastFriendRequestDay == Account.Today) return;
        lastFriendRequestDay = Account.Today;
        TryTap("friend.Add", new { ids = Read<List<HttpUser>>("friend.recommend").Select(user => user.id) });
    }

    private int lastFriendRequestDay;

    /// <summary>Errands (探索任务) take heroes some hours. Their calls begin with "explore".</summary>
    private void SendHeroesOnErrands()
    {
        const int ManyPoints = 2000;
        if (!Visit(Search)) return;
        string[] finished = [.. Errands().Where(errand => errand.finished).Select(errand => errand.id)];
        if (finished.Length > 0) Tap("explore.ReceivedRewards", new { taskIds = finished });
        // Errands cost points, so new ones only help a player who has many.
        bool hasFreeRefresh = Account.ReadOnly<DispatchState>().refreshes > 0;
        if (Errands().Count == 0 && Held(E_ITEM_EASY.explorePoint) > ManyPoints && hasFreeRefresh)
            Tap("explore.RefreshTask");
        foreach (var errand in Errands().Where(errand => !errand.received).OrderByDescending(errand => errand.quality))
            if (errand.cost <= Held(E_ITEM_EASY.explorePoint) && PartyFor(errand) is { } party)
                Tap("explore.DoTask", new { taskId = errand.id, heros = party });

        // Read again each time, because the taps change them.
        List<SearchTaskInfo> Errands() => [.. Read<List<SearchTaskInfo>>("explore.AllTask")];
    }

    /// <summary>The ids of one or two weak heroes who fulfil the conditions of the errand; null if there are none.</summary>
    private string[]? PartyFor(SearchTaskInfo errand)
    {
        string[] away = Read<SearchReadyHeroInfo>("explore.WorkingHero").tasks;
        var idle = Account.Heroes.Where(hero => !away.Contains(hero.id)).OrderBy(hero => hero.star).ToList();
        var leader = idle.Find(hero => hero.star >= errand.star);
        if (leader == null) return null;
        // The leader comes first, because he may fulfil all conditions alone.
        var partner = idle.Prepend(leader).FirstOrDefault(hero => DispatchRules.RefusalReason(errand, [leader, hero]) == null);
        if (partner == null) return null;
        return partner == leader ? [leader.id] : [leader.id, partner.id];
    }

    private void ClaimTasks()
    {
        ClaimGroup(E_SYSTEM_TYPE.Task, TaskGroup.Screen);
        ClaimGroup(Customs, TaskGroup.Milestones);
        ClaimGroup(Online, TaskGroup.Online);
        ClaimGroup(Event, TaskGroup.SummonRace);
        ClaimGroup(Event, TaskGroup.UpStar);
        if (Visit(QiRi)) ClaimSevenDayEvent();
        if (Visit(E_SYSTEM_TYPE.Task))
        {
            OpenActivityBoxes("Daily");
            OpenActivityBoxes("Weekly");
        }
        if (Visit(Road)) ClaimGrowthRoad();
        if (Visit(Beast)) UnlockBeasts();
    }

    /// <summary>Claims the rewards of a <see cref="TaskGroup"/>.</summary>
    private void ClaimGroup(E_SYSTEM_TYPE feature, int group)
    {
        if (!Visit(feature)) return;
        foreach (var task in Read<List<HttpTaskInfo>>("task.GetTaskByShowUI", new { showUI = group }).Where(HasUnclaimedReward))
            // Refused when the task's event is over, or hasn't begun yet.
            if (TryTap("task.ReceiveReward", new { taskId = new[] { task.id } })) history.ClaimedTasks.Add(task.id);
    }

    /// <summary>七日福利, in the first week only.</summary>
    private void ClaimSevenDayEvent()
    {
        if (Read<SevenDayActivity>("task.SevenDayActivity").expireAt <= server.World.Clock.Now) return;
        ClaimGroup(QiRi, TaskGroup.SevenDays);
        foreach (var box in Read<SevenDayRewardBox>("task.GetSevenDayActivityRewardBox").rewardBox
            .Where(box => box is { taskCompleted: true, rewarded: false }))
            Tap("task.OpenSevenDayRewardBox", new { medalCount = new[] { box.medalCount } });
    }

    /// <summary>The chests for the medals that tasks gave in a period: "Daily" or "Weekly".</summary>
    private void OpenActivityBoxes(string period)
    {
        var full = Read<ActiveTask>($"task.Get{period}RewardBox").rewardBox.Where(box => box is { taskCompleted: true, rewarded: false });
        foreach (var box in full) Tap($"task.Open{period}RewardBox", new { medalCount = new[] { box.medalCount } });
    }

    /// <summary>成长之路: a reward each day, tasks, and a higher rank when all tasks of the present one are done.</summary>
    private void ClaimGrowthRoad()
    {
        var road = Read<HttpGrowRoadInfo>("grow.GetGrowRoadInfo");
        long lastClaimMs = road.last_claim_daily * 1000L;
        if (!Account.IsToday(server.World.Clock.DayOf(lastClaimMs))) Tap("grow.ClaimGrowDaily");
        foreach (var task in road.Tasks.Where(HasUnclaimedReward))
        {
            Tap("grow.ClaimGrowTask", new { tid = task.id });
            history.ClaimedTasks.Add(task.id);
        }
        if (road.Tasks.TrueForAll(task => task.taskCompleted)) TryTap("grow.UpgradeGrowRank");
    }

    /// <summary>A divine beast (神兽) needs some tasks to be done.</summary>
    private void UnlockBeasts()
    {
        foreach (var beast in Read<List<HttpBeastInfo>>("beast.GetBeastInfo").Where(beast => beast.level == 0))
        {
            foreach (var task in beast.Tasks.Where(HasUnclaimedReward))
            {
                Tap("beast.ClaimBeast", new { bid = beast.beast_id, tid = task.id });
                history.ClaimedTasks.Add(task.id);
            }
            if (beast.Tasks.TrueForAll(task => task.taskCompleted)) Tap("beast.UnlockBeast", new { bid = beast.beast_id });
        }
    }

    private static bool HasUnclaimedReward(HttpTaskInfo task) => task is { taskCompleted: true, rewarded: false };
}
