namespace Toybox.Client;

/// <summary>The player's name and picture, and the developer's requests that give him things.</summary>
public sealed partial class NetworkMgr
{
    /// <summary>Reads the pictures that the player can choose from. Always returns true: if the server refuses, the old list stays.</summary>
    public async Task<bool> getAvatarList()
    {
        m_httpAvatarInfo = await TryFetch<List<HttpAvatarInfo>>("user.PlayerAvatarList") ?? m_httpAvatarInfo;
        return true;
    }

    /// <param name="showSuc">Whether to show a message about the success.</param>
    public Task<bool> updateDisplayName(string newName, bool showSuc) => ChangeProfile("user.UpdateDisplayName", new { newName }, "改名成功", () =>
    {
        if (showSuc) Screens.ShowToast("改名成功");
        // The server has stored the trimmed name too.
        GetUserInfo().display_name = newName.Trim();
        MetaData.profile.named = true;
    });

    public Task<bool> updateAvatarID(string avatarId) => ChangeProfile("user.UpdateAvatarUrlRpc", new { newAvatarUrl = avatarId }, "改头像成功", () =>
    {
        Screens.ShowToast("改头像成功");
        GetUserInfo().avatar_url = avatarId;
    });

    // These requests are for developers; the last one also redeems gift codes. They return a text
    // about the outcome. What the player gets arrives in notifications.

    public Task<string> addItem(int id, int count) => Grant("wallet.updateplayeritem", new Dictionary<int, int> { [id] = count }, "加道具成功");
    public Task<string> addRole(int id) => Grant("hero.createhero", new { heroId = id }, "加英雄成功");
    public Task<string> addEquip(int id, int count) => Grant("hero.createequipment", new { equipmentId = id, count }, "加装备成功");
    public Task<string> addRewardPool(int id) => Grant("rewardPool.Draw", new { id }, "加礼包成功");

    /// <param name="success">Written to the log. What the player reads is shown by "store".</param>
    private Task<bool> ChangeProfile(string rpcID, object request, string success, Action store) => Change(rpcID, request, failure: "", success, _ =>
    {
        store();
        Send(E_HttpEvent.REFRESH_NAME);
        return Task.CompletedTask;
    });

    private async Task<string> Grant(string rpcID, object request, string success)
    {
        string outcome;
        try
        {
            var reply = await rpcRes(rpcID, Json.Write(request));
            outcome = reply.code == httpRes.Ok ? success : reply.msg;
        }
        catch (ServerError e) when (e.IsUnanswered)
        {
            outcome = e.Message;
        }
        Log.Info(outcome);
        return outcome;
    }
}
