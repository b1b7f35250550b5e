namespace Morvane.Game;

/// <summary>Asks players whether the game may use their data, if the server requires it. Applies the answer to analytics and ads.</summary>
public sealed class UsercentricsManager : Behaviour
{
    /// <summary>Seconds after which ads are loaded even without the player's answer. These ads aren't personalised.</summary>
    private const float MaxAdsDelay = 30;

    private const string TermsAcceptedKey = "terms_accepted";

    private ConsentScreen? _consentScreen;
    private PrivacyPolicy? _privacyPolicy;

    /// <summary>Raised when the player has answered the consent question.</summary>
    public static Signal ConsentChanged { get; } = new();

    public static UsercentricsManager Instance { get; private set; } = null!;

    /// <summary>True while the terms or the consent question is open. If the game is still loading, it waits for the player's answer.</summary>
    public bool IsAsking => _consentScreen is { isScreenOpen: true } || _privacyPolicy is { isScreenOpen: true };

    protected override void OnCreated() => Instance = this;

    protected override void OnEnabled()
    {
        Listen(GameManager.GameRestarting, CloseQuestions);
        Listen(APIManager.OnGameGotConnected, AskAfterLaterLogin);
    }

    /// <summary>Closes the terms and the consent question before the game restarts, as they appear again after the restart.</summary>
    private void CloseQuestions()
    {
        _consentScreen?.Object.Destroy();
        _privacyPolicy?.Object.Destroy();
        (_consentScreen, _privacyPolicy) = (null, null);
    }

    /// <summary>Called on each connection. Asks for consent if the server couldn't be reached while the game was loading.</summary>
    private void AskAfterLaterLogin()
    {
        if (LoadingSceneManager.Instance is null && APIManager.useCMP && !Settings.usercentricsResponse && !IsAsking)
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
        App.Tasks.Run(C_InitAdsMediatorAfter30Sec());
        Settings.usercentricsFirstTimeCall = false;
        var collect = Settings.UsercentricsInteraction == PlayerSettingsSO.ConsentUnanswered;
        Log.Breadcrumb($"Initialized. ShouldCollectConsent {collect}");
        if (!collect)
        {
            ApplyConsent();
            return;
        }
        Settings.isUserFromEU = true;
        Settings.UsercentricsUpdated();
        if (App.Preferences.HasKey(TermsAcceptedKey))
        {
            ShowFirstLayer();
            return;
        }
        _privacyPolicy ??= Object.AddScreen(new PrivacyPolicy());
        _privacyPolicy.SetAcceptAndPlayButtonCallback(() =>
        {
            App.Preferences.SetFlag(TermsAcceptedKey, true);
            ShowFirstLayer();
        });
        _privacyPolicy.ShowScreen(true);
    }

    /// <summary>Shows the consent question. Players can also open it in the settings, to change their answer.</summary>
    public void ShowFirstLayer() => (_consentScreen ??= Object.AddScreen(new ConsentScreen())).AskForConsent(HandleConsentAnswer);

    private void HandleConsentAnswer(bool allowImprovement, bool allowPersonalizedAds)
    {
        var interaction = (allowImprovement, allowPersonalizedAds) switch
        {
            (true, true) => PlayerSettingsSO.ConsentAccepted,
            (false, false) => PlayerSettingsSO.ConsentDenied,
            _ => PlayerSettingsSO.ConsentPartlyAccepted,
        };
        Log.Breadcrumb($"First Layer Response: {interaction}");
        Settings.UsercentricsInteraction = interaction;
        (Settings.AllowDataForImprovement, Settings.AllowPersonalizedAds) = (allowImprovement, allowPersonalizedAds);
        ApplyConsent();
        ConsentChanged.Raise();
    }

    public void ApplyConsent()
    {
        DataManager.Instance.SavePlayerInfo();
        Settings.usercentricsResponse = true;
        FirebaseManager.Instance!.UpdateConsentFlags(Settings.CanCollectData);
        AdsMediatorManager.Instance.StartManager();
        Settings.UsercentricsUpdated();
    }

    private static IEnumerator<Wait> C_InitAdsMediatorAfter30Sec()
    {
        yield return Wait.Seconds(MaxAdsDelay);
        AdsMediatorManager.Instance.StartManager();
    }
}
