using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Who signed in with a provider. The tokens are protected in the file, but are read also as older files have them.</summary>
public abstract class SignInDataSO(string file, string tokenKey, string codeKey)
{
    public string UserId { get; private set; } = "";
    public string Email { get; private set; } = "";
    internal string Token { get; private set; } = "";
    internal string Code { get; private set; } = "";

    private static Secrets Secrets => MorvaneGame.App.Secrets;

    private protected void Load()
    {
        JsonData.TryParse(SaveLoadManager.LoadFile(file, "Data"), out var saved);
        (UserId, Email) = (saved[nameof(UserId)].Text, saved[nameof(Email)].Text);
        (Token, Code) = (Secrets.Read(saved[tokenKey].Text) ?? "", Secrets.Read(saved[codeKey].Text) ?? "");
    }

    /// <summary>Takes who has signed in. What the provider doesn't tell again stays.</summary>
    public void ConnectAccount(string userId, string email, string token, string code)
    {
        (UserId, Email) = (Newer(userId, UserId), Newer(email, Email));
        (Token, Code) = (Newer(token, Token), Newer(code, Code));
        Save();

        static string Newer(string told, string known) => told.Length > 0 ? told : known;
    }

    private void Save() => SaveLoadManager.SaveFile(Json.WriteMap(new OrderedDictionary<string, string?>
    {
        [nameof(UserId)] = UserId,
        [nameof(Email)] = Email,
        [tokenKey] = Protect(Token),
        [codeKey] = Protect(Code),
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
