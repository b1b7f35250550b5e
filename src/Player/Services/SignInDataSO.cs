using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The player's sign-in with a provider. Tokens are encrypted in the file. Older files with unencrypted tokens can still be read.</summary>
public abstract class SignInDataSO(string fileName, string tokenKey, string codeKey)
{
    // Key in the saved file. Properties used with "nameof", here and in the derived classes, are also keys in that file. Don't rename them.
    private const string IsPendingKey = "Pending";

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
        JsonData.TryParse(SaveLoadManager.LoadFile(fileName, "Data"), out var saved);
        UserId = saved[nameof(UserId)].Text;
        Email = saved[nameof(Email)].Text;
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
            [nameof(UserId)] = UserId,
            [nameof(Email)] = Email,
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
    }
}
