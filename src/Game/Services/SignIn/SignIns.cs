namespace Morvane.Game;

/// <summary>Starts sign-ins, and shows their results to the player.</summary>
public sealed class SignIns : Behaviour
{
    /// <summary>The sign-in service that players of this operating system most likely use.</summary>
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

    /// <summary>Closes the sign-in window of any service.</summary>
    /// <returns>Whether a window was open.</returns>
    public static bool Leave() => SignInWithGoogleManager.Instance.Leave() || SignInWithAppleManager.Instance.Leave();

    /// <summary>Signs out of all services. The account stays linked to them.</summary>
    public static void SignOut()
    {
        foreach (var service in (SignInManager[])[SignInWithGoogleManager.Instance, SignInWithAppleManager.Instance])
            if (service.IsLoggedIn)
                service.SignOut();
    }

    /// <summary>Unlinks the account from the sign-in service, after a confirmation: without the link, a lost account can't be recovered.</summary>
    public static void AskToRemove()
    {
        Accounts.AccountToDisconnect = Accounts.Google.UserId.Length > 0 ? E_AccountConnectProvider.Google : E_AccountConnectProvider.Apple;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.confirm_remove_social_account, () => Of(Accounts.AccountToDisconnect).Disconnect());
    }

    private static void AskWhichAccount(E_AccountConnectProvider provider) => PopUpsManager.Instance?.ShowSimpleDialog(
        E_SimpleDialogType.account_duplicated, () => APIManager.AccountConnectAPI.AccountRecover(provider), Of(provider).SignOut);

    /// <summary>Shows the reward for the first sign-in. This is only an animation, as the coins have already been credited.</summary>
    private void ShowReward() => App.Tasks.Call(0.4f, () =>
    {
        if (MasterCanvasManager.Instance is { } canvas)
            Rewards.Fly(Rules.E_RewardType.coin, 6, canvas.canvasCenterTargetTransform);
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }, Object);
}
