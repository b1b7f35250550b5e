namespace Morvane.Game;

/// <summary>Shows messages, and opens windows automatically, such as an offer after a won level.</summary>
public sealed partial class PopUpsManager : Behaviour
{
    private UpdateAvailable? _updateWindow;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static PopUpsManager? Instance { get; private set; }

    public SimpleDialog simpleDialog { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        simpleDialog = Object.AddScreen(new SimpleDialog());
    }

    protected override void OnEnabled()
    {
        Listen(APIManager.NoInternetPopupRequested, ShowOfflineMessage);
        // On Linux, the package that opens links may be missing. On other systems, only an e-mail program may be missing.
        Listen(WebPages.OpenFailed, () => ShowSimpleDialog(OperatingSystem.IsLinux() ? E_SimpleDialogType.cant_open : E_SimpleDialogType.no_program_for_it));
        Listen(WebPages.WriteFailed, static () => SaveErrorMonitor.Instance.ShowWarning());
        Listen(ContentPacksManager.LevelMissing, () => ShowSimpleDialog(E_SimpleDialogType.no_internet_connection));
        Listen(ContentPacksManager.TilesetMissing, playWithOriginalTileset =>
            ShowSimpleDialog(E_SimpleDialogType.download_tileset_failed, playWithOriginalTileset));
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
    }

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == E_CurrentGameState.game)
            _hasOpenedWindowAfterLevel = false;
        if (current == E_CurrentGameState.game_result)
            ATutorialWillBeShown = Tutorials.MustWaitUntilResultAnimationsFinishes;
        if (!_hasOpenedWindowAfterLevel && CanOpenAutomatically(E_CurrentGameState.game_result_final))
            TryTriggerPopupForGameResultFinal();
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private void ShowOfflineMessage()
    {
        // The built-in server needs no connection. If it is unavailable, the reason is that the game can't write to the disk.
        var canSave = App.Storage.SaveError is null && !APIManager.HasServerDataFileError;
        if (!MorvaneGame.Settings.HasRemoteServer && !canSave)
        {
            SaveErrorMonitor.Instance.ShowWarning();
            DialogTable.LogOfflineAndGetExitAction()?.Invoke();
            return;
        }
        if (APIManager.IsGameUpdateRequired)
            ShowUpdateWindow();
        else
            ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
    }

    /// <summary>
    /// Called if the server was updated while the game was running, and now requires a newer version. The player can close the window, because offline
    /// features stay available until the game is restarted.
    /// </summary>
    private void ShowUpdateWindow()
    {
        _updateWindow ??= Object.AddScreen(new UpdateAvailable());
        _updateWindow.ShowScreen(true, E_UpdateType.NotForced, onClosed: DialogTable.LogOfflineAndGetExitAction());
    }

    /// <summary>Shows a message. Replaces the message that is already open.</summary>
    public void ShowSimpleDialog(E_SimpleDialogType dialogType, Action? affirmativeButtonEvent = null, Action? negativeButtonEvent = null)
    {
        simpleDialog.SetSimpleDialog(dialogType, affirmativeButtonEvent, negativeButtonEvent);
        simpleDialog.ShowScreen(true);
    }

    public void CloseSimpleDialog() => simpleDialog.CloseSimpleDialog();
}
