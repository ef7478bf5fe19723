using Main;
using static Toybox.Config.FriendShipState;

namespace Toybox.Client;

/// <summary>How a request identifies the other user.</summary>
public enum FriendAddType { Name, Uid }

/// <summary>The player's relations to other users. The coins have their own file.</summary>
public sealed partial class NetworkFriend : IStartService
{
    /// <summary>For <see cref="onRefreshList"/>.</summary>
    private const bool WithoutAnimation = false;

    private const string AddFailure = "添加好友失败:", DeleteFailure = "删除好友失败:", StrangersFailure = "获取陌生人列表失败:";

    /// <summary>
    /// One entry for each known user: friends, sent requests (state Request), received ones (Accept), blocked users and strangers.
    /// Entries are updated in place, so screens can keep them in their lists.
    /// </summary>
    public readonly List<UserInfo> friends = [];

    /// <summary>
    /// Called after the player's own changes; onAcceptFriend also after he has sent a request, and the first two also after he has declined
    /// all requests. Nothing subscribes to these four now: screens use <see cref="onRefreshList"/>, which is called after the same changes.
    /// </summary>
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
        // Unlike other notifications, this one has no member "data", so NetworkMgr.Data can't read it.
        net.onFriendCoin = notification => UpdateFriendCoinStatus(Json.Read<ReceiveFriendCoin>(notification.Content)!);
    }

    public int friendsCount(FriendShipState state) => friends.Count(entry => entry.state == (int)state);

    /// <summary>The known users with this relation to the player.</summary>
    public List<UserInfo> OnGetFriendInfo(FriendShipState state) => friends.FindAll(entry => entry.state == (int)state);

    /// <summary>The entry of a known user; null for any other.</summary>
    public UserInfo? Entry(string uid) => friends.Find(entry => entry.user.id == uid);

    /// <summary>Reads all users with this relation from the server.</summary>
    public Task OnGetFriendsList(FriendShipState state) => Requests.Refresh<List<ServerFriend>>("friend.List", new { state = (int)state }, listed =>
    {
        foreach (var entry in OnGetFriendInfo(state))
            if (!listed.Exists(friend => friend.user.id == entry.user.id)) deleteFriend(entry);
        foreach (var friend in listed) Store(UserInfo.Create(friend));
        onRefreshList.Invoke(WithoutAnimation);
    }, failure: "获取好友列表失败:");

    /// <summary>Sends a friend request.</summary>
    public async Task OnAddFirend(string key, FriendAddType type)
    {
        if (!await Add(key, type)) return;
        Changed(onAcceptFriend);
        TrakMgr.inst.traceEvent("friend_add");
    }

    /// <summary>Accepts a friend request.</summary>
    public async Task OnAcceptFriend(string key, FriendAddType type)
    {
        if (!await Add(key, type)) return;
        Changed(onAcceptFriend, onAddFriend);
        TrakMgr.inst.traceEvent("friend_ok");
    }

    /// <summary>Accepts as many requests as the player has room for.</summary>
    public async Task OnAcceptAllFriend()
    {
        if (ApplicantIdsOrTell() is not { } ids || !HasRoomOrTell()) return;
        if (await Change("friend.Add", new { ids = ids.Take(FreePlaces) }, AddFailure) != null) Changed(onAcceptFriend, onAddFriend);
    }

    /// <summary>Declines all requests.</summary>
    public async Task OnIgnoreAllAccept()
    {
        if (ApplicantIdsOrTell() is not { } ids) return;
        if (await Change("friend.Delete", new { ids }, DeleteFailure) != null) Changed(onAcceptFriend, onAddFriend);
    }

    /// <summary>Ends a friendship, declines a request or lifts a block.</summary>
    public async Task OnDeleteFriend(string key, FriendAddType type)
    {
        if (await Change("friend.Delete", UserKey(key, type), DeleteFailure) != null) Changed(onDeleteFriend);
    }

    public async Task OnBlackFriend(string key, FriendAddType type)
    {
        if (await Change("friend.Block", UserKey(key, type), "拉黑好友失败:") == null) return;
        ShowMessage("已加入黑名单");
        Changed(onBlackFriend);
        TrakMgr.inst.traceEvent("blackname_ok");
    }

    /// <summary>Replaces the strangers with new recommendations. The caller shows them.</summary>
    public async Task OnGetStranger()
    {
        // In this class, "wait: false" lets the player use the screen meanwhile.
        if (await Requests.ChangeAndGet<List<HttpUser>>("friend.recommend", wait: false, failure: StrangersFailure) is not { } users) return;
        friends.RemoveAll(entry => entry.state == (int)Stranger);
        foreach (var user in users) GetOrAdd(user);
    }

    /// <summary>The entries of the users that were found; null when the search failed.</summary>
    public async Task<List<UserInfo>?> OnSearch(string str)
    {
        var users = await Requests.ChangeAndGet<List<HttpUser>>("friend.Search", new { key = str }, wait: false, StrangersFailure);
        return users?.ConvertAll(GetOrAdd);
    }

    public void OnFriendRequest(Notification notification) => OnGetFriendsList(Accept).Forget();

    /// <summary>Also called when a request was declined or a friendship has ended.</summary>
    public void OnFriendApplySuccess(Notification notification) => ReadLists(Friends, Request).Forget();

    /// <summary>The data of a request about one user.</summary>
    private static object UserKey(string key, FriendAddType type) =>
        type == FriendAddType.Uid ? new { ids = new[] { key } } : new { usernames = new[] { key } };

    private static void ShowMessage(string message) => MessageUI.Ins.AddMessage(message);

    private async Task ReadAll()
    {
        await ReadLists(Friends, Request, Accept, Black);
        await OnReceiveCoinCount();
    }

    private async Task ReadLists(params FriendShipState[] states)
    {
        foreach (var state in states) await OnGetFriendsList(state);
    }

    /// <summary>Requests a change, and stores the new relation to the users in the reply.</summary>
    private async Task<List<ServerFriend>?> Change(string call, object people, string failure)
    {
        var changed = await Requests.ChangeAndGet<List<ServerFriend>>(call, people, wait: false, failure);
        foreach (var user in changed ?? [])
        {
            if (user.state != (int)Stranger) Store(UserInfo.Create(user));
            else if (Entry(user.user.id) is { } formerEntry) deleteFriend(formerEntry);
        }
        return changed;
    }

    /// <summary>
    /// The server has one call for both cases: it accepts a request if the other user has sent one, and otherwise sends one to
    /// him. Only its reply says which of them happened, because the other user may have sent or cancelled a request meanwhile.
    /// </summary>
    private async Task<bool> Add(string key, FriendAddType type)
    {
        if (!HasRoomOrTell()) return false;
        var changed = await Change("friend.Add", UserKey(key, type), AddFailure);
        if (changed is not [var user]) return false;
        ShowMessage(user.state == (int)Friends ? "已同意好友申请" : "已发送好友申请");
        return true;
    }

    private void Changed(params ReadOnlySpan<ActionHandler> callbacks)
    {
        foreach (var callback in callbacks) callback.Invoke();
        onRefreshList.Invoke(WithoutAnimation);
    }

    /// <summary>Whether the player can have more friends. If not, a message tells him so.</summary>
    private bool HasRoomOrTell()
    {
        if (FreePlaces <= 0) ShowMessage(SocialRules.TooManyFriends);
        return FreePlaces > 0;
    }

    /// <summary>The ids of the users who have sent a request. If there are none, a message tells the player so, and null is returned.</summary>
    private List<string>? ApplicantIdsOrTell()
    {
        var ids = OnGetFriendInfo(Accept).ConvertAll(entry => entry.user.id);
        if (ids.Count > 0) return ids;
        ShowMessage("没有请求的好友");
        return null;
    }

    /// <summary>For a user that the server has sent without his relation to the player: a known user keeps his relation.</summary>
    private UserInfo GetOrAdd(HttpUser user) => Entry(user.id) ?? Store(UserInfo.Create(user));

    /// <summary>Updates the user's entry, or adds one. Returns the entry.</summary>
    private UserInfo Store(UserInfo received)
    {
        if (Entry(received.user.id) is not { } known)
        {
            friends.Add(received);
            return received;
        }
        (known.state, known.user) = (received.state, received.user);
        return known;
    }

    private void deleteFriend(UserInfo entry)
    {
        // Screens may still show the entry.
        entry.state = (int)Stranger;
        friends.Remove(entry);
    }
}
