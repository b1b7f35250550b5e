namespace Morvane.Player;

/// <summary>Who signed in with Apple.</summary>
public sealed class AppleDataSO() : SignInDataSO("apple_data.qdrz", nameof(IdentityToken), nameof(AuthorizationCode))
{
    public string IdentityToken => Token;
    public string AuthorizationCode => Code;

    public void LoadAppleData() => Load();
}
