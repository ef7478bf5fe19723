using System.Globalization;
using Toybox.Client;

namespace Main;

/// <summary>The hub, to which the player always returns. Its tabs show the two areas of the town, the story map and the heroes.</summary>
public partial class StartUI
{
    /// <summary>The places in the hub: the two areas of the town, the story map and the heroes.</summary>
    public const int HomeArea = 1, TrialsArea = 2, StoryMap = 3, HeroList = 4;

    /// <summary>Stored in the <see cref="GameContext"/> and not in a static field, because tests run several games at once.</summary>
    private sealed class LastPlace
    {
        public int Id = HomeArea;
    }

    /// <summary>The place where the player is or was last: <see cref="HomeArea"/>, <see cref="TrialsArea"/> or <see cref="StoryMap"/>.</summary>
    public static int curSceneID
    {
        get => GameContext.Current.Get<LastPlace>().Id;
        set => GameContext.Current.Get<LastPlace>().Id = value;
    }

    /// <summary>The 3D scenes behind the hub: the town and the globe. Set at each opening, because a new login brings a new instance.</summary>
    public StartMgr sm = null!;

    /// <summary>Tells the hub when the town's camera has arrived.</summary>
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

    /// <param name="place">One of the places above; null for the place where the player was last.</param>
    public static StartUI Open(int? place = null, int zOrder = 0) => UIMgr.Ins.OpenView<StartUI>(hub => hub.onOpened(place), zOrder);

    public override void onOpened() => onOpened(place: null);

    public void onOpened(int? place)
    {
        // The closed hub is kept for the next opening, because the player always returns to it.
        needCache = true;
        curBtnType = E_Start_sBtn.Unknown;
        sm = StartMgr.inst;
        cListener = sm.cameraAni?.Object.Get<CameraEventListener>();
        if (cListener != null) cListener.ui = this;
        Unlock();
        MatchTuneToMusic();
        ShowDeveloperControls(false);

        m_mapUI.startUI = this;
        m_mapUI.initUI();
        m_chatTitle.Opened();

        // All subscriptions end when the hub closes, so they are made again at each opening.
        E_HttpEvent[] playerChanges = [E_HttpEvent.REFRESH_USERINFO, E_HttpEvent.REFRESH_NAME, E_HttpEvent.REFRESH_RES, E_HttpEvent.REFRESH_ITEMS];
        foreach (var type in playerChanges) EventMgr.Ins.On(type, this, refreshRes);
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

    /// <summary>Shows the player's name, level, picture, combat power, gold and gems.</summary>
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
            case TrialsArea: trailBtnOnClick(); break;
            case StoryMap: storyBtnOnClick(); break;
            case HeroList: heroBtnOnClick(); break;
            default: mainBtnOnClick(); break;
        }
    }
}
