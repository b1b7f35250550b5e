namespace Morvane.Game;

/// <summary>Tells the player about errors: no connection, a missing download, or a web page that can't be opened.</summary>
public sealed class ErrorMessages : Behaviour
{
    private UpdateAvailable? _updateWindow;

    protected override void OnEnabled()
    {
        Listen(APIManager.NoInternetPopupRequested, ShowOfflineMessage);
        // On Linux, the package that opens links may be missing. On other systems, only an e-mail program may be missing.
        Listen(WebPages.OpenFailed, () => Show(OperatingSystem.IsLinux() ? E_SimpleDialogType.cant_open : E_SimpleDialogType.no_program_for_it));
        Listen(WebPages.WriteFailed, static () => SaveErrorMonitor.Instance.ShowWarning());
        Listen(ContentPacksManager.LevelMissing, () => Show(E_SimpleDialogType.no_internet_connection));
        Listen(ContentPacksManager.TilesetMissing, playWithOriginalTileset => Show(E_SimpleDialogType.download_tileset_failed, playWithOriginalTileset));
    }

    private static void Show(E_SimpleDialogType type, Action? onYes = null) => PopUpsManager.Instance!.ShowSimpleDialog(type, onYes);

    private void ShowOfflineMessage()
    {
        // The built-in server needs no connection. If it is unavailable, the reason is that the game can't write to the disk.
        var canSave = App.Storage.SaveError is null && !APIManager.HasServerDataFileError;
        if (!MorvaneGame.Settings.HasRemoteServer && !canSave)
        {
            SaveErrorMonitor.Instance.ShowWarning();
            DialogActions.LogOfflineAndGetExitAction()?.Invoke();
            return;
        }
        if (APIManager.IsGameUpdateRequired)
            ShowUpdateWindow();
        else
            Show(E_SimpleDialogType.no_internet_connection);
    }

    /// <summary>
    /// Called if the server was updated while the game was running, and now requires a newer version. The player can close the window, because offline
    /// features stay available until the game is restarted.
    /// </summary>
    private void ShowUpdateWindow()
    {
        _updateWindow ??= Object.AddScreen(new UpdateAvailable());
        _updateWindow.ShowScreen(true, E_UpdateType.NotForced, onClosed: DialogActions.LogOfflineAndGetExitAction());
    }
}
