using Main;

namespace Toybox.Client;

// The steps, in the order in which they run.
public sealed partial class LoadingManager
{
    private static StartServices Services => StartServices.Current;

    /// <summary>Prepares the sound.</summary>
    public Task OnLoadGameBaseInfo()
    {
        if (SoundManager.inst.mSoundLayers.Count == 0) SoundManager.inst.Create();
        return Services.Run(LoadingStep.BaseInfo);
    }

    /// <summary>Loads the assets and the tables.</summary>
    public async Task OnLoadCDNResources()
    {
        await GameManager.inst.init();
        ShowStepProgress(.4f);
        await JsonManager.initJsonInfos();
        ShowStepProgress(.8f);
        // Applies the player's settings, so that the music begins at his volume.
        SetUI.InitVoice();
        SoundManager.inst.Play(_eSoundLayer.Background, "login_bgm");
        await Services.Run(LoadingStep.Resources);
    }

    /// <summary>Shows the login screen until the player has logged in.</summary>
    public async Task OnUserLoginin()
    {
        loadingUI!.visible = false;
        UIMgr.Ins.OpenView<LoginUI>(view => view.onOpened(player));
        await OnCheckLogin();
        UIMgr.Ins.CloseView<LoginUI>();
        // The player may have opened the age notice on the login screen.
        UIMgr.Ins.CloseView<HelperUI>();
        loadingUI.visible = true;
        loadingUI.m_welcome.text = "欢迎回来，" + NetworkMgr.inst.NickName;
        // The page "server" has the start button. It is shown after a login that began without a tap of the player.
        loadingUI.m_status.SelectedPage = isSelectServer ? "loading" : "server";
        loadingUI.m_serverStatus.SelectedPage = "unobstructed";
    }

    public async Task OnInitGlobalInfo()
    {
        // Leaves time to read the welcome.
        await GameTask.Delay(1000);
        await Services.Run(LoadingStep.GlobalInfo);
    }

    /// <summary>Loads everything that belongs to the account.</summary>
    public async Task OnLoadUserInfo()
    {
        GameManager.inst.GetServerOpenTime();
        await Services.Run(LoadingStep.UserInfo, ShowStepProgress);
    }

    /// <summary>Loads the town, and waits until the player taps start.</summary>
    public Task OnSceneCreate() => GameTask.WhenAll(LoadMenu(), OnCheckSelectServer());

    /// <summary>For the test bench: loads a battlefield in place of the hub. The developer tools put fighters on it.</summary>
    public async Task loadBattleScene()
    {
        battleIstance ??= await SceneWorld.Current.Load("map2").Task;
        await Services.Run(LoadingStep.TestBattle);
    }

    public Task OnCheckLogin() => GameTask.WaitUntil(() => isLoginin);
    public Task OnCheckSelectServer() => GameTask.WaitUntil(() => isSelectServer);

    private static async Task LoadMenu()
    {
        await ResourceManager.inst.LoadLabelScene("Menu");
        await Services.Run(LoadingStep.Scene);
        // Otherwise the hub would do both in its first frame.
        StartMgr.inst.loadMapScene();
        UIMgr.Ins.Prebuild<StartUI>();
    }
}
