namespace Morvane.Game;

/// <summary>Asks for consent to the use of the player's data if the server requires it, and applies the answer to analytics and ads.</summary>
public sealed class UsercentricsManager : Behaviour
{
    /// <summary>Seconds before ads are loaded even without an answer. These ads aren't personalised.</summary>
    private const float AdsWait = 30;

    private const string TermsAccepted = "terms_accepted";

    private ConsentScreen? _question;
    private PrivacyPolicy? _welcome;

    /// <summary>Raised when the player has answered the question of consent.</summary>
    public static Signal ConsentChanged { get; } = new();

    public static UsercentricsManager Instance { get; private set; } = null!;

    /// <summary>True while the player has to answer a question. The game shouldn't ask or explain anything else meanwhile.</summary>
    public bool IsAsking => _question is { isScreenOpen: true } || _welcome is { isScreenOpen: true };

    protected override void OnCreated() => Instance = this;

    protected override void OnEnabled()
    {
        Hear(GameManager.GameRestarting, Withdraw);
        Hear(APIManager.OnGameGotConnected, AskAfterLaterLogin);
    }

    /// <summary>Closes open questions before the game restarts, as they are asked again after that.</summary>
    private void Withdraw()
    {
        _question?.Object.Destroy();
        _welcome?.Object.Destroy();
        (_question, _welcome) = (null, null);
    }

    /// <summary>Asks for consent after a later login, if the server couldn't be reached at the start.</summary>
    private void AskAfterLaterLogin()
    {
        if (LoadingSceneManager.Instance is null && APIManager.useCMP && !Settings.usercentricsResponse && !IsAsking)
            App.Tasks.RunSingle(nameof(C_AskAtHome), C_AskAtHome, Busy.Drop);
    }

    /// <summary>Waits until the player is on the dashboard, so as not to interrupt a level.</summary>
    private IEnumerator<Wait> C_AskAtHome()
    {
        yield return Wait.Until(static () => PopUpsManager.MayOpenByItself(E_CurrentGameState.dashboard));
        AskForConsent();
    }

    /// <summary>
    /// Asks for consent, unless the player has already answered. Players who haven't accepted the terms yet have to do that first.
    /// </summary>
    public void AskForConsent()
    {
        App.Tasks.Run(C_InitAdsMediatorAfter30Sec());
        Settings.usercentricsFirstTimeCall = false;
        var collect = Settings.UsercentricsInteraction == PlayerSettingsSO.NoInteraction;
        Log.Breadcrumb($"Initialized. ShouldCollectConsent {collect}");
        if (!collect)
        {
            ApplyConsent();
            return;
        }
        Settings.isUserFromEU = true;
        Settings.UsercentricsUpdated();
        if (App.Preferences.Has(TermsAccepted))
        {
            ShowFirstLayer();
            return;
        }
        _welcome ??= Object.AddScreen(new PrivacyPolicy());
        _welcome.SetAcceptAndPlayButtonCallback(() =>
        {
            App.Preferences.Mark(TermsAccepted, true);
            ShowFirstLayer();
        });
        _welcome.ShowScreen(true);
    }

    /// <summary>Shows the question of consent. Players can also open it in the settings, to change their answer.</summary>
    public void ShowFirstLayer() => (_question ??= Object.AddScreen(new ConsentScreen())).Ask(Answered);

    private void Answered(bool improve, bool ads)
    {
        var interaction = (improve, ads) switch
        {
            (true, true) => PlayerSettingsSO.AcceptAll,
            (false, false) => PlayerSettingsSO.DenyAll,
            _ => PlayerSettingsSO.Granular,
        };
        Log.Breadcrumb($"First Layer Response: {interaction}");
        Settings.UsercentricsInteraction = interaction;
        (Settings.MayImproveGame, Settings.AllowPersonalizedAds) = (improve, ads);
        ApplyConsent();
        ConsentChanged.Raise();
    }

    public void ApplyConsent()
    {
        DataManager.Instance.SavePlayerInfo();
        Settings.usercentricsResponse = true;
        FirebaseManager.Instance!.UpdateConsentFlags(Settings.MayCollectData);
        AdsMediatorManager.Instance.StartManager();
        Settings.UsercentricsUpdated();
    }

    private static IEnumerator<Wait> C_InitAdsMediatorAfter30Sec()
    {
        yield return Wait.Seconds(AdsWait);
        AdsMediatorManager.Instance.StartManager();
    }
}
