namespace Morvane.Player;

/// <summary>The player's sign-in with Apple.</summary>
public sealed class AppleDataSO() : SignInDataSO("apple_data.qdrz", nameof(IdentityToken), nameof(AuthorizationCode))
{
    public string IdentityToken => Token;
    public string AuthorizationCode => Code;

    public void LoadAppleData() => Load();
}
