using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The hub, to which the player always returns. Its tabs show the two areas of the town, the story map and the heroes.</summary>
public partial class StartUI
{
    private sealed class Place
    {
        public int Scene = 1;
    }

    /// <summary>The current area of the hub, kept while it is closed: 1 for the home area, 2 for the trials, 3 for the story map.</summary>
    public static int curSceneID
    {
        get => GameContext.Current.Get<Place>().Scene;
        set => GameContext.Current.Get<Place>().Scene = value;
    }

    public StartMgr sm = null!;
    public CameraEventListener? cListener;

    private AnimatedCount GoldCount => field ??= new(m_goldText, m_goldIcon);
    private AnimatedCount GemCount => field ??= new(m_gemText, m_gemIcon);

    public override void onStart()
    {
        BindLabels();
        BindTabs();
        BindTown();
        BindButtons();
        BindDeveloperControls();
    }

    /// <param name="place">The page to open: 1 for the home area, 2 for the trials, 3 for the story, 4 for the heroes; null for the last one.</param>
    public static StartUI Open(int? place = null, int zOrder = 0) => UIMgr.Ins.OpenView<StartUI>(hub => hub.onOpened(place), zOrder);

    public override void onOpened() => onOpened(null);

    public void onOpened(int? place)
    {
        needCache = true;
        curBtnType = E_Start_sBtn.Unknown;
        sm = StartMgr.inst;
        cListener = sm.cameraAni?.Object.Get<CameraEventListener>();
        if (cListener != null) cListener.ui = this;
        Unlock();
        HearTune();
        ShowDeveloperControls(false);

        m_mapUI.startUI = this;
        m_mapUI.initUI();
        m_chatTitle.Opened();

        foreach (var type in (E_HttpEvent[])[E_HttpEvent.REFRESH_USERINFO, E_HttpEvent.REFRESH_NAME,
            E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS])
            EventMgr.Ins.On(type, this, refreshRes);
        WatchRed();
        WatchPopUps();
        // There is no event for a new combat power. It changes on screens above the hub, so read it when one of them closes.
        EventMgr.Ins.On(E_UIEvent.CloseView, this, refreshRes);
        refreshRes();

        GoTo(place);
        sm.loadMapScene();
        setSystemLock();
        refreshAllRed();
    }

    public void refreshRes()
    {
        var player = NetworkMgr.inst;
        m_userName.text = player.NickName;
        m_userLvText.text = player.UserLv.ToString(CultureInfo.InvariantCulture);
        m_headIcon.init(player.Avater);
        m_ceText.text = UsefulStuff.ToUnit(player.UserCE);
        GoldCount.AnimateTo(player.getItemCount(E_ITEM_EASY.gold));
        GemCount.AnimateTo(player.getItemCount(E_ITEM_EASY.gem));
    }

    private void GoTo(int? place)
    {
        ShowLabels(true);
        switch (place ?? curSceneID)
        {
            case 2: trailBtnOnClick(); break;
            case 3: storyBtnOnClick(); break;
            case 4 when place != null: heroBtnOnClick(); break;
            default: mainBtnOnClick(); break;
        }
    }
}
