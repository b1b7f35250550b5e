using System.Collections.Specialized;
using System.Text.RegularExpressions;
using System.Web;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Player;

/// <summary>Result of using an invitation. The server uses the same names, so they must not change.</summary>
public enum E_InvitationResult { none, accepted, unknown, already, own_computer }

/// <summary>Finds the friend code in an invitation, in any form in which players may receive it.</summary>
public static partial class Invitation
{
    /// <summary>JSON in the parameter "passthrough" of an invitation link.</summary>
    private sealed record Passthrough(string? friend_code = null);

    /// <summary>Address of the server's page for a friend code.</summary>
    public static string CreateLink(string server, string code) => $"{server}/invitation/{code}";

    /// <param name="text">Text that the player has pasted: a link, a message with a link, or only the code.</param>
    public static string? FindCode(string text)
    {
        var words = text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        return words.Select(ParseCode).FirstOrDefault(static code => code is not null)
            ?? (words is [var singleWord] && Invitations.IsFriendCode(singleWord.ToUpperInvariant()) ? singleWord.ToUpperInvariant() : null);
    }

    /// <returns>
    /// The friend code; null if the link isn't an invitation. Don't trust the code, as any web page can start the game with a link.
    /// </returns>
    public static string? ParseCode(string link)
    {
        var code = link.IndexOf('?') is >= 0 and var queryStart ? FindCode(HttpUtility.ParseQueryString(link[queryStart..])) : null;
        if (string.IsNullOrWhiteSpace(code))
            code = InvitationPathPattern().Match(link).Groups[1].Value;
        return Invitations.IsFriendCode(code) ? code : null;
    }

    /// <summary>Finds the friend code in the parameters of a link: either as JSON in "passthrough", or directly in "friend_code".</summary>
    private static string? FindCode(NameValueCollection query) => query["passthrough"] is { Length: > 0 } passed
        ? Json.TryRead<Passthrough>(passed, out var parsed) ? parsed.friend_code : null
        : query["friend_code"];

    [GeneratedRegex("/invitation/([A-Z0-9]+)")]
    private static partial Regex InvitationPathPattern();
}
