namespace Morvane.Game;

/// <summary>Row in the settings with buttons to sign in, to sign out, and to unlink the account from the sign-in provider.</summary>
public sealed class SignInButtons : Behaviour
{
    private Button _signInButton = null!, _signOutButton = null!, _unlinkButton = null!;

    private static string ProviderName => AccountConnectAPI.GetProviderName(SignInController.DefaultProvider);

    protected override void OnCreated()
    {
        _signInButton = AddButton(Theme.Blue, $"sign_in_{ProviderName}", 56, SignIn).Named("SignInButton");
        _signOutButton = AddButton(Theme.Stone, $"sign_out_{ProviderName}", 40, SignInController.SignOut).Named("SignOutButton");
        _unlinkButton = AddButton(Theme.Stone, $"unlink_{ProviderName}", 40, Unlink).Named("UnlinkButton");
        _unlinkButton.Label!.Color = Theme.Coral.EdgeColor;
    }

    private Button AddButton(ThemeColor color, string textKey, float fontSize, Action tapped) =>
        Rect.AddRowButton(color, Text(textKey), tapped, fontSize: fontSize).Sized(0, 132).SetLayoutWeight();

    protected override void OnEnabled()
    {
        Listen(AccountConnectAPI.OnAppleAccountConnected, Refresh);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, Refresh);
        Listen(SignInManager.OnPlayerHasLoggedOut, Refresh);
        Refresh();
    }

    private void Refresh()
    {
        _signInButton.Object.Active = !Accounts.IsSignedIn;
        _signOutButton.Object.Active = Accounts.IsSignedIn;
        _unlinkButton.Object.Active = Accounts.IsSignedIn;
    }

    /// <summary>Starts the sign-in. If the reward for the first sign-in can still be earned, first shows a screen about it.</summary>
    private static void SignIn()
    {
        if (Accounts.LoginRewarded)
            SignInController.StartSignIn(recoverAccountWithoutAsking: false, checkConnectionFirst: true);
        else
            ScreensManager.Instance!.ShowScreen(E_ScreenName.SignInWithAppleOrGoogle);
    }

    /// <summary>Asks whether to unlink the account. Requires a connection, because the server has to confirm it.</summary>
    private static void Unlink() => APIManager.InternetChecker(_ => SignInController.AskToDisconnectAccount());
}
