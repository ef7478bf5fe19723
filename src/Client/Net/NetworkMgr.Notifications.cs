using System.Text.Json;
using Code = Toybox.Config.E_SOCKET_NOTIFICATION;

namespace Toybox.Client;

/// <summary>Handles the notifications that the server sends when the player's state has changed.</summary>
public sealed partial class NetworkMgr
{
    // Handlers for single kinds of notifications, set by the services that need them.

    public Action<Notification>? onReserved, onOfflineMessage, onFriendRequest, onFriendApplySuccess;
    public Action<Notification>? onGroupApplySuccess, onGroupRequest, onFriendOnline, onSingleSocket;

    /// <summary>All notifications about tasks, and those about coins from friends.</summary>
    public Action<Notification>? onTask, onFriendCoin;

    /// <summary>Applies a notification from the server to the caches. Runs on the main thread, once for each notification.</summary>
    public void handleNotification(Notification notification)
    {
        switch ((Code)notification.Code)
        {
            case Code.NOTIFICATION_CODE_Kick: onSingleSocket?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_FriendOnline: onFriendOnline?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_GroupRequest: onGroupRequest?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_GroupApplySuccess: onGroupApplySuccess?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_FriendApplySuccess: onFriendApplySuccess?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_FriendRequest: onFriendRequest?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_OfflineMessage: onOfflineMessage?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_Reserved: onReserved?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_ACCOUNT_UPDATE: updateAccount(); break;
            case Code.NOTIFICATION_CODE_REWARD: OnShowReward(notification); break;
            case Code.NOTIFICATION_CODE_ITEM_CHANGE: updateItem(notification); break;
            case Code.NOTIFICATION_CODE_CE_CHANGE: updateMetaDataCE(notification); break;
            case Code.NOTIFICATION_CODE_HERO_CREATE:
                updateHero(notification);
                getNewHero(notification);
                break;
            case Code.NOTIFICATION_CODE_HERO_EXP_CHANGE or Code.NOTIFICATION_CODE_HERO_LEVEL_CHANGE: updateHero(notification); break;
            case Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CHANGE or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_CREATE
                or Code.NOTIFICATION_CODE_HERO_EQUIPMENT_PROP_CHANGED:
                updateEquipList(notification);
                break;
            case Code.NOTIFICATION_CODE_HERO_REMOVED: removeHero(notification); break;
            case Code.NOTIFICATION_CODE_HERO_RUNE_CREATED or Code.NOTIFICATION_CODE_HERO_RUNE_CHANGED: updateRune(notification); break;
            case Code.NOTIFICATION_CODE_HERO_RUNE_REMOVE: removeRune(notification); break;
            case Code.NOTIFICATION_CODE_SYNC_CHANGE:
                m_syncInfo = Data<HttpSyncInfo>(notification);
                Send(E_HttpEvent.REFRESH_SYNCINFO);
                break;
            case Code.NOTIFICATION_CODE_FORMATION_UPDATE: updateForm(); break;
            case >= Code.NOTIFICATION_CODE_TASK_PROGRESS and <= Code.NOTIFICATION_CODE_TASK_WEEKLY_ACTIVE_UPDATE: onTask?.Invoke(notification); break;
            case Code.NOTIFICATION_CODE_FRIEND_COIN: onFriendCoin?.Invoke(notification); break;
        }
    }

    /// <summary>The payload of a notification.</summary>
    public static T Data<T>(Notification notification)
    {
        using var content = JsonDocument.Parse(notification.Content);
        return Read<T>(content.RootElement.GetProperty("data"));
    }

    /// <summary>The server decides which rewards are shown in the reward window.</summary>
    private static void OnShowReward(Notification notification) => Screens.ShowRewards(Data<List<HttpResultItem>>(notification));

    private void updateMetaDataCE(Notification notification)
    {
        // If the account isn't loaded yet, it will be loaded with the new value.
        if (m_userInfo != null) MetaData.profile.CE = Data<int>(notification);
    }

    private static void getNewHero(Notification notification) => TrakMgr.inst.traceEvent("heroid", Text(Data<HttpRoleInfo>(notification).heroId));

    /// <summary>Each notification about gear contains the complete list.</summary>
    private void updateEquipList(Notification notification) => StoreEquips(Data<List<HttpEquipInfo>>(notification));

    private void updateForm() => IgnoreLostConnection(GetAllFormation).Forget();

    private void updateItem(Notification notification)
    {
        foreach (var (id, count) in Data<Dictionary<int, long>>(notification)) StoreItem(id, count);
        Send(E_HttpEvent.REFRESH_ITEMS);
        Send(E_HttpEvent.REFRESH_ALL_ITEM);
    }

    private void updateHero(Notification notification)
    {
        // The heroes haven't been loaded yet, so there is nothing to update.
        if (m_httpRoleInfoDic == null) return;
        var hero = Data<HttpRoleInfo>(notification);
        if (m_httpRoleInfoDic.TryGetValue(hero.id, out var cached)) Update(cached, hero);
        else
        {
            m_httpRoleInfoDic[hero.id] = hero;
            m_httpRoleInfo!.Add(hero);
        }
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
        Send(E_HttpEvent.REFRESH_ROLE_SINGLE, hero.id);
    }

    /// <summary>Updates the record in place, because screens keep references to it.</summary>
    private static void Update(HttpRoleInfo cached, HttpRoleInfo newState)
    {
        // Copies everything but the combat power (CE).
        cached.clone(newState);
        cached.CE = newState.CE;
    }

    private void removeHero(Notification notification)
    {
        if (m_httpRoleInfoDic == null || !m_httpRoleInfoDic.Remove(Data<string>(notification), out var hero)) return;
        m_httpRoleInfo!.Remove(hero);
        // The server's updated line-ups arrive a moment later, and screens may read the old ones before that.
        if (m_HttpFormationData is { } formations)
            foreach (var formation in formations.Values) formation.heros = [.. formation.heros.Select(uid => uid == hero.id ? "" : uid)];
        Send(E_HttpEvent.REFRESH_ALL_ROLE);
    }

    private void updateRune(Notification notification)
    {
        if (m_httpRuneInfoDic == null) return;
        var rune = Data<HttpRuneInfo>(notification);
        // "clone" copies the new state into the cached record.
        if (m_httpRuneInfoDic.TryGetValue(rune.id, out var cached)) cached.clone(rune);
        else
        {
            m_httpRuneInfoDic[rune.id] = rune;
            m_httpRuneInfo!.Add(rune);
        }
        Send(E_HttpEvent.REFRESH_RUNE_SINGLE, rune.id);
    }

    private void removeRune(Notification notification)
    {
        if (m_httpRuneInfoDic == null || !m_httpRuneInfoDic.Remove(Data<string>(notification), out var rune)) return;
        m_httpRuneInfo!.Remove(rune);
        Send(E_HttpEvent.REFRESH_ALL_RUNE);
    }
}
