using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The player's sign-in with a provider. Tokens are encrypted in the file. Older files with unencrypted tokens can still be read.</summary>
/// <param name="tokenKey">Key of <see cref="SignInToken"/> in the file.</param>
/// <param name="codeKey">Key of <see cref="SignInCode"/> in the file.</param>
public abstract class SignInDataSO(string fileName, string tokenKey, string codeKey)
{
    private const string UserIdKey = "UserId", EmailKey = "Email", IsPendingKey = "Pending";

    private bool _isPending;

    /// <summary>Id of the last user who signed in; empty after signing out.</summary>
    public string UserId { get; private set; } = "";

    /// <summary>True if the server has linked this sign-in to the account.</summary>
    public bool IsSignedIn => UserId.Length > 0 && !_isPending;

    /// <summary>True until the server has answered whether the sign-in belongs to this account.</summary>
    public bool IsPending => UserId.Length > 0 && _isPending;

    /// <summary>Name or address that the player has entered. Suggested at the next sign-in.</summary>
    public string Email { get; private set; } = "";

    internal string SignInToken { get; private set; } = "";
    internal string SignInCode { get; private set; } = "";

    private static Secrets Secrets => MorvaneGame.App.Secrets;

    private protected void Load()
    {
        var isValid = JsonData.TryParse(SaveLoadManager.LoadFile(fileName, "Data"), out var saved);
        if (!isValid && SaveLoadManager.FileExists(fileName, "Data"))
            Log.Breadcrumb($"{fileName} is damaged, and is ignored");
        UserId = saved[UserIdKey].Text;
        Email = saved[EmailKey].Text;
        _isPending = saved[IsPendingKey].Int == 1;
        SignInToken = Secrets.Unprotect(saved[tokenKey].Text) ?? "";
        SignInCode = Secrets.Unprotect(saved[codeKey].Text) ?? "";
    }

    /// <summary>Saves a new sign-in. Values that the provider doesn't send again are kept.</summary>
    public void ConnectAccount(string userId, string email, string identityToken, string authorizationCode)
    {
        UserId = GetLatest(userId, UserId);
        Email = GetLatest(email, Email);
        SignInToken = GetLatest(identityToken, SignInToken);
        SignInCode = GetLatest(authorizationCode, SignInCode);
        _isPending = true;
        Save();

        static string GetLatest(string received, string known) => received.Length > 0 ? received : known;
    }

    /// <summary>Called when the server has linked the sign-in to the player's account.</summary>
    public void ConfirmLink()
    {
        _isPending = false;
        Save();
    }

    private void Save()
    {
        var values = new OrderedDictionary<string, string?>
        {
            [UserIdKey] = UserId,
            [EmailKey] = Email,
            [tokenKey] = Protect(SignInToken),
            [codeKey] = Protect(SignInCode),
            [IsPendingKey] = _isPending ? "1" : "0",
        };
        SaveLoadManager.SaveFile(Json.WriteMap(values), fileName, "Data");
    }

    private static string Protect(string token) => token.Length > 0 ? Secrets.Protect(token) : "";

    /// <summary>Signs out, but keeps the other data for the next sign-in.</summary>
    public void RemoveUserId()
    {
        UserId = "";
        Save();
    }

    public void DeleteData()
    {
        SaveLoadManager.DeleteFile(fileName, "Data");
        UserId = "";
        Email = "";
        SignInToken = "";
        SignInCode = "";
        _isPending = false;
    }
}
