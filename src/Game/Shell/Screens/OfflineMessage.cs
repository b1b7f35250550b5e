namespace Morvane.Game;

/// <summary>Explains why a request failed that needs a connection: the player is offline, the game is outdated, or nothing can be saved.</summary>
internal sealed class OfflineMessage(PopUpsManager popUps)
{
    private UpdateAvailable? _updateWindow;

    public void Show()
    {
        // The built-in server needs no connection. If it is unavailable, the reason is that the game can't write to the disk.
        var canSave = popUps.App.Storage.SaveError is null && !APIManager.HasServerDataFileError;
        if (!MorvaneGame.Settings.HasRemoteServer && !canSave)
        {
            SaveErrorMonitor.Instance.ShowWarning();
            DialogActions.LogOfflineAndGetExitAction()?.Invoke();
            return;
        }
        if (APIManager.IsGameUpdateRequired)
            ShowUpdateWindow();
        else
            popUps.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
    }

    /// <summary>
    /// Called if the server was updated while the game was running, and now requires a newer version. The player can close the window, because offline
    /// features stay available until the game is restarted.
    /// </summary>
    private void ShowUpdateWindow()
    {
        _updateWindow ??= popUps.Object.AddScreen(new UpdateAvailable());
        _updateWindow.ShowScreen(true, E_UpdateType.NotForced, onClosed: DialogActions.LogOfflineAndGetExitAction());
    }
}
