namespace Morvane.Game;

/// <summary>Escape, which is the back key of a phone: it closes what lies on top, and leads home.</summary>
public sealed class BackKey : Behaviour, IUpdate, IAppEvents
{
    private const float RearmTime = 0.5f;

    private bool _androidBackButtonCanBePressed = true;
    private float _androidBackButtonTimer;

    /// <summary>When it last led somewhere.</summary>
    private double _lastWay = double.MinValue;

    private static E_CurrentGameState State => GameManager.CurrentGameState;

    protected override void OnCreated() => App.BackPressed += BackKeyPressed;

    protected override void OnDestroyed() => App.BackPressed -= BackKeyPressed;

    public void Update(float seconds)
    {
        _androidBackButtonTimer += seconds;
        if (_androidBackButtonTimer > RearmTime)
            (_androidBackButtonTimer, _androidBackButtonCanBePressed) = (0, true);
    }

    private void BackKeyPressed()
    {
        if (!_androidBackButtonCanBePressed || !LeaveQuestion() && !LeavePlace())
            return;
        (_androidBackButtonCanBePressed, _lastWay) = (false, App.Clock.Seconds);
        Log.Breadcrumb("[GameManager] Android Back Button pressed");
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_buttonClick);
    }

    /// <summary>Questions lie above the gate of the buttons.</summary>
    private static bool LeaveQuestion()
    {
        if (PopUpsManager.Instance is not { simpleDialog.isScreenOpen: true } popups)
            return Till.Instance.Leave() || SignIns.Leave();
        CloseDialog(popups);
        return true;
    }

    private bool LeavePlace()
    {
        if (!Gate.IsOpen)
            return false;
        if (ScreensManager.Instance is { AreAllScreensClosed: false } screens)
            CloseScreen(screens);
        else if (State == E_CurrentGameState.dashboard && App.Clock.Seconds - _lastWay < RearmTime)
            // Whoever presses twice wants to leave where he was, and not the game.
            return false;
        else
            Leave(Places.Of(State));
        return true;
    }

    /// <summary>Who has left the game need not be asked any more.</summary>
    public void AppPaused()
    {
        if (PopUpsManager.Instance is { simpleDialog: { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.exit_game } } popups)
            popups.CloseSimpleDialog();
    }

    /// <summary>Where a dialog tells why a place has nothing to show, the place goes with it.</summary>
    private static void CloseDialog(PopUpsManager popups)
    {
        if (popups.simpleDialog.CurrentDialogType is E_SimpleDialogType.purchase_completed or E_SimpleDialogType.empty_tournament_response)
        {
            // What was bought is still to be seen to arrive; and there is nothing to be seen where no results are.
            popups.simpleDialog.Agree();
            return;
        }
        if (popups.simpleDialog.CurrentDialogType == E_SimpleDialogType.deletion_planned)
            // That is no word for losing the account.
            popups.CloseSimpleDialog();
        else
            popups.simpleDialog.Decline();
        // A window that lies above the place has asked something of its own.
        if (State is E_CurrentGameState.profile or E_CurrentGameState.shop && Places.Of(State) is { } place
            && ScreensManager.Instance?.currentScreenName == place.Screen)
            Leave(place);
    }

    private static void CloseScreen(ScreensManager screens)
    {
        if (Places.Of(screens.currentScreenName) is { } place)
            Leave(place);
        else
            screens.CloseCurrentScreen();
    }

    private static void Leave(PlaceRow? place) => (place?.BackKey ?? place?.Back)?.Invoke();
}
