namespace Toybox.Client;

/// <summary>
/// What the network shows the player. The UI puts its own in the context; this one only remembers which call the wait
/// overlay stands for.
/// </summary>
public class NetworkScreens
{
    public static NetworkScreens Ins => GameContext.Current.Get<NetworkScreens>();

    /// <summary>The call that the wait overlay shows; nothing while it's closed.</summary>
    public virtual string? WaitingFor { get; protected set; }

    /// <summary>Opens the wait overlay, or gives the open one to another call.</summary>
    public virtual void OpenWait(string rpcID) => WaitingFor = rpcID;

    public virtual void CloseWait() => WaitingFor = null;

    /// <summary>The server has answered what the player's last tap had asked for.</summary>
    public virtual void EndTap() { }

    public virtual void ShowToast(string text) { }
    public virtual void ShowToast(E_PropID id, int value) { }
    public virtual void ShowToast(List<HttpResultItem> rewards) { }

    /// <summary>The floating line of one reward.</summary>
    public virtual void ShowMessage(HttpResultItem reward) { }

    /// <summary>The reward window.</summary>
    public virtual void ShowRewards(List<HttpResultItem> rewards) { }

    public virtual void ShowLevelUp(int oldLevel) { }

    /// <summary>The result of a battle: won, lost, or nothing where only damage counts.</summary>
    public virtual void ShowBattleResult(bool? won) { }

    /// <summary>A question with two buttons; closing it runs neither.</summary>
    public virtual void Confirm(string message, Action cancel, Action confirm) { }

    /// <summary>The game can't go on as it is: the player leaves it, or begins anew.</summary>
    public virtual void AskToRestart(string message, Action quit, Action restart) => Confirm(message, quit, restart);

    /// <summary>The connection is back; a window that says otherwise can go.</summary>
    public virtual void CloseConfirm() { }
}
