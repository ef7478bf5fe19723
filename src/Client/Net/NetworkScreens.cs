namespace Toybox.Client;

/// <summary>
/// The windows and messages that network code can show. The game uses a subclass that shows them. This version,
/// for tests without screens, only remembers which call the wait overlay belongs to.
/// </summary>
public class NetworkScreens
{
    public static NetworkScreens Ins => GameContext.Current.Get<NetworkScreens>();

    /// <summary>The call that the wait overlay belongs to; null while it is closed.</summary>
    public virtual string? WaitingFor { get; protected set; }

    /// <summary>Opens the wait overlay. If it is open, it now belongs to this call.</summary>
    public virtual void OpenWait(string rpcID) => WaitingFor = rpcID;

    public virtual void CloseWait() => WaitingFor = null;

    /// <summary>Called when the server has answered the request from the player's last tap.</summary>
    public virtual void EndTap() { }

    /// <summary>Shows a short message.</summary>
    public virtual void ShowToast(string text) { }

    /// <summary>Shows by how much a stat of a hero has increased.</summary>
    public virtual void ShowToast(E_PropID id, int value) { }

    /// <summary>Shows rewards in a short message, without the reward window.</summary>
    public virtual void ShowToast(List<HttpResultItem> rewards) { }

    /// <summary>Shows a floating message for one reward.</summary>
    public virtual void ShowMessage(HttpResultItem reward) { }

    /// <summary>Shows the reward window.</summary>
    public virtual void ShowRewards(List<HttpResultItem> rewards) { }

    /// <summary>Shows that the player's level has risen.</summary>
    public virtual void ShowLevelUp(int oldLevel) { }

    /// <summary>Shows the result of a battle: true for a victory, false for a defeat, null where only damage counts.</summary>
    public virtual void ShowBattleResult(bool? won) { }

    /// <summary>Asks a question with two buttons. Closing the window calls neither action.</summary>
    public virtual void Confirm(string message, Action cancel, Action confirm) { }

    /// <summary>Called when the connection is lost: the player can quit or restart.</summary>
    /// <param name="canWait">Whether the connection may come back, so that the player can also close the question and wait.</param>
    public virtual void AskToRestart(string message, Action quit, Action restart, bool canWait) => Confirm(message, quit, restart);

    /// <summary>Called when another version than the server's is running: the player can quit or play on.</summary>
    public virtual void AskToUpdate(string message, Action quit) => Confirm(message, quit, static () => { });

    /// <summary>Called after reconnecting: closes the window about the lost connection.</summary>
    public virtual void CloseConfirm() { }
}
