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
        var codeFromLink = words.Select(ParseCode).FirstOrDefault(static code => code is not null);
        if (codeFromLink is not null || words.Length != 1)
            return codeFromLink;
        // A single word may be the code itself, also in lower case.
        var word = words[0].ToUpperInvariant();
        return FriendCode.IsValid(word) ? word : null;
    }

    /// <summary>Finds the friend code in the parameters or in the path of a link.</summary>
    /// <returns>
    /// The friend code; null if the link isn't an invitation. Don't trust the code, as any web page can start the game with a link.
    /// </returns>
    public static string? ParseCode(string link)
    {
        var queryStart = link.IndexOf('?');
        var code = queryStart < 0 ? null : FindCode(HttpUtility.ParseQueryString(link[queryStart..]));
        if (string.IsNullOrWhiteSpace(code))
            code = InvitationPathPattern().Match(link).Groups[1].Value;
        return FriendCode.IsValid(code) ? code : null;
    }

    /// <summary>Finds the friend code in the parameters of a link: either as JSON in "passthrough", or directly in "friend_code".</summary>
    private static string? FindCode(NameValueCollection query)
    {
        var json = query["passthrough"];
        if (string.IsNullOrEmpty(json))
            return query["friend_code"];
        return Json.TryRead<Passthrough>(json, out var passthrough) ? passthrough.friend_code : null;
    }

    [GeneratedRegex("/invitation/([A-Z0-9]+)")]
    private static partial Regex InvitationPathPattern();
}
