using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Tokens of sign-in providers in files: protected, but read also as older files have them.</summary>
internal static class ProviderTokens
{
    private static Secrets Secrets => MorvaneGame.App.Secrets;

    public static string Protect(string token) => token.Length > 0 ? Secrets.Protect(token) : "";

    /// <summary>Empty if the key is lost.</summary>
    public static string Read(string saved) =>
        !Engine.Secrets.IsProtected(saved) ? saved : Secrets.TryUnprotect(saved, out var token) ? token : "";
}
