using Toybox.Client;

namespace Main;

/// <summary>The login screen. It shows the names that have played in this world, so that everybody finds his own. At home, a name is enough.</summary>
public partial class LoginUI
{
    /// <summary>The preferences with the last name in any world, with the names at home, and with those in shared worlds.</summary>
    private const string LastNameKey = "userName", HomeNamesKey = $"{LastNameKey} {NetworkSettings.OwnServer}", SharedNamesKey = $"{LastNameKey} *";

    private const int MinNameLength = 6;

    /// <summary>The help text about the age for which the game is suitable.</summary>
    private const int AgeNotice = 1;

    private static NetworkSettings Settings => GameContext.Current.Get<NetworkSettings>();

    /// <summary>The preference with the names in this world: one in each line, and the last one first.</summary>
    private static string NamesHereKey => $"{LastNameKey} {Settings.StorageName}";

    private static bool IsNewPlayer => GameContext.Current.Get<ProgramControl>().IsNewPlayer;

    /// <summary>The names that the screen shows; null until they are known.</summary>
    private string[]? players;

    /// <summary>The name in the field, unless the player has changed it.</summary>
    private string proposedName = "";

    /// <summary>Whether this screen's login has succeeded.</summary>
    public bool isLoginin;

    /// <summary>If set, a login waits until the program has the focus. Nothing sets it on a desktop.</summary>
    public FocusChecker? hehe;

    /// <param name="player">A login that the program has passed in. It begins at once.</param>
    public void onOpened(PlayerLogin? player)
    {
        m_startBtn.onClick.Set(OnStartClick);
        m_usernameInput.Submitted.Set(OnStartClick);
        m_usernameInput.onClick.Set(ShowPlayersAgain);
        m_passwordInput.Submitted.Set(OnStartClick);
        (m_ageTip.FindChild("icon") as UiButton)?.onClick.Set(ageBtnOnClick);
        m_worldCtrl.SelectedPage = Settings.IsAtHome ? "home" : "shared";
        // The player may have accounts in several worlds.
        if (!Settings.IsAtHome) m_heading.text = $"账号（服务器 {Settings.Address.Authority}）";
        if (player == null)
        {
            if (!IsNewPlayer) Propose(StoredNames(NamesHereKey).FirstOrDefault(""));
            ShowPlayers().Forget();
            return;
        }
        (m_usernameInput.text, m_passwordInput.text) = (player.Name, player.Password);
        startBtnOnClick(player.Name, player.HasStarted).Forget();
    }

    private static string[] StoredNames(string key) => Preferences.GetString(key).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>
    /// All names that this computer knows. First those that have played in this world; but it may also have been at other addresses, or have been
    /// the game's own for a while.
    /// </summary>
    private static IEnumerable<string> KnownNames()
    {
        var oldKeys = GameContext.Current.Get<OldKeyFile>();
        return Settings.Players.Union(StoredNames(NamesHereKey)).Union(oldKeys.NamesOn(Settings.StorageName))
            .Union(StoredNames(SharedNamesKey)).Union(StoredNames(HomeNamesKey)).Union(oldKeys.Names);
    }

    /// <summary>Shows the players of this world, and proposes the last one, or a new name.</summary>
    private async Task ShowPlayers()
    {
        try
        {
            // At home, the world itself knows its players, as soon as the game's own server has started.
            await StartServices.Current.Run(LoadingStep.Login);
        }
        catch (StartException e)
        {
            ShowFailure(e);
            return;
        }
        players = [.. Settings.IsAtHome ? Settings.Players : KnownNames()];
        string newName = UsefulStuff.rnd(100_000, 999_999_999).ToString(System.Globalization.CultureInfo.InvariantCulture);
        if (IsNewPlayer || players.Length == 0 && proposedName.Length == 0) Propose(newName);
        else if (players.Length > 0 && !players.Contains(proposedName)) Propose(players[0]);
        // A single name that stands in the field already needs no button.
        bool hasChoice = players.Any(name => name != proposedName);
        m_players.Show<AccountNode, string>(hasChoice ? players : [], (node, name) =>
        {
            node.title = name;
            node.onClick.Set(() => (m_usernameInput.text, m_passwordInput.text) = (name, ""));
        });
        if (!hasChoice) ShowMessage(players.Length == 0 ? "可以直接开始，也可以自己起名" : "换人玩，就输入另一个账号名");
    }

    /// <summary>After a failure, the reason stands in the place of the names. They come back when the player wants to change the name.</summary>
    private void ShowPlayersAgain()
    {
        if (m_loadCtrl.SelectedPage != "failed" || m_players.numItems == 0) return;
        m_loadCtrl.SelectedPage = "idle";
        ShowMessage("");
    }

    /// <summary>Writes a name into the field, unless the player has typed one.</summary>
    private void Propose(string name)
    {
        if (m_usernameInput.text == proposedName) m_usernameInput.text = name;
        proposedName = name;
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
        // Read again, because another game on this computer may have stored a name since the screen opened.
        string names = string.Join('\n', KnownNames().Prepend(userName).Distinct());
        Preferences.SetString(NamesHereKey, names);
        if (!Settings.IsAtHome) Preferences.SetString(SharedNamesKey, names);
        GameContext.Current.Get<ProgramControl>().Player = new(userName, password, HasStarted: true);
        Log.Info("登录成功:ID_" + account.user.id);
    }

    public Task OnCheckLogin() => GameTask.WaitUntil(() => isLoginin);

    public void ageBtnOnClick() => UIMgr.Ins.openDialog<HelperUI>(view => view.onOpened(AgeNotice));

    private async Task OnStartClick()
    {
        // Until then, the field may be empty.
        if (players == null) await ShowPlayers();
        if (players != null) await startBtnOnClick(m_usernameInput.text.Trim());
    }

    private void ShowFailure(Exception failure)
    {
        Log.Warning("The login has failed: " + failure.Message);
        m_loadCtrl.SelectedPage = "failed";
        ShowMessage(StartException.MessageOf(failure));
    }

    private void ShowMessage(string text) => m_message.text = text;

    /// <summary>Knows whether the program has the focus.</summary>
    public sealed class FocusChecker : SceneComponent
    {
        public bool hasFocus = true;
    }
}
