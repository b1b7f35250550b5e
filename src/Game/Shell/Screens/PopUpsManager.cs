namespace Morvane.Game;

/// <summary>
/// Shows messages, and opens windows that the player hasn't asked for. Some of these need a download or a response first, and the player may open another
/// screen in the meantime. <see cref="AfterLevelWindows"/> selects the one that follows a level.
/// </summary>
public sealed class PopUpsManager : Behaviour
{
    private OfflineMessage _offlineMessage = null!;
    private AfterLevelWindows _afterLevel = null!;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static PopUpsManager? Instance { get; private set; }

    public SimpleDialog simpleDialog { get; private set; } = null!;

    /// <summary>Whether a tutorial follows the results of the current level.</summary>
    public bool ATutorialWillBeShown { get => _afterLevel.IsTutorialPending; set => _afterLevel.IsTutorialPending = value; }

    protected override void OnCreated()
    {
        Instance = this;
        simpleDialog = Object.AddScreen(new SimpleDialog());
        _offlineMessage = new OfflineMessage(this);
        _afterLevel = new AfterLevelWindows(this);
    }

    protected override void OnEnabled()
    {
        Listen(APIManager.NoInternetPopupRequested, _offlineMessage.Show);
        // On Linux, the package that opens links may be missing. On other systems, only an e-mail program may be missing.
        Listen(WebPages.OpenFailed, () => ShowSimpleDialog(OperatingSystem.IsLinux() ? E_SimpleDialogType.cant_open : E_SimpleDialogType.no_program_for_it));
        Listen(WebPages.WriteFailed, static () => SaveErrorMonitor.Instance.ShowWarning());
        Listen(ContentPacksManager.LevelMissing, () => ShowSimpleDialog(E_SimpleDialogType.no_internet_connection));
        Listen(ContentPacksManager.TilesetMissing, playWithOriginalTileset =>
            ShowSimpleDialog(E_SimpleDialogType.download_tileset_failed, playWithOriginalTileset));
        Listen(GameManager.GameStateChanged, _afterLevel.OnGameStateChanged);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Shows a message. Replaces the message that is already open.</summary>
    public void ShowSimpleDialog(E_SimpleDialogType dialogType, Action? affirmativeButtonEvent = null, Action? negativeButtonEvent = null)
    {
        simpleDialog.SetSimpleDialog(dialogType, affirmativeButtonEvent, negativeButtonEvent);
        simpleDialog.ShowScreen(true);
    }

    public void CloseSimpleDialog() => simpleDialog.CloseSimpleDialog();

    /// <summary>
    /// Whether a window may open automatically: the player must be at the given place, no screen may be open, and no level may be about to start.
    /// </summary>
    public static bool CanOpenAutomatically(E_CurrentGameState requiredState)
    {
        var isLevelAboutToStart = SidebarCenterController.Instance is { LevelButtonAlreadyPressed: true };
        return GameManager.CurrentGameState == requiredState && !isLevelAboutToStart && ScreensManager.IsNothingOpen;
    }

    /// <summary>Opens a screen if <see cref="CanOpenAutomatically"/> allows it. After each level, at most one screen opens on the results screen.</summary>
    /// <returns>Whether the screen is open now. Also false for an offer that has closed itself because the store isn't available.</returns>
    public static bool TryOpenAutomatically(E_ScreenName screen, E_CurrentGameState requiredState)
    {
        if (!CanOpenAutomatically(requiredState))
            return false;
        var followsLevel = requiredState == E_CurrentGameState.game_result_final;
        if (followsLevel && Instance!._afterLevel.HasOpenedWindow)
            return false;
        var screens = ScreensManager.Instance!;
        screens.ShowScreen(screen);
        var hasClosedItself = screens.AreAllScreensClosed;
        if (hasClosedItself)
            return false;
        screens.CurrentScreen!.MarkAsOpenedAutomatically();
        if (followsLevel)
            Instance!._afterLevel.HasOpenedWindow = true;
        return true;
    }

    /// <summary>
    /// Starts a tutorial or opens a window, if one is due after a level. <see cref="AfterLevelWindows"/> also does this automatically when the player has
    /// seen the results, or returns to them.
    /// </summary>
    public void TryTriggerPopupForGameResultFinal() => _afterLevel.StartTutorialOrOpenWindow();

    /// <summary>Opens the first of the windows that are due after a level.</summary>
    public void TriggerPopupsForGameResultFinal() => _afterLevel.OpenDueWindow();
}
