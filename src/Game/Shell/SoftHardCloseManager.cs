namespace Morvane.Game;

/// <summary>
/// Handles the return from the background. Depending on the time spent there, restarts the game, closes the connection to the server or shows an ad.
/// A stay in the background is called a soft close.
/// </summary>
public sealed class SoftHardCloseManager : Behaviour, IAppEvents
{
    public const int MINUTES_TO_RESTART = 30;
    private const int MinutesUntilDisconnect = 5;
    private const string PauseTimeKey = "SoftCloseTimer";

    /// <summary>Whether a full-screen ad was showing when the game last went to the background.</summary>
    private bool _softCloseDueToAd;

    /// <summary>Raised when the game goes to the background. The argument is true if a full-screen ad is showing.</summary>
    public static Signal<bool> OnBeforeSoftClose { get; } = new();

    /// <summary>
    /// Raised when the game returns from the background without a restart. The argument is true if a full-screen ad was showing when the
    /// game went to the background.
    /// </summary>
    public static Signal<bool> OnAfterSoftClose { get; } = new();

    /// <summary>Length of the last stay in the background, in whole minutes.</summary>
    public static int SoftCloseMinutes { get; private set; }

    private string AdLogPrefix => _softCloseDueToAd ? "<Due to Ad>" : "";

    private static bool IsLoading => GameSceneManager.Instance.currentScene == E_GameScenes.Loading;

    /// <summary>
    /// Whether the sign-in screen is open. If so, a switch to the background is ignored, because a sign-in service may open another program, such as a
    /// browser.
    /// </summary>
    private static bool IsSigningIn => ScreensManager.Instance is { currentScreenName: E_ScreenName.SignInWithAppleOrGoogle };

    protected override void OnCreated()
    {
        SoftCloseMinutes = 0;
        App.Preferences.Delete(PauseTimeKey);
    }

    public void OnAppPaused()
    {
        if (!IsLoading)
            BeforeSoftClose();
    }

    public void OnAppResumed()
    {
        if (!IsLoading)
            Run(C_ReturnFromBackground());
    }

    private IEnumerator<Wait> C_ReturnFromBackground()
    {
        yield return Wait.NextFrame;
        yield return Wait.NextFrame;
        AfterSoftClose();
    }

    private void BeforeSoftClose()
    {
        if (IsSigningIn)
            return;
        _softCloseDueToAd = AdsMediatorManager.Instance.IsAdBeingShown;
        Log.Breadcrumb($"{AdLogPrefix} At {App.Clock.Now}");
        App.Preferences.Set(PauseTimeKey, LocalTime.Format(LocalTime.Now));
        OnBeforeSoftClose.Raise(_softCloseDueToAd);
    }

    private void AfterSoftClose()
    {
        if (IsSigningIn)
            return;
        var leftAt = App.Preferences.HasKey(PauseTimeKey) ? LocalTime.ReadLastTime(PauseTimeKey) : LocalTime.Now;
        SoftCloseMinutes = int.CreateSaturating((LocalTime.Now - leftAt).TotalMinutes);
        App.Preferences.Delete(PauseTimeKey);
        Log.Breadcrumb($"{AdLogPrefix} At {App.Clock.Now}, lasted for {SoftCloseMinutes} minutes, SoftCloseTimer: {leftAt}");
        if (SoftCloseMinutes >= MINUTES_TO_RESTART)
        {
            Log.Breadcrumb($"More than {MINUTES_TO_RESTART} minutes have passed, restarting.");
            GameManager.Instance.RestartGame();
            return;
        }
        OnAfterSoftClose.Raise(_softCloseDueToAd);
        if (SoftCloseMinutes >= MinutesUntilDisconnect)
            APIManager.CloseConnection();
        // Read this after short stays, too, because reading it saves the date.
        var isFirstReturnToday = GameManager.Instance.IsFirstDaySession;
        if (SoftCloseMinutes < 1)
            return;
        var ads = AdsMediatorManager.Instance;
        var mayShowAd = !isFirstReturnToday && ScreensManager.Instance is { AreAllScreensClosed: true };
        if (mayShowAd && ads.IsInterstitialAdAvailable && !ads.IsAdBeingShown)
            ads.ShowInterstitialAd(afterCloseAction: null, "After soft close");
        else
            CheckConnectivity();
    }

    private void CheckConnectivity()
    {
        var obstacle = FindObstacleToConnectivityCheck();
        if (obstacle is not null)
        {
            Log.Breadcrumb($"False. {obstacle}");
            return;
        }
        Log.Breadcrumb("True. Checking Connectivity");
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false, timeoutSeconds: 4);
    }

    /// <summary>Returns the reason not to check the connection now, for the log. Null if there is none.</summary>
    private string? FindObstacleToConnectivityCheck()
    {
        if (IsLoading)
            return "Loading Scene";
        if (_softCloseDueToAd)
            return "Ad is being shown";
        return IsSigningIn ? "SignInWithAppleOrGoogle Screen" : null;
    }
}
