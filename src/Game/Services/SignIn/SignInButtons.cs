namespace Morvane.Game;

/// <summary>Row in the settings with buttons to sign in, to sign out, and to unlink the account from the sign-in service.</summary>
public sealed class SignInButtons : Behaviour
{
    private Button _signIn = null!, _signOut = null!, _unlink = null!;

    private static string Service => AccountConnectAPI.NameOf(SignIns.Usual);

    protected override void OnCreated()
    {
        _signIn = Add(Look.Blue, $"sign_in_{Service}", 56, SignIn).Named("SignInButton");
        _signOut = Add(Look.Stone, $"sign_out_{Service}", 40, SignIns.SignOut).Named("SignOutButton");
        _unlink = Add(Look.Stone, $"unlink_{Service}", 40, () => APIManager.InternetChecker(_ => SignIns.AskToRemove())).Named("UnlinkButton");
        _unlink.Label!.Color = Look.Coral.Edge;
    }

    private Button Add(Tone tone, string text, float size, Action tapped) =>
        Rect.AddSlab(tone, Text(text), tapped, size: size).Sized(0, 132).Share();

    protected override void OnEnabled()
    {
        Hear(AccountConnectAPI.OnAppleAccountConnected, Refresh);
        Hear(AccountConnectAPI.OnGoogleAccountConnected, Refresh);
        Hear(SignInManager.OnPlayerHasLoggedOut, Refresh);
        Refresh();
    }

    private void Refresh()
    {
        _signIn.Object.Active = !Accounts.IsSignedIn;
        _signOut.Object.Active = _unlink.Object.Active = Accounts.IsSignedIn;
    }

    /// <summary>Begins the sign-in. Before the first one, shows a screen about the reward for it.</summary>
    private static void SignIn()
    {
        if (Accounts.LoginRewarded)
            SignIns.Begin(instantRecover: false, checkInternetBefore: true);
        else
            ScreensManager.Instance!.ShowScreen(E_ScreenName.SignInWithAppleOrGoogle);
    }
}
