using Toybox.Client;

namespace Main;

// The houses of the town: a tap moves the camera to a house and opens its screen.
public partial class StartUI
{
    /// <param name="Area">The area of the town in which it stands.</param>
    /// <param name="Name">The name of its object in the scene.</param>
    /// <param name="Flight">The camera's animation that flies to it.</param>
    /// <param name="Open">Opens its screen when the camera has arrived.</param>
    private sealed record House(int Area, string Name, E_SYSTEM_TYPE Feature, string Flight, Func<Task> Open, cityBtn Label);

    /// <summary>The name of the music stand's object in the scene. A tap on it plays the next tune.</summary>
    private const string MusicStand = "UI_Button_Bgm";

    // How long the scene's animations fly to a house. The one to the summoning house is shorter.
    private const int FlightMs = 750, ShortFlightMs = 500;

    /// <summary>
    /// The tunes of the music stand, each with its sound and its title. The last one
    /// is the town's normal music. Taps on the stand only select the other tunes.
    /// </summary>
    private static readonly (string Sound, string Title)[] Tunes =
        [("bgm_dawn", "晨光序曲"), ("bgm_march", "锡兵进行曲"), ("bgm_festival", "舞狮闹春"), ("bgm_lantern", "灯火夜曲"), ("main_bgm", "玩具小镇")];

    /// <summary>The tune that is playing.</summary>
    public int bgmIndex = Tunes.Length - 1;

    private House[] houses = [];

    private void BindTown()
    {
        houses =
        [
            new(HomeArea, "UI_Button_ck", E_SYSTEM_TYPE.Summon, "Ato1", openSummon, m_zh),
            new(HomeArea, "UI_Button_sd", E_SYSTEM_TYPE.Shop, "Ato2", openShop, m_sd),
            new(HomeArea, "UI_Button_yxcz", E_SYSTEM_TYPE.HeroDelete, "Ato3", openHeroMgr, m_yxcz),
            new(HomeArea, "UI_Button_sqgf", E_SYSTEM_TYPE.Beast, "Ato4", openBeast, m_sqgf),
            new(TrialsArea, "UI_Button_jjc", E_SYSTEM_TYPE.JJC, "Bto1", openIntegral, m_jjc),
            new(TrialsArea, "UI_Button_wjjq", E_SYSTEM_TYPE.Tower, "Bto2", openTower, m_wjjq),
            new(TrialsArea, "UI_Button_mxtz", E_SYSTEM_TYPE.Adventure, "Bto3", openAdventure, m_mxtz),
            new(TrialsArea, "UI_Button_wg", E_SYSTEM_TYPE.Sync, "Bto4", openSyncInfo, m_wg),
        ];
        // An invisible element over the town, which receives its touches.
        m_block.TouchStarted.Add(BlockOnTouchBegin);
        m_block.TouchMoved.Add(BlockOnTouchMove);
        m_block.TouchEnded.Add(BlockOnTouchEnd);
        m_block.onClick.Add(blockOnClick);
    }

    public void blockOnClick(UiEventArgs args)
    {
        // The end of a swipe doesn't open a house. While a guide is active, the camera must have arrived.
        bool isTap = IsCameraIn(RestingState(curSceneID)) || (!Guide.IsLeading && MathF.Abs(args.X - startTouchPos.X) <= MaxTap);
        if (isLockCamera || !isTap || NameAt(args.Position) is not { } name) return;
        // While the camera moves, only houses in the area that it is moving to can be tapped.
        if (Destination == HomeArea && name == MusicStand)
        {
            PlayNextTune();
            return;
        }
        var house = Array.Find(houses, house => house.Area == Destination && house.Name == name);
        // If the house is still locked, tryOpen tells the player.
        if (house != null && UsefulStuff.tryOpen((int)house.Feature)) Visit(house.Feature);
    }

    /// <summary>Moves the camera to a feature's house, from wherever it is, and opens the screen.</summary>
    public void Visit(E_SYSTEM_TYPE feature)
    {
        var house = Array.Find(houses, house => house.Feature == feature)!;
        if (house.Area == HomeArea) mainBtnOnClick();
        else trailBtnOnClick();
        if (!isLockCamera) Enter(house).Forget(house.Name);
    }

    private async Task Enter(House house)
    {
        curSceneID = house.Area;
        Lock();
        MoveCamera(house.Flight);
        try
        {
            await house.Open();
        }
        catch (Exception e)
        {
            if (e is not ServerError) Log.Error(e, house.Name);
            UIMgr.Ins.showToast("门打不开，请稍后再试");
            Unlock();
            ShowLabels(true);
            // The camera flies back from the house.
            targetArea = house.Area;
        }
    }

    public async Task openSummon()
    {
        await NetworkMgr.inst.GetSummonInfos();
        await delayOpen<SummonUI>(ShortFlightMs, static view => view.onOpened(needJump: true));
    }

    public Task openShop() => delayOpen<ShopUI>(FlightMs, static shop => shop.OnOpenedByHouse());

    public Task openHeroMgr() => delayOpen<HeroMgrUI>(FlightMs);

    public Task openBeast() => delayOpen<BeastUI>(FlightMs);

    public Task openIntegral()
    {
        // The player's power and the opponents may have changed since the last reading. The screen updates when the reply arrives.
        NetworkIntegral.inst.Reload().Forget("the arena");
        return delayOpen<IntegralView>(FlightMs);
    }

    public Task openAdventure() => delayOpen<AdventureUI>(FlightMs);

    public Task openTower() => Arrive(FlightMs, StartMgr.inst.LoadTower);

    public async Task openSyncInfo()
    {
        await GameTask.WhenAll([NetworkMgr.inst.getSyncInfo(), NetworkMgr.inst.getSyncCell()]);
        await delayOpen<SyncInfoUI>(FlightMs);
    }

    /// <summary>Opens a screen when the camera has arrived, and closes the hub.</summary>
    /// <param name="time">How long the camera flies, in milliseconds.</param>
    public Task delayOpen<T>(int time, Action<T>? open = null) where T : UiComponent => Arrive(time, () => UIMgr.Ins.OpenView(open));

    private async Task Arrive(int flightMs, Action openScreen)
    {
        ShowLabels(false);
        await GameTask.Delay(flightMs);
        // The player may have opened another screen while the camera was moving.
        if (!isLockCamera || !IsOnStage) return;
        openScreen();
        close();
    }

    private void PlayNextTune()
    {
        int next = bgmIndex + 1;
        bgmIndex = next < Tunes.Length - 1 ? next : 0;
        SoundManager.inst.Play(_eSoundLayer.Background, Tunes[bgmIndex].Sound);
    }

    /// <summary>After a fight the town plays its normal music again, so the music stand must show that title.</summary>
    private void MatchTuneToMusic()
    {
        if (SoundManager.inst.mSoundLayers.GetValueOrDefault(_eSoundLayer.Background) is not SoundLayerBackground music) return;
        bool isFromStand = Tunes.Any(tune => music.IsSameSound(tune.Sound));
        if (!isFromStand) bgmIndex = Tunes.Length - 1;
    }

    /// <summary>The name of the scene object at a position on the screen. A tap on a label counts as a tap on its house.</summary>
    private string? NameAt(Vector2 position)
    {
        bool IsHit(UiObject label) => label.visible && label.IsShown && label.CanvasBox.Contains(position.X, position.Y);
        if (Array.Find(houses, house => IsHit(house.Label)) is { } house) return house.Name;
        return IsHit(m_bgmTitle) ? MusicStand : sm.shotClickRaycast();
    }
}
