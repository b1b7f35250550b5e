namespace Morvane.Game;

/// <summary>
/// Asks for consent where the server wants it, and tells the answer to whoever collects data.
/// </summary>
public sealed class UsercentricsManager : Behaviour
{
    /// <summary>Seconds after which ads come without an answer, chosen for nobody.</summary>
    private const float AdsWait = 30;

    private const string TermsAccepted = "terms_accepted";

    private ConsentScreen? _question;
    private PrivacyPolicy? _welcome;

    /// <summary>The player has answered.</summary>
    public static Signal ConsentChanged { get; } = new();

    public static UsercentricsManager Instance { get; private set; } = null!;

    /// <summary>A question is open. Nothing else is asked or explained meanwhile.</summary>
    public bool IsAsking => _question is { isScreenOpen: true } || _welcome is { isScreenOpen: true };

    protected override void OnCreated() => Instance = this;

    protected override void OnEnabled()
    {
        Hear(GameManager.GameRestarting, Withdraw);
        Hear(APIManager.OnGameGotConnected, AskAfterLaterLogin);
    }

    /// <summary>The new start asks again.</summary>
    private void Withdraw()
    {
        _question?.Object.Destroy();
        _welcome?.Object.Destroy();
        (_question, _welcome) = (null, null);
    }

    /// <summary>The server could not be reached at the start.</summary>
    private void AskAfterLaterLogin()
    {
        if (LoadingSceneManager.Instance is null && APIManager.useCMP && !Settings.usercentricsResponse && !IsAsking)
            App.Tasks.RunSingle(nameof(C_AskAtHome), C_AskAtHome, Busy.Drop);
    }

    /// <summary>Nobody is asked in the middle of a level.</summary>
    private IEnumerator<Wait> C_AskAtHome()
    {
        yield return Wait.Until(static () => PopUpsManager.MayOpenByItself(E_CurrentGameState.dashboard));
        AskForConsent();
    }

    /// <summary>Whoever has not accepted the terms yet meets them first.</summary>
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

    /// <summary>The question itself; players can open it again in the settings.</summary>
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
