namespace Morvane.Game;

/// <summary>Asks players whether the game may use their data, if the server requires it. Applies the answer to analytics and ads.</summary>
public sealed class UsercentricsManager : Behaviour
{
    /// <summary>Maximum seconds to wait for the player's consent before ads are loaded. Ads that are loaded without an answer aren't personalised.</summary>
    private const float MaxAdsDelaySeconds = 30;

    private const string TermsAcceptedKey = "terms_accepted";

    private ConsentScreen? _consentScreen;
    private PrivacyPolicy? _privacyPolicyScreen;

    /// <summary>Raised when the player has answered the consent question.</summary>
    public static Signal ConsentChanged { get; } = new();

    public static UsercentricsManager Instance { get; private set; } = null!;

    /// <summary>True while the terms or the consent question is open. If the game is still loading, it waits for the player's answer.</summary>
    public bool IsConsentDialogOpen => _consentScreen is { isScreenOpen: true } || _privacyPolicyScreen is { isScreenOpen: true };

    protected override void OnCreated() => Instance = this;

    protected override void OnEnabled()
    {
        Listen(GameManager.GameRestarting, CloseConsentDialogs);
        Listen(APIManager.OnGameGotConnected, AskForConsentAfterReconnect);
    }

    /// <summary>Closes the terms and the consent question before the game restarts, as they appear again after the restart.</summary>
    private void CloseConsentDialogs()
    {
        _consentScreen?.Object.Destroy();
        _privacyPolicyScreen?.Object.Destroy();
        _consentScreen = null;
        _privacyPolicyScreen = null;
    }

    /// <summary>Called on each connection. Asks for consent if the server couldn't be reached while the game was loading.</summary>
    private void AskForConsentAfterReconnect()
    {
        var hasFinishedLoading = LoadingSceneManager.Instance is null;
        var mustAsk = APIManager.useCMP && !Settings.usercentricsResponse;
        if (hasFinishedLoading && mustAsk && !IsConsentDialogOpen)
            App.Tasks.RunSingle(nameof(C_AskOnDashboard), C_AskOnDashboard, OverlapMode.Drop);
    }

    /// <summary>Asks for consent once the player is on the dashboard, so as not to interrupt a level.</summary>
    private IEnumerator<Wait> C_AskOnDashboard()
    {
        yield return Wait.Until(static () => PopUpsManager.CanOpenAutomatically(E_CurrentGameState.dashboard));
        AskForConsent();
    }

    /// <summary>
    /// Asks for consent, unless the player has already answered. Players who haven't accepted the terms yet have to do that first.
    /// </summary>
    public void AskForConsent()
    {
        Settings.usercentricsFirstTimeCall = false;
        var mustAsk = Settings.UsercentricsInteraction == PlayerSettingsSO.ConsentUnanswered;
        Log.Breadcrumb($"Initialized. ShouldCollectConsent {mustAsk}");
        if (!mustAsk)
        {
            ApplyConsent();
            return;
        }
        App.Tasks.RunSingle(nameof(C_InitAdsMediatorAfter30Sec), C_InitAdsMediatorAfter30Sec, OverlapMode.Drop);
        Settings.isUserFromEU = true;
        Settings.UsercentricsUpdated();
        if (App.Preferences.HasKey(TermsAcceptedKey))
            ShowConsentDialog();
        else
            ShowTerms();
    }

    /// <summary>Shows the terms until the player accepts them, and then the consent question.</summary>
    private void ShowTerms()
    {
        _privacyPolicyScreen ??= Object.AddScreen(new PrivacyPolicy());
        _privacyPolicyScreen.SetAcceptAndPlayButtonCallback(() =>
        {
            App.Preferences.SetFlag(TermsAcceptedKey, true);
            ShowConsentDialog();
        });
        _privacyPolicyScreen.ShowScreen(true);
    }

    /// <summary>Shows the consent question. Players can also open it in the settings, to change their answer.</summary>
    public void ShowConsentDialog()
    {
        _consentScreen ??= Object.AddScreen(new ConsentScreen());
        _consentScreen.AskForConsent(HandleConsentAnswer);
    }

    private void HandleConsentAnswer(bool allowDataForImprovement, bool allowPersonalizedAds)
    {
        var interaction = (allowDataForImprovement, allowPersonalizedAds) switch
        {
            (true, true) => PlayerSettingsSO.ConsentAccepted,
            (false, false) => PlayerSettingsSO.ConsentDenied,
            _ => PlayerSettingsSO.ConsentPartlyAccepted,
        };
        Log.Breadcrumb($"First Layer Response: {interaction}");
        Settings.UsercentricsInteraction = interaction;
        Settings.AllowDataForGameImprovement = allowDataForImprovement;
        Settings.AllowPersonalizedAds = allowPersonalizedAds;
        ApplyConsent();
        ConsentChanged.Raise();
    }

    /// <summary>Applies the player's answer to analytics and ads, and saves it.</summary>
    public void ApplyConsent()
    {
        Settings.usercentricsResponse = true;
        FirebaseManager.Instance!.UpdateConsentFlags(Settings.CanCollectData);
        AdsMediatorManager.Instance.StartManager();
        Settings.UsercentricsUpdated();
    }

    /// <summary>Starts to load ads after a delay, even if the player hasn't answered the consent question.</summary>
    private static IEnumerator<Wait> C_InitAdsMediatorAfter30Sec()
    {
        yield return Wait.Seconds(MaxAdsDelaySeconds);
        AdsMediatorManager.Instance.StartManager();
    }
}
