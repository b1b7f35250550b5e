/*
 * Wraps SignInDataSO like the Apple sign-in, differing only in file name, keys and member names.
 */
namespace Morvane.Player;

/// <summary>The player's sign-in with Google.</summary>
public sealed class GoogleDataSO() : SignInDataSO("google_data.qdrz", tokenKey: "IdToken", codeKey: "AuthCode")
{
    public string IdToken => SignInToken;
    public string AuthCode => SignInCode;

    public void LoadGoogleData() => Load();
}
