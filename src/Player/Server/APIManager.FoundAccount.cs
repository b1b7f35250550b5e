namespace Morvane.Player;

// Switches to an older account. When the server registers a new player, it may find an account that was used on this machine before.
public sealed partial class APIManager
{
    private const string SwitchToFoundAccountRequest = "recoverable_account_used";

    /// <summary>Replaces the current account with the older one. Null unless the player has chosen that account, and the switch is pending.</summary>
    private Action? _switchToFoundAccount;

    /// <summary>Requests the deletion of the newly registered account, because the player continues with the older one. The game then restarts.</summary>
    /// <param name="callback">Replaces the current account with the older one. Called before the restart, even if the server doesn't answer.</param>
    public static void RemoveOldUser(Action callback)
    {
        Instance._switchToFoundAccount = callback;
        Instance.webSocketManager.Send(BuildRequest(SwitchToFoundAccountRequest).RequestMessage);
        Instance._login.IsPlayerAuthed = false;
    }

    /// <summary>
    /// Restarts the game with the older account. Called when the server has deleted the newly registered account, or hasn't answered in time.
    /// </summary>
    public static void RestartWithFoundAccount()
    {
        var switchToFoundAccount = Instance._switchToFoundAccount;
        // The server has answered after the timeout. By then, the game has already switched to the older account.
        if (switchToFoundAccount is null)
            return;
        Instance._switchToFoundAccount = null;
        switchToFoundAccount();
        GameManager.Instance.RestartGame();
    }
}
