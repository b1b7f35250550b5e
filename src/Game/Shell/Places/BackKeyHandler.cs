namespace Morvane.Game;

/// <summary>
/// Handles the Escape key: closes the topmost dialog or screen. If none is open, leaves the level or its results, or asks whether to quit the game.
/// </summary>
public sealed class BackKeyHandler : Behaviour, IUpdate, IAppEvents
{
    private const float MinPressInterval = 0.5f;

    private bool _androidBackButtonCanBePressed = true;
    private float _androidBackButtonTimer;

    /// <summary>Game time in seconds at which the key was last handled.</summary>
    private double _lastHandledTime = double.MinValue;

    private static E_CurrentGameState State => GameManager.CurrentGameState;

    protected override void OnCreated() => App.BackPressed += HandleBackKey;

    protected override void OnDestroyed() => App.BackPressed -= HandleBackKey;

    public void Update(float seconds)
    {
        _androidBackButtonTimer += seconds;
        if (_androidBackButtonTimer > MinPressInterval)
            (_androidBackButtonTimer, _androidBackButtonCanBePressed) = (0, true);
    }

    private void HandleBackKey()
    {
        if (!_androidBackButtonCanBePressed || !TryCloseDialog() && !TryLeavePlace())
            return;
        (_androidBackButtonCanBePressed, _lastHandledTime) = (false, App.Clock.ElapsedSeconds);
        Log.Breadcrumb("[GameManager] Android Back Button pressed");
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_buttonClick);
    }

    /// <summary>Closes an open dialog, purchase or sign-in. This works even while the <see cref="ButtonLock"/> blocks all buttons.</summary>
    private static bool TryCloseDialog()
    {
        if (PopUpsManager.Instance is not { simpleDialog.isScreenOpen: true } popups)
            return Checkout.Instance.CancelPurchase() || SignInController.CancelSignIn();
        CloseDialog(popups);
        return true;
    }

    private bool TryLeavePlace()
    {
        if (!ButtonLock.IsOpen)
            return false;
        if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
            CloseScreen(screens);
        else if (App.Clock.ElapsedSeconds - _lastHandledTime < MinPressInterval)
            // Ignore the second press of a double press. The player meant the screen that has just closed, and may not want to leave the level or
            // the game.
            return false;
        else
            Leave(Places.Find(State));
        return true;
    }

    /// <summary>Closes the "exit game" question when the game goes to the background, because the player has left the game anyway.</summary>
    public void OnAppPaused()
    {
        if (PopUpsManager.Instance is { simpleDialog: { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.exit_game } } popups)
            popups.CloseSimpleDialog();
    }

    /// <summary>Closes a dialog. Also leaves the profile or the shop if one of them is open, because it may be empty after an error message.</summary>
    private static void CloseDialog(PopUpsManager popups)
    {
        if (popups.simpleDialog.CurrentDialogType is E_SimpleDialogType.purchase_completed or E_SimpleDialogType.empty_tournament_response)
        {
            // Press the dialog's button. It shows the items that were bought, or leaves a tournament whose results the server hasn't sent.
            popups.simpleDialog.Confirm();
            return;
        }
        if (popups.simpleDialog.CurrentDialogType == E_SimpleDialogType.deletion_planned)
            // Don't answer with "no", which would delete the account.
            popups.CloseSimpleDialog();
        else
            popups.simpleDialog.Decline();
        // Don't leave the profile or the shop if a window is open in front of it. The dialog then belonged to that window.
        if (State is E_CurrentGameState.profile or E_CurrentGameState.shop && Places.Find(State) is { } place
            && ScreensManager.Instance?.currentScreenName == place.Screen)
            Leave(place);
    }

    private static void CloseScreen(ScreensManager screens)
    {
        if (Places.Find(screens.currentScreenName) is { } place)
            Leave(place);
        else
            screens.CloseCurrentScreen();
    }

    private static void Leave(PlaceRow? place) => (place?.OnBackKey ?? place?.OnBackButton)?.Invoke();
}
