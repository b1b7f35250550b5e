namespace Morvane.Game;

/// <summary>Shows messages, and chooses at most one window to open after a won level.</summary>
public sealed partial class PopUpsManager : Behaviour
{
    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static PopUpsManager? Instance { get; private set; }

    public SimpleDialog simpleDialog { get; private set; } = null!;

    private UpdateAvailable? _updateAvailable;

    protected override void OnCreated()
    {
        Instance = this;
        simpleDialog = Object.AddScreen(new SimpleDialog());
    }

    protected override void OnEnabled()
    {
        Hear(APIManager.NoInternetPopupWanted, TellOffline);
        // Linux may lack the package that opens links. Other systems may lack an e-mail program.
        Hear(WebPages.NotOpened, () => ShowSimpleDialog(OperatingSystem.IsLinux() ? E_SimpleDialogType.cant_open : E_SimpleDialogType.no_program_for_it));
        Hear(WebPages.NotWritten, static () => SavingWatch.Instance.Tell());
        Hear(ContentPacksManager.LevelMissing, () => ShowSimpleDialog(E_SimpleDialogType.no_internet_connection));
        Hear(ContentPacksManager.TilesetMissing, playWithFirst => ShowSimpleDialog(E_SimpleDialogType.download_tileset_failed, playWithFirst));
        Hear(GameManager.GameStateChanged, FollowResults);
    }

    private void FollowResults(E_CurrentGameState last, E_CurrentGameState now)
    {
        if (now == E_CurrentGameState.game)
            _somethingHasFollowed = false;
        if (now == E_CurrentGameState.game_result)
            ATutorialWillBeShown = Tutorials.MustWaitUntilResultAnimationsFinishes;
        if (!_somethingHasFollowed && MayOpenByItself(E_CurrentGameState.game_result_final))
            TryTriggerPopupForGameResultFinal();
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private void TellOffline()
    {
        // The built-in server needs no connection. If it is unavailable, the reason is that the game can't write to the disk.
        if (!MorvaneGame.Settings.HasServer && (App.Storage.Obstacle is not null || APIManager.IsWorldStuck))
        {
            SavingWatch.Instance.Tell();
            DialogTable.TellOffline()?.Invoke();
            return;
        }
        if (!APIManager.MustBeUpdated)
        {
            ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
            return;
        }
        // The server was updated while this game is running, and requires a newer version. Until the game is restarted, everything that works
        // offline stays available.
        (_updateAvailable ??= Object.AddScreen(new UpdateAvailable())).ShowScreen(true, E_UpdateType.NotForced, DialogTable.TellOffline());
    }

    /// <summary>Shows a message. Replaces the message that is already open.</summary>
    public void ShowSimpleDialog(E_SimpleDialogType dialogType, Action? affirmativeButtonEvent = null, Action? negativeButtonEvent = null)
    {
        simpleDialog.SetSimpleDialog(dialogType, affirmativeButtonEvent, negativeButtonEvent);
        simpleDialog.ShowScreen(true);
    }

    public void CloseSimpleDialog() => simpleDialog.CloseSimpleDialog();
}
