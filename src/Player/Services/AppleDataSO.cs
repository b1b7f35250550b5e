/*
 * Passes Apple's file and key names to SignInDataSO, and exposes that class's token, code and Load
 * publicly.
 */
namespace Morvane.Player;

/// <summary>The player's sign-in with Apple.</summary>
public sealed class AppleDataSO() : SignInDataSO("apple_data.qdrz", tokenKey: "IdentityToken", codeKey: "AuthorizationCode")
{
    public string IdentityToken => SignInToken;
    public string AuthorizationCode => SignInCode;

    public void LoadAppleData() => Load();
}
