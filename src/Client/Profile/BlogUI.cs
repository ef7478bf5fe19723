using Toybox.Client;

namespace Main;

/// <summary>The profile card ("blog") of any player. The player's own card leads to his avatar, name, gift codes and settings.</summary>
public partial class BlogUI
{
    public HttpUser m_userInfo = new();
    public List<HttpRoleInfo> topHeros = [];

    /// <summary>Found by its attribute, and called when the player opens the feature.</summary>
    [Feature(E_SYSTEM_TYPE.Blog)]
    public static void OpenOwn(E_SYSTEM_TYPE _) => Open(NetworkMgr.inst.GetUserInfo());

    public static BlogUI Open(HttpUser user) => UIMgr.Ins.openDialog<BlogUI>(card => card.onOpened(user));

    private bool IsOwn => m_userInfo.id == NetworkMgr.inst.GetUserId();

    public override void onStart()
    {
        m_setHeadBtn.onClick.Add(headBtnOnClick);
        m_headIcon.onClick.Add(headBtnOnClick);
        m_renameBtn.onClick.Add(renameBtnOnClick);
        m_closeBtn.onClick.Add(closeBtnOnClick);
        m_settingBtn.onClick.Add(SetBtnOnClick);
        m_cdkeyBtn.onClick.Add(cdkeyBtnOnClick);
        m_vipLv.onClick.Add(vipBtnOnClick);
        m_heroList.FillRow = renderHeroList;
    }

    public void onOpened(HttpUser userinfo)
    {
        m_userInfo = userinfo;
        m_state.SelectedPage = IsOwn ? "own" : "other";
        EventMgr.Ins.On(E_HttpEvent.REFRESH_NAME, this, setBaseInfo);
        setBaseInfo();
        setHeroList().Forget("the heroes of a card");
    }

    /// <summary>Shows the privileges of all VIP levels.</summary>
    public void vipBtnOnClick()
    {
        if (!IsOwn) return;
        var window = Shop.VIPTeQuan.CreateInstance().ShowAsWin();
        DialogMotions.Enter(window.Content!);
    }

    public void setBaseInfo()
    {
        // The player's own record is replaced by a new one whenever it is read again.
        if (IsOwn) m_userInfo = NetworkMgr.inst.GetUserInfo();
        var data = m_userInfo.MetaData ?? new();
        m_headIcon.init(m_userInfo.avatar_url);
        m_userID.text = $"{data.shortUid}";
        m_blogName.text = m_userInfo.display_name;
        // CE is the combat power.
        m_ceValue.text = $"{data.profile.CE}";
        // The address: the game doesn't know where a player lives.
        m_adrs.text = "未知";
        m_vipLv.Url = UsefulStuff.toKitUrl($"vip{data.vipLv}");
        m_playerLv.text = $"{data.level}";
        m_serverID.text = data.serverId;
        m_clubName.text = data.clubName.Length > 0 ? data.clubName : "无";
        m_sign.text = data.profile.personalSign.Length > 0 ? data.profile.personalSign : "这位旅人什么也没有写";
    }

    public async Task setHeroList()
    {
        m_heroList.visible = false;
        string userId = m_userInfo.id;
        var heroes = await NetworkMgr.inst.getUserTopHeros(userId);
        // The card may show another player by now.
        if (IsDisposed || heroes == null || userId != m_userInfo.id) return;
        topHeros = heroes;
        m_heroList.visible = true;
        m_heroList.numItems = heroes.Count;
    }

    public void renderHeroList(int index, UiObject item) => (item as heroCell)?.init(topHeros[index]);

    public void headBtnOnClick()
    {
        if (IsOwn) UIMgr.Ins.openDialog<HeadIconUI>();
    }

    public void renameBtnOnClick() => UIMgr.Ins.openDialog<RenameUI>();

    public void cdkeyBtnOnClick() => SetCdkeyUI.Open();

    public void closeBtnOnClick() => close();

    public void SetBtnOnClick()
    {
        close();
        UIMgr.Ins.openDialog<SetUI>();
    }
}
