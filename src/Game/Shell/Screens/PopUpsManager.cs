using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Shows messages, and opens windows that the player hasn't asked for. Some of these need a download or a response first, and the player may open another
/// screen in the meantime. After a won level, at most one window opens.
/// </summary>
public sealed class PopUpsManager : Behaviour
{
    /// <summary>First level after which the player may be asked to rate the game.</summary>
    private const int FirstLevelWithRatingPrompt = 33;

    /// <summary>Seconds to wait before an offer opens.</summary>
    private const float OfferDelay = 0.5f;

    /// <summary>Whether a tutorial follows the results. If so, no other window may open.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>Whether a window has opened automatically since the last level. Also checked when the player returns to the results.</summary>
    private bool _hasOpenedWindowAfterLevel;

    private OfflineMessage _offlineMessage = null!;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static PopUpsManager? Instance { get; private set; }

    public SimpleDialog simpleDialog { get; private set; } = null!;

    /// <summary>Whether to remind the player of a full piggy bank, because they have reached the second level of a subchapter.</summary>
    private static bool IsPiggyBankReminderDue =>
        LevelNumbering.GetRelativeLevel(Progress.LastAvailableLevel) == 2 && Inventory.PiggybankCoins >= Inventory.MaxPiggyBankCoins;

    private static bool IsRatingPromptDue => Progress.CurrentlyPlayingLevel >= FirstLevelWithRatingPrompt
        && MorvaneGame.Settings.StorePage.Length > 0 && AskForReviewManager.Instance.CanShowAskForReview;

    protected override void OnCreated()
    {
        Instance = this;
        simpleDialog = Object.AddScreen(new SimpleDialog());
        _offlineMessage = new OfflineMessage(this);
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
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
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
        if (followsLevel && Instance!._hasOpenedWindowAfterLevel)
            return false;
        var screens = ScreensManager.Instance!;
        screens.ShowScreen(screen);
        var hasClosedItself = screens.AreAllScreensClosed;
        if (hasClosedItself)
            return false;
        screens.CurrentScreen!.MarkAsOpenedAutomatically();
        if (followsLevel)
            Instance!._hasOpenedWindowAfterLevel = true;
        return true;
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

    /// <summary>Starts a tutorial or opens a window, if one is due. Called when the player has seen the results of a level, or returns to them.</summary>
    public void TryTriggerPopupForGameResultFinal()
    {
        var (_, wonLevels, levelCount) = Gameplay.GetLevelProgress();
        var isEndOfSubchapter = wonLevels == levelCount;
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        // If the tutorial has opened a screen, no other window may open until the next level.
        _hasOpenedWindowAfterLevel = !ScreensManager.Instance!.AreAllScreensClosed;
        // Don't open a window at the end of a subchapter, because an animation follows.
        if (!tutorialStarts && !isEndOfSubchapter)
            TriggerPopupsForGameResultFinal();
    }

    /// <summary>Opens the first of the windows that are due.</summary>
    public void TriggerPopupsForGameResultFinal() => Run(C_TriggerPopups());

    private IEnumerator<Wait> C_TriggerPopups()
    {
        yield return Wait.NextFrame;
        if (ATutorialWillBeShown)
            yield break;
        if (Gameplay.shouldTriggerOutOfThunderPopUp)
        {
            yield return Wait.Seconds(OfferDelay);
            TryRunIfOnline(ShowThunderOffer);
        }
        else if (Inventory.HasReachedMaxPiggyBankOnThisLevel || IsPiggyBankReminderDue)
        {
            yield return Wait.Seconds(OfferDelay);
            TryToShowPiggyBank();
        }
        else if (IsRatingPromptDue)
            TryOpenAfterLevel(E_ScreenName.AskForReview);
    }

    private static void ShowThunderOffer()
    {
        if (!IAPManager.Instance.IsInitialized)
        {
            // The store isn't available yet. Keep the offer pending: it can still open if the player returns to the results before the next level.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        if (TryOpenAfterLevel(E_ScreenName.OutOfThunder))
            Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    /// <summary>Shows the piggy bank if the server responds. If no window may open now, the piggy bank stays due.</summary>
    private static void TryToShowPiggyBank()
    {
        var wasRequestSent = TryRunIfOnline(static () => TryOpenAfterLevel(E_ScreenName.PiggyBank));
        // Don't wait for the response: without a connection, the offer is dropped.
        if (wasRequestSent)
            Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
    }

    private static bool TryOpenAfterLevel(E_ScreenName screen) => TryOpenAutomatically(screen, E_CurrentGameState.game_result_final);

    /// <summary>Sends a request to the server, and calls an action if there is a response.</summary>
    /// <returns>Whether the request was sent. False if no window may open now.</returns>
    private static bool TryRunIfOnline(Action action)
    {
        if (!CanOpenAutomatically(E_CurrentGameState.game_result_final))
            return false;
        APIManager.InternetChecker(_ => action(), showNoInternetPopup: false);
        return true;
    }
}
