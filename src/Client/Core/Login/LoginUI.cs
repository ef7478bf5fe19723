using Toybox.Client;

namespace Main;

/// <summary>The login screen. At home a name is enough, because the game's own server serves only this player.</summary>
public partial class LoginUI
{
    /// <summary>
    /// Preferences: the last name in any world, and the names in the last shared world, one in each line and the last one first. At home, the world
    /// itself knows its players.
    /// </summary>
    private const string LastNameKey = "userName", SharedNamesKey = "userName *";

    private const int MinNameLength = 6;

    /// <summary>The help text about the age for which the game is suitable.</summary>
    private const int AgeNotice = 1;

    private static NetworkSettings Settings => GameContext.Current.Get<NetworkSettings>();

    private static bool IsAtHome => Settings.OwnerSecret != null;

    /// <summary>The names in this shared world. At a new address, those in the last one are proposed, because it may have moved.</summary>
    private static string NamesHereKey => $"{LastNameKey} {Settings.StorageName}";

    private static string[] SharedNames => Preferences.GetString(NamesHereKey,
        defaultValue: Preferences.GetString(SharedNamesKey, defaultValue: Preferences.GetString(LastNameKey))).Split('\n');

    /// <summary>False until the game's own server has started.</summary>
    private bool hasProposedName;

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
        m_worldCtrl.SelectedPage = IsAtHome ? "home" : "shared";
        if (player == null)
        {
            ProposeName().Forget();
            return;
        }
        (m_usernameInput.text, m_passwordInput.text) = (player.Name, player.Password);
        startBtnOnClick(player.Name, player.HasStarted).Forget();
    }

    /// <summary>
    /// Proposes the last name in this world, or a new one, and shows the others, so that each player of a shared computer finds his own.
    /// </summary>
    private async Task ProposeName()
    {
        try
        {
            // Waits for the game's own server.
            await StartServices.Current.Run(LoadingStep.Login);
        }
        catch (StartException e)
        {
            ShowFailure(e);
            return;
        }
        // The world may have been shared, and its last player may have been a friend. So a name that was used on this computer comes first.
        string lastName = Preferences.GetString(LastNameKey);
        string[] names = Settings.Players is { Count: > 0 } players ? [.. players.OrderByDescending(name => name == lastName)] : SharedNames;
        string newName = UsefulStuff.rnd(100_000, 999_999_999).ToString(System.Globalization.CultureInfo.InvariantCulture);
        if (m_usernameInput.text.Length == 0) m_usernameInput.text = names[0].Length > 0 ? names[0] : newName;
        string server = IsAtHome ? "" : "服务器：" + Settings.Address.Authority;
        string otherNames = names.Length == 1 ? "" : "玩过的账号：" + string.Join('、', names.Skip(1));
        ShowMessage($"{server}\n{otherNames}".Trim());
        hasProposedName = true;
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
            ShowFailure(e);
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
        if (!IsAtHome)
        {
            string names = string.Join('\n', SharedNames.Prepend(userName).Distinct());
            Preferences.SetString(NamesHereKey, names);
            Preferences.SetString(SharedNamesKey, names);
        }
        GameContext.Current.Get<ProgramControl>().Player = new(userName, password, HasStarted: true);
        Log.Info("登录成功:ID_" + account.user.id);
    }

    public Task OnCheckLogin() => GameTask.WaitUntil(() => isLoginin);

    public void ageBtnOnClick() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(AgeNotice));

    private async Task OnStartClick()
    {
        if (!hasProposedName) await ProposeName();
        if (hasProposedName) await startBtnOnClick(m_usernameInput.text.Trim());
    }

    private void ShowFailure(Exception failure)
    {
        Log.Warning("The login has failed: " + failure.Message);
        m_loadCtrl.SelectedPage = "failed";
        ShowMessage(StartException.MessageOf(failure));
    }

    private void ShowMessage(string text) => m_failure.text = text;

    /// <summary>Knows whether the program has the focus.</summary>
    public sealed class FocusChecker : SceneComponent
    {
        public bool hasFocus = true;
    }
}
