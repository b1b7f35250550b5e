namespace Morvane.Game;

/// <summary>Brings together what the server says of a sign-in, and the player.</summary>
public sealed class SignIns : Behaviour
{
    /// <summary>The service that this machine's players are likely to know.</summary>
    public static E_AccountConnectProvider Usual { get; } = OperatingSystem.IsMacOS() ? E_AccountConnectProvider.Apple : E_AccountConnectProvider.Google;

    private static SignInManager Of(E_AccountConnectProvider provider) =>
        provider == E_AccountConnectProvider.Apple ? SignInWithAppleManager.Instance : SignInWithGoogleManager.Instance;

    protected override void OnCreated()
    {
        Hear(AccountConnectAPI.AccountDuplicated, AskWhichAccount);
        Hear(AccountConnectAPI.RewardPaid, ShowReward);
    }

    /// <inheritdoc cref="SignInManager.SignIn"/>
    public static void Begin(bool instantRecover, bool checkInternetBefore)
    {
        if (Usual == E_AccountConnectProvider.Apple)
            SignInWithAppleManager.Instance.SignInWithApple(instantRecover, checkInternetBefore);
        else
            SignInWithGoogleManager.Instance.SignInWithGoogle(instantRecover, checkInternetBefore);
    }

    /// <returns>Whether the player was being asked who he is.</returns>
    public static bool Leave() => SignInWithGoogleManager.Instance.Leave() || SignInWithAppleManager.Instance.Leave();

    /// <summary>Of all services; the account stays linked.</summary>
    public static void SignOut()
    {
        foreach (var service in (SignInManager[])[SignInWithGoogleManager.Instance, SignInWithAppleManager.Instance])
            if (service.IsLoggedIn)
                service.SignOut();
    }

    /// <summary>Asks first: without the link, a lost account stays lost.</summary>
    public static void AskToRemove()
    {
        Accounts.AccountToDisconnect = Accounts.Google.UserId.Length > 0 ? E_AccountConnectProvider.Google : E_AccountConnectProvider.Apple;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.confirm_remove_social_account, () => Of(Accounts.AccountToDisconnect).Disconnect());
    }

    private static void AskWhichAccount(E_AccountConnectProvider provider) => PopUpsManager.Instance?.ShowSimpleDialog(
        E_SimpleDialogType.account_duplicated, () => APIManager.AccountConnectAPI.AccountRecover(provider), Of(provider).SignOut);

    /// <summary>The player has the coins already.</summary>
    private void ShowReward() => App.Tasks.Call(0.4f, () =>
    {
        if (MasterCanvasManager.Instance is { } canvas)
            Rewards.Fly(Rules.E_RewardType.coin, 6, canvas.canvasCenterTargetTransform);
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }, Object);
}
