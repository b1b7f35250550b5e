using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Who signed in with a provider. The tokens are protected in the file, but are read also as older files have them.</summary>
public abstract class SignInDataSO(string file, string tokenKey, string codeKey)
{
    private const string Pending = nameof(Pending);

    private bool _isPending;

    /// <summary>Who has named himself last.</summary>
    public string UserId { get; private set; } = "";

    /// <summary>The server knows the player by it.</summary>
    public bool IsSignedIn => UserId.Length > 0 && !_isPending;

    /// <summary>The server has not said yet whose account it is.</summary>
    public bool IsPending => UserId.Length > 0 && _isPending;
    public string Email { get; private set; } = "";
    internal string Token { get; private set; } = "";
    internal string Code { get; private set; } = "";

    private static Secrets Secrets => MorvaneGame.App.Secrets;

    private protected void Load()
    {
        JsonData.TryParse(SaveLoadManager.LoadFile(file, "Data"), out var saved);
        (UserId, Email, _isPending) = (saved[nameof(UserId)].Text, saved[nameof(Email)].Text, saved[Pending].Int == 1);
        (Token, Code) = (Secrets.Read(saved[tokenKey].Text) ?? "", Secrets.Read(saved[codeKey].Text) ?? "");
    }

    /// <summary>Takes who says that he is there. What the provider doesn't tell again stays.</summary>
    public void ConnectAccount(string userId, string email, string token, string code)
    {
        (UserId, Email) = (Newer(userId, UserId), Newer(email, Email));
        (Token, Code) = (Newer(token, Token), Newer(code, Code));
        _isPending = true;
        Save();

        static string Newer(string told, string known) => told.Length > 0 ? told : known;
    }

    /// <summary>The server has linked it to the player's account.</summary>
    public void Confirm()
    {
        _isPending = false;
        Save();
    }

    private void Save() => SaveLoadManager.SaveFile(Json.WriteMap(new OrderedDictionary<string, string?>
    {
        [nameof(UserId)] = UserId,
        [nameof(Email)] = Email,
        [tokenKey] = Protect(Token),
        [codeKey] = Protect(Code),
        [Pending] = _isPending ? "1" : "0",
    }), file, "Data");

    private static string Protect(string token) => token.Length > 0 ? Secrets.Protect(token) : "";

    /// <summary>Signed out; the rest is kept for the next time.</summary>
    public void RemoveUserId()
    {
        UserId = "";
        Save();
    }

    public void DeleteData()
    {
        SaveLoadManager.DeleteFile(file, "Data");
        (UserId, Email, Token, Code) = ("", "", "", "");
    }
}
