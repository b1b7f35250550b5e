using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Starts sign-ins, and shows their results to the player.</summary>
public sealed class SignInController : Behaviour
{
    /// <summary>The sign-in provider that players on this operating system most likely use.</summary>
    public static E_AccountConnectProvider DefaultProvider { get; } =
        OperatingSystem.IsMacOS() ? E_AccountConnectProvider.Apple : E_AccountConnectProvider.Google;

    protected override void OnCreated()
    {
        Listen(AccountConnectAPI.SignInAlreadyLinked, AskWhichAccountToUse);
        Listen(AccountConnectAPI.RewardCredited, ShowReward);
        Listen(AccountConnectAPI.RecoveryInterrupted, () => GetManager(DefaultProvider).ShowOfflineMessage());
    }

    /// <inheritdoc cref="SignInManager.SignIn"/>
    public static void StartSignIn(bool recoverAccountWithoutAsking, bool checkConnectionFirst)
    {
        if (DefaultProvider == E_AccountConnectProvider.Apple)
            SignInWithAppleManager.Instance.SignInWithApple(recoverAccountWithoutAsking, checkConnectionFirst);
        else
            SignInWithGoogleManager.Instance.SignInWithGoogle(recoverAccountWithoutAsking, checkConnectionFirst);
    }

    /// <summary>Closes the sign-in window, whatever its provider.</summary>
    /// <returns>Whether a window was open.</returns>
    public static bool CancelSignIn() => SignInWithGoogleManager.Instance.CancelSignIn() || SignInWithAppleManager.Instance.CancelSignIn();

    /// <summary>Signs out of all providers. The account stays linked to them.</summary>
    public static void SignOut()
    {
        SignInManager[] managers = [SignInWithGoogleManager.Instance, SignInWithAppleManager.Instance];
        foreach (var manager in managers)
            if (manager.IsLoggedIn)
                manager.SignOut();
    }

    /// <summary>
    /// Asks for confirmation, and then unlinks the account from its sign-in provider. Without the link, a lost account can't be recovered.
    /// </summary>
    public static void AskToDisconnectAccount()
    {
        var provider = Accounts.Google.UserId.Length > 0 ? E_AccountConnectProvider.Google : E_AccountConnectProvider.Apple;
        // Set the provider before the dialog opens, because the text of the dialog contains the provider's name.
        Accounts.AccountToDisconnect = provider;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.confirm_remove_social_account, GetManager(provider).Disconnect);
    }

    /// <summary>
    /// Called if the player has signed in with an identity that is linked to another account. Asks whether to switch to that account. If not, signs out
    /// again, and stays with the current one.
    /// </summary>
    private static void AskWhichAccountToUse(E_AccountConnectProvider provider) =>
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.account_duplicated,
            affirmativeButtonEvent: () => APIManager.AccountConnectAPI.AccountRecover(provider),
            negativeButtonEvent: GetManager(provider).SignOut);

    private static SignInManager GetManager(E_AccountConnectProvider provider) =>
        provider == E_AccountConnectProvider.Apple ? SignInWithAppleManager.Instance : SignInWithGoogleManager.Instance;

    private void ShowReward() => App.Tasks.RunDelayed(0.4f, ShowFlyingCoins, Object);

    /// <summary>Shows the reward for the first sign-in. This is only an animation, as the coins have already been credited.</summary>
    private static void ShowFlyingCoins()
    {
        if (MasterCanvasManager.Instance is { } canvas)
            Rewards.ShowFlyingReward(E_RewardType.coin, 6, canvas.canvasCenterTargetTransform);
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }
}
