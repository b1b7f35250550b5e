namespace Morvane.Game;

/// <summary>
/// Handles the Escape key: closes the topmost dialog or screen. If none is open, leaves the level or its results, or asks whether to quit the game.
/// </summary>
public sealed class BackKeyHandler : Behaviour, IUpdate, IAppEvents
{
    private const float MinSecondsBetweenPresses = 0.5f;

    /// <summary>False for up to half a second after a press was handled. Further presses are ignored until then.</summary>
    private bool _androidBackButtonCanBePressed = true;

    /// <summary>Seconds since the key was last re-enabled. The timer runs all the time, not only after a press.</summary>
    private float _androidBackButtonTimer;

    /// <summary>
    /// Game time in seconds at which the key was last handled. Used to detect double presses, because the timer may re-enable the key between the two
    /// presses.
    /// </summary>
    private double _lastHandledTime = double.MinValue;

    private static E_CurrentGameState CurrentState => GameManager.CurrentGameState;

    protected override void OnCreated() => App.BackPressed += HandleBackKey;

    protected override void OnDestroyed() => App.BackPressed -= HandleBackKey;

    public void Update(float seconds)
    {
        _androidBackButtonTimer += seconds;
        if (_androidBackButtonTimer > MinSecondsBetweenPresses)
        {
            _androidBackButtonTimer = 0;
            _androidBackButtonCanBePressed = true;
        }
    }

    /// <summary>Closes the "exit game" question when the game goes to the background, because the player has left the game anyway.</summary>
    public void OnAppPaused()
    {
        if (PopUpsManager.Instance is { simpleDialog: { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.exit_game } } popups)
            popups.CloseSimpleDialog();
    }

    private void HandleBackKey()
    {
        if (!_androidBackButtonCanBePressed)
            return;
        var isHandled = TryCloseDialog() || TryCloseScreenOrLeavePlace();
        if (!isHandled)
            return;
        _androidBackButtonCanBePressed = false;
        _lastHandledTime = App.Clock.ElapsedSeconds;
        Log.Breadcrumb("[GameManager] Android Back Button pressed");
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_buttonClick);
    }

    /// <summary>Closes an open dialog, purchase or sign-in. This works even while the <see cref="ButtonLock"/> blocks all buttons.</summary>
    private static bool TryCloseDialog()
    {
        if (PopUpsManager.Instance is { simpleDialog.isScreenOpen: true } popups)
        {
            CloseDialog(popups);
            return true;
        }
        return Checkout.Instance.CancelPurchase() || SignInController.CancelSignIn();
    }

    /// <summary>
    /// Closes a dialog. If the dialog was open in the profile or the shop, also leaves that page, because it may be empty after an error. This
    /// deliberately applies to questions, too.
    /// </summary>
    private static void CloseDialog(PopUpsManager popups)
    {
        var dialog = popups.simpleDialog;
        switch (dialog.CurrentDialogType)
        {
            case E_SimpleDialogType.purchase_completed or E_SimpleDialogType.empty_tournament_response:
                // Press the dialog's only button, because its action is needed: showing the purchased items, or leaving a tournament without results.
                dialog.Confirm();
                return;
            case E_SimpleDialogType.deletion_planned:
                // Close this dialog without an answer, because "no" deletes the player's account.
                popups.CloseSimpleDialog();
                break;
            default:
                dialog.Decline();
                break;
        }
        var isInProfileOrShop = CurrentState is E_CurrentGameState.profile or E_CurrentGameState.shop;
        if (isInProfileOrShop && Places.Find(CurrentState) is { } place)
            LeavePlaceUnlessWindowOpen(place);
    }

    /// <summary>Leaves a place after a dialog was closed there. If a window is open, the dialog belonged to the window, and the player stays there.</summary>
    private static void LeavePlaceUnlessWindowOpen(PlaceRow place)
    {
        if (ScreensManager.Instance?.currentScreenName == place.Screen)
            RunBackKeyAction(place);
    }

    private bool TryCloseScreenOrLeavePlace()
    {
        if (!ButtonLock.IsOpen)
            return false;
        if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
        {
            CloseScreen(screens);
            return true;
        }
        // Ignore the second press of a double press. The player meant the screen that has just closed, and may not want to leave the level or the game.
        if (App.Clock.ElapsedSeconds - _lastHandledTime < MinSecondsBetweenPresses)
            return false;
        RunBackKeyAction(Places.Find(CurrentState));
        return true;
    }

    private static void CloseScreen(ScreensManager screens)
    {
        var place = Places.Find(screens.currentScreenName);
        if (place is null)
            screens.CloseCurrentScreen();
        else
            RunBackKeyAction(place);
    }

    private static void RunBackKeyAction(PlaceRow? place)
    {
        var action = place?.OnBackKey ?? place?.OnBackButton;
        action?.Invoke();
    }
}
