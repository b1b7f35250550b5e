namespace Morvane.Game;

/// <summary>Notes when the player leaves the game in the background, and decides what a return needs.</summary>
public sealed class SoftHardCloseManager : Behaviour, IAppEvents
{
    public const int MINUTES_TO_RESTART = 30;
    private const int MINUTES_TO_CLOSE_CONNECTION = 5;
    private const string LeftAt = "SoftCloseTimer";

    private bool _softCloseDueToAd;
    private string DueToAd => _softCloseDueToAd ? "<Due to Ad>" : "";

    /// <summary>The game goes to the background; true if a full-screen ad shows.</summary>
    public static Signal<bool> OnBeforeSoftClose { get; } = new();

    /// <summary>It is back and goes on.</summary>
    public static Signal<bool> OnAfterSoftClose { get; } = new();

    /// <summary>Whole minutes of the last time away.</summary>
    public static int SoftCloseMinutes { get; private set; }

    private static bool IsLoading => GameSceneManager.Instance.currentScene == E_GameScenes.Loading;

    /// <summary>A sign-in leads out of the game and back again.</summary>
    private static bool SignsIn => ScreensManager.Instance is { currentScreenName: E_ScreenName.SignInWithAppleOrGoogle };

    protected override void OnCreated()
    {
        SoftCloseMinutes = 0;
        App.Preferences.Delete(LeftAt);
    }

    public void AppPaused()
    {
        if (!IsLoading)
            BeforeSoftClose();
    }

    public void AppResumed()
    {
        if (!IsLoading)
            Run(Return());
    }

    private IEnumerator<Wait> Return()
    {
        yield return Wait.Frame;
        yield return Wait.Frame;
        AfterSoftClose();
    }

    private void BeforeSoftClose()
    {
        if (SignsIn)
            return;
        _softCloseDueToAd = AdsMediatorManager.Instance.IsAdBeingShown;
        Log.Breadcrumb($"{DueToAd} At {App.Clock.Now}");
        App.Preferences.Set(LeftAt, LocalTime.Write(LocalTime.Now));
        OnBeforeSoftClose.Raise(_softCloseDueToAd);
    }

    private void AfterSoftClose()
    {
        if (SignsIn)
            return;
        var left = App.Preferences.Has(LeftAt) ? LocalTime.LastTime(LeftAt) : LocalTime.Now;
        SoftCloseMinutes = int.CreateSaturating((LocalTime.Now - left).TotalMinutes);
        App.Preferences.Delete(LeftAt);
        Log.Breadcrumb($"{DueToAd} At {App.Clock.Now}, lasted for {SoftCloseMinutes} minutes, SoftCloseTimer: {left}");
        if (SoftCloseMinutes >= MINUTES_TO_RESTART)
        {
            Log.Breadcrumb($"More than {MINUTES_TO_RESTART} minutes have passed, restarting.");
            GameManager.Instance.RestartGame();
            return;
        }
        OnAfterSoftClose.Raise(_softCloseDueToAd);
        if (SoftCloseMinutes >= MINUTES_TO_CLOSE_CONNECTION)
            APIManager.CloseConnection();
        // Nobody is greeted with an ad on the first return of a day.
        var mayShowAd = !GameManager.Instance.IsFirstDaySession && ScreensManager.Instance is { AreAllScreensClosed: true };
        if (SoftCloseMinutes < 1)
            return;
        if (mayShowAd && AdsMediatorManager.Instance is { IsInterstitialAdAvailable: true, IsAdBeingShown: false } ads)
            ads.ShowInterstitialAd(null, "After soft close");
        else
            CheckConnectivity();
    }

    private void CheckConnectivity()
    {
        var obstacle = IsLoading ? "Loading Scene" : _softCloseDueToAd ? "Ad is being shown" : SignsIn ? "SignInWithAppleOrGoogle Screen" : null;
        Log.Breadcrumb(obstacle is null ? "True. Checking Connectivity" : $"False. {obstacle}");
        if (obstacle is null)
            APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false, waitingTime: 4);
    }
}
