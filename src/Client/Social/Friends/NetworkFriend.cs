using Main;
using static Toybox.Config.FriendShipState;

namespace Toybox.Client;

/// <summary>How a request identifies the other user.</summary>
public enum FriendAddType { Name, Uid }

/// <summary>The player's relations to other users. The coins have their own file.</summary>
public sealed partial class NetworkFriend : IStartService
{
    private const string AddFailure = "添加好友失败:", DeleteFailure = "删除好友失败:", StrangersFailure = "获取陌生人列表失败:";

    /// <summary>One entry for each known user. Entries are updated in place, so screens can keep them in their lists.</summary>
    public readonly List<UserInfo> friends = [];

    public readonly ActionHandler onAddFriend = new(), onAcceptFriend = new(), onDeleteFriend = new(), onBlackFriend = new();

    /// <summary>Called when the cache has changed. True when the rows should be animated.</summary>
    public readonly ActionHandler<bool> onRefreshList = new();

    public static NetworkFriend inst => GameContext.Current.Get<NetworkFriend>();

    private int FreePlaces => SocialRules.MaxFriends - friendsCount(Friends);

    public Task Init()
    {
        initHandler();
        return Requests.KeepFresh(ReadAll);
    }

    public void initHandler()
    {
        var net = NetworkMgr.inst;
        net.onFriendRequest = OnFriendRequest;
        net.onFriendApplySuccess = OnFriendApplySuccess;
        net.onFriendCoin = notification => UpdateFriendCoinStatus(Json.Read<ReceiveFriendCoin>(notification.Content)!);
    }

    public int friendsCount(FriendShipState state) => friends.Count(entry => entry.state == (int)state);

    public List<UserInfo> OnGetFriendInfo(FriendShipState state) => friends.FindAll(entry => entry.state == (int)state);

    public UserInfo? Entry(string uid) => friends.Find(entry => entry.user.id == uid);

    public Task OnGetFriendsList(FriendShipState state) => Requests.Refresh<List<ServerFriend>>("friend.List", new { state = (int)state }, listed =>
    {
        foreach (var entry in OnGetFriendInfo(state))
            if (!listed.Exists(friend => friend.user.id == entry.user.id)) deleteFriend(entry);
        foreach (var friend in listed) Store(UserInfo.Create(friend));
        onRefreshList.Invoke(false);
    }, failure: "获取好友列表失败:");

    public async Task OnAddFirend(string key, FriendAddType type)
    {
        if (!HasRoom() || await Change("friend.Add", Named(key, type), AddFailure) is not [var added]) return;
        // If the user had already sent a request, this one accepts it.
        Tell(added.state == (int)Friends ? "已同意好友申请" : "已发送好友申请");
        Changed(onAcceptFriend);
        TrakMgr.inst.traceEvent("friend_add");
    }

    public async Task OnAcceptFriend(string key, FriendAddType type)
    {
        if (!HasRoom() || await Change("friend.Add", Named(key, type), AddFailure) is not [var added]) return;
        // The user may have cancelled his request.
        Tell(added.state == (int)Friends ? "已同意好友申请" : "已发送好友申请");
        Changed(onAcceptFriend, onAddFriend);
        TrakMgr.inst.traceEvent("friend_ok");
    }

    public async Task OnAcceptAllFriend()
    {
        if (Applicants() is not { } ids || !HasRoom()) return;
        if (await Change("friend.Add", new { ids = ids.Take(FreePlaces) }, AddFailure) != null) Changed(onAcceptFriend, onAddFriend);
    }

    public async Task OnIgnoreAllAccept()
    {
        if (Applicants() is { } ids && await Change("friend.Delete", new { ids }, DeleteFailure) != null) Changed(onAcceptFriend, onAddFriend);
    }

    /// <summary>Ends a friendship, declines a request or lifts a block.</summary>
    public async Task OnDeleteFriend(string key, FriendAddType type)
    {
        if (await Change("friend.Delete", Named(key, type), DeleteFailure) != null) Changed(onDeleteFriend);
    }

    public async Task OnBlackFriend(string key, FriendAddType type)
    {
        if (await Change("friend.Block", Named(key, type), "拉黑好友失败:") == null) return;
        Tell("已加入黑名单");
        Changed(onBlackFriend);
        TrakMgr.inst.traceEvent("blackname_ok");
    }

    /// <summary>Replaces the strangers with new recommendations.</summary>
    public async Task OnGetStranger()
    {
        if (await Requests.ChangeAndGet<List<HttpUser>>("friend.recommend", wait: false, failure: StrangersFailure) is not { } users) return;
        friends.RemoveAll(entry => entry.state == (int)Stranger);
        foreach (var user in users) GetOrAdd(user);
    }

    /// <summary>The entries of the users that were found; null when the search failed.</summary>
    public async Task<List<UserInfo>?> OnSearch(string str) =>
        (await Requests.ChangeAndGet<List<HttpUser>>("friend.Search", new { key = str }, wait: false, StrangersFailure))?.ConvertAll(GetOrAdd);

    public void OnFriendRequest(Notification notification) => OnGetFriendsList(Accept).Forget();

    /// <summary>Also called when a request was declined or a friendship has ended.</summary>
    public void OnFriendApplySuccess(Notification notification) => Read(Friends, Request).Forget();

    private static object Named(string key, FriendAddType type) =>
        type == FriendAddType.Uid ? new { ids = new[] { key } } : new { usernames = new[] { key } };

    private static void Tell(string message) => MessageUI.Ins.AddMessage(message);

    private async Task ReadAll()
    {
        await Read(Friends, Request, Accept, Black);
        await OnReceiveCoinCount();
    }

    private async Task Read(params FriendShipState[] states)
    {
        foreach (var state in states) await OnGetFriendsList(state);
    }

    /// <summary>Requests a change, and stores the new relation to the users in the reply.</summary>
    private async Task<List<ServerFriend>?> Change(string call, object people, string failure)
    {
        var changed = await Requests.ChangeAndGet<List<ServerFriend>>(call, people, wait: false, failure);
        foreach (var friend in changed ?? [])
            if (friend.state != (int)Stranger) Store(UserInfo.Create(friend));
            else if (Entry(friend.user.id) is { } gone) deleteFriend(gone);
        return changed;
    }

    private void Changed(params ReadOnlySpan<ActionHandler> callbacks)
    {
        foreach (var callback in callbacks) callback.Invoke();
        onRefreshList.Invoke(false);
    }

    private bool HasRoom()
    {
        if (FreePlaces <= 0) Tell(SocialRules.TooManyFriends);
        return FreePlaces > 0;
    }

    private List<string>? Applicants()
    {
        var ids = OnGetFriendInfo(Accept).ConvertAll(entry => entry.user.id);
        if (ids.Count > 0) return ids;
        Tell("没有请求的好友");
        return null;
    }

    /// <summary>For a user that the server has sent without his relation to the player: a known user keeps his relation.</summary>
    private UserInfo GetOrAdd(HttpUser user) => Entry(user.id) ?? Store(UserInfo.Create(user));

    private UserInfo Store(UserInfo fresh)
    {
        if (Entry(fresh.user.id) is not { } known)
        {
            friends.Add(fresh);
            return fresh;
        }
        (known.state, known.user) = (fresh.state, fresh.user);
        return known;
    }

    private void deleteFriend(UserInfo entry)
    {
        entry.state = (int)Stranger;
        friends.Remove(entry);
    }
}
