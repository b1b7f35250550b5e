namespace Morvane.Game;

/// <summary>Row in the settings with buttons to sign in, to sign out, and to unlink the account from the sign-in provider.</summary>
public sealed class SignInButtons : Behaviour
{
    private Button _signIn = null!, _signOut = null!, _unlink = null!;

    private static string ServiceName => AccountConnectAPI.GetProviderName(SignInController.DefaultProvider);

    protected override void OnCreated()
    {
        _signIn = AddButton(Theme.Blue, $"sign_in_{ServiceName}", 56, SignIn).Named("SignInButton");
        _signOut = AddButton(Theme.Stone, $"sign_out_{ServiceName}", 40, SignInController.SignOut).Named("SignOutButton");
        _unlink = AddButton(Theme.Stone, $"unlink_{ServiceName}", 40, () => APIManager.InternetChecker(_ => SignInController.ConfirmUnlink()))
            .Named("UnlinkButton");
        _unlink.Label!.Color = Theme.Coral.EdgeColor;
    }

    private Button AddButton(ThemeColor color, string text, float size, Action tapped) =>
        Rect.AddRowButton(color, Text(text), tapped, fontSize: size).Sized(0, 132).SetLayoutWeight();

    protected override void OnEnabled()
    {
        Listen(AccountConnectAPI.OnAppleAccountConnected, Refresh);
        Listen(AccountConnectAPI.OnGoogleAccountConnected, Refresh);
        Listen(SignInManager.OnPlayerHasLoggedOut, Refresh);
        Refresh();
    }

    private void Refresh()
    {
        _signIn.Object.Active = !Accounts.IsSignedIn;
        _signOut.Object.Active = _unlink.Object.Active = Accounts.IsSignedIn;
    }

    /// <summary>Starts the sign-in. If the reward for the first sign-in can still be earned, first shows a screen about it.</summary>
    private static void SignIn()
    {
        if (Accounts.LoginRewarded)
            SignInController.StartSignIn(instantRecover: false, checkInternetBefore: true);
        else
            ScreensManager.Instance!.ShowScreen(E_ScreenName.SignInWithAppleOrGoogle);
    }
}
