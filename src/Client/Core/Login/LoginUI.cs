using Toybox.Client;

namespace Main;

/// <summary>
/// The login screen. It proposes the last name used on this computer. At home a name is enough, because the game's own server serves only this
/// player.
/// </summary>
public partial class LoginUI
{
    /// <summary>Keys in the preferences: the last name in any world, and the last one in any shared world.</summary>
    private const string LastNameKey = "userName", LastSharedNameKey = "userName *";

    private const int MinNameLength = 6;

    /// <summary>The help text about the age for which the game is suitable.</summary>
    private const int AgeNotice = 1;

    /// <summary>
    /// The key of the last name in this world. It is stored for each world, because a
    /// player's first name there may be a random number that nobody remembers.
    /// </summary>
    private static string LastNameHereKey => $"{LastNameKey} {GameContext.Current.Get<NetworkSettings>().StorageName}";

    /// <summary>Whether the game plays on a server that friends share.</summary>
    private static bool IsSharedWorld => GameContext.Current.Get<NetworkSettings>().OwnerSecret == null;

    private static string ProposedName
    {
        get
        {
            // A shared world may have moved to another address.
            string name = Preferences.GetString(LastNameKey);
            if (IsSharedWorld) name = Preferences.GetString(LastSharedNameKey, defaultValue: name);
            return Preferences.GetString(LastNameHereKey, defaultValue: name);
        }
    }

    /// <summary>The random name that is proposed to a new player.</summary>
    private string newName = "";

    /// <summary>Whether this screen's login has succeeded.</summary>
    public bool isLoginin;

    /// <summary>If set, a login waits until the program has the focus. Nothing sets it on a desktop.</summary>
    public FocusChecker? hehe;

    /// <param name="player">A login that the program has passed in. It begins at once.</param>
    public void onOpened(PlayerLogin? player)
    {
        m_startBtn.onClick.Set(OnStartClick);
        m_usernameInput.Submitted.Set(OnStartClick);
        m_passwordInput.Submitted.Set(OnStartClick);
        (m_ageTip.FindChild("icon") as UiButton)?.onClick.Set(ageBtnOnClick);
        // Says in which world the player logs in, because he may use the same account name in several.
        if (IsSharedWorld) ShowMessage("服务器：" + GameContext.Current.Get<NetworkSettings>().Address.Authority);
        m_worldCtrl.SelectedPage = IsSharedWorld ? "shared" : "home";
        newName = UsefulStuff.rnd(100_000, 999_999_999).ToString(System.Globalization.CultureInfo.InvariantCulture);
        m_usernameInput.text = ProposedName is { Length: > 0 } name ? name : newName;
        // Only the last name is proposed. When somebody else has played on this computer, the game no longer shows this number anywhere.
        if (m_usernameInput.text == newName) ShowMessage($"{m_failure.text}\n请记下账号：别人玩过以后，要自己输入".Trim());
        if (player == null) return;
        (m_usernameInput.text, m_passwordInput.text) = (player.Name, player.Password);
        startBtnOnClick(player.Name, player.HasStarted).Forget();
    }

    /// <summary>Only one login runs at a time. A failed one shows the reason, and the button retries it.</summary>
    /// <param name="goesOn">Whether the game starts after the login without another tap.</param>
    public async Task startBtnOnClick(string userName, bool goesOn = true)
    {
        if (m_loadCtrl.SelectedPage == "busy" || isLoginin) return;
        if (userName.Length < MinNameLength)
        {
            UIMgr.Ins.showToast("账号太短");
            return;
        }
        ShowMessage("");
        m_loadCtrl.SelectedPage = "busy";
        try
        {
            await GameTask.WaitUntil(() => hehe is not { hasFocus: false });
            // Gives the screen time to show that it is busy.
            await GameTask.Delay(100);
            await Login(userName);
        }
        catch (Exception e)
        {
            Log.Warning("The login has failed: " + e.Message);
            m_loadCtrl.SelectedPage = "failed";
            ShowMessage(StartException.MessageOf(e));
            return;
        }
        GameManager.inst.StartSyncTime();
        // After a restart of the game, the start was already reported.
        if (goesOn && LoadingManager.inst.player is not { HasStarted: true }) TrakMgr.inst.traceEvent("start_game");
        // Stands for a tap on the start button of the loading screen.
        LoadingManager.inst.isSelectServer |= goesOn;
        isLoginin = true;
    }

    public async Task Login(string userName)
    {
        await StartServices.Current.Run(LoadingStep.Login);
        string password = m_passwordInput.text;
        var account = await NetworkMgr.inst.Login(userName, password);
        Preferences.SetString(LastNameKey, userName);
        Preferences.SetString(LastNameHereKey, userName);
        if (IsSharedWorld) Preferences.SetString(LastSharedNameKey, userName);
        GameContext.Current.Get<ProgramControl>().Player = new(userName, password, HasStarted: true);
        Log.Info("登录成功:ID_" + account.user.id);
    }

    /// <summary>The next login screen proposes an unused name.</summary>
    public static void ForgetLastName() => Preferences.SetString(LastNameHereKey, "");

    public Task OnCheckLogin() => GameTask.WaitUntil(() => isLoginin);

    public void ageBtnOnClick() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(AgeNotice));

    private Task OnStartClick()
    {
        // When the screen opened, another running game may have locked the files in which the last name is stored. So look again.
        if (m_usernameInput.text == newName && ProposedName is { Length: > 0 } last) m_usernameInput.text = last;
        return startBtnOnClick(m_usernameInput.text.Trim());
    }

    private void ShowMessage(string text) => m_failure.text = text;

    /// <summary>Knows whether the program has the focus.</summary>
    public sealed class FocusChecker : SceneComponent
    {
        public bool hasFocus = true;
    }
}
