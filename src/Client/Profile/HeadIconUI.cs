using Toybox.Client;

namespace Main;

/// <summary>Chooses the avatar.</summary>
public partial class HeadIconUI
{
    /// <summary>The id of the avatar in use.</summary>
    public string curAvater = "";
    /// <summary>The avatars in the list.</summary>
    public List<HttpAvatarInfo> headDataList = [];

    private HttpAvatarInfo? ChosenAvatar => headDataList.ElementAtOrDefault(m_headIconList.selectedIndex);

    public override void onStart()
    {
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_useBtn.onClick.Add(useBtnOnClick);
        m_headIconList.FillRow = renderHeadIconList;
        m_headIconList.RowTapped.Add(headListOnClick);
    }

    public override void onOpened()
    {
        EventMgr.Ins.On(E_HttpEvent.REFRESH_NAME, this, refreshUI);
        refreshUI();
        ReadAvatars().Forget("the avatars");
    }

    public void refreshUI()
    {
        curAvater = NetworkMgr.inst.Avater;
        setBaseInfo(curAvater);
        setHeadIconList();
    }

    public void setBaseInfo(string avatarId)
    {
        var row = CfgMgr.inst.playerHeadCfg.getItem(avatarId);
        m_curHeadName.text = row.name;
        m_curHeadDesc.text = row.desc;
        m_curHeadIcon.init(avatarId);
    }

    public void setHeadIconList()
    {
        headDataList = [.. (NetworkMgr.inst.m_httpAvatarInfo ?? []).Where(IsInList).OrderByDescending(static avatar => avatar.unlock)];
        m_headIconList.numItems = headDataList.Count;
        m_headIconList.selectedIndex = headDataList.FindIndex(IsInUse);
    }

    public void renderHeadIconList(int index, UiObject item)
    {
        var (button, avatar) = ((headSelectBtn)item, headDataList[index]);
        button.m_lockState.SelectedPage = avatar.unlock > 0 ? "open" : "locked";
        button.icon = UsefulStuff.toKitUrl(CfgMgr.inst.playerHeadCfg[avatar.avatarId].url);
        button.m_inUse.visible = IsInUse(avatar);
        button.title = IsInUse(avatar) ? "使用中" : "";
    }

    public void headListOnClick()
    {
        if (ChosenAvatar is { } avatar) setBaseInfo($"{avatar.avatarId}");
    }

    public async Task useBtnOnClick()
    {
        if (ChosenAvatar is not { } avatar) return;
        if (avatar.unlock <= 0) UIMgr.Ins.RefuseTap("头像尚未解锁");
        else await NetworkMgr.inst.updateAvatarID($"{avatar.avatarId}");
    }

    public void closeBtnOnClick() => close();

    // There is no event when a hero or a level unlocks an avatar, so read the list again.
    private async Task ReadAvatars()
    {
        await Requests.IgnoreLostConnection(static () => NetworkMgr.inst.InBackground(NetworkMgr.inst.getAvatarList));
        if (IsDisposed) return;
        // Keep the avatar that the player has chosen in the list meanwhile.
        int? chosenId = ChosenAvatar?.avatarId;
        refreshUI();
        int index = headDataList.FindIndex(avatar => avatar.avatarId == chosenId);
        if (index < 0) return;
        m_headIconList.selectedIndex = index;
        headListOnClick();
    }

    private bool IsInUse(HttpAvatarInfo avatar) => $"{avatar.avatarId}" == curAvater;

    /// <summary>Whether the list contains the avatar: it is unlocked, or the table allows players to see it before.</summary>
    private static bool IsInList(HttpAvatarInfo avatar) => avatar.unlock > 0 || CfgMgr.inst.playerHeadCfg[avatar.avatarId].isPreview > 0;
}
