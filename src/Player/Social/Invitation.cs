using System.Collections.Specialized;
using System.Text.RegularExpressions;
using System.Web;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Player;

/// <summary>What became of an invitation that the player has followed. The names are the server's.</summary>
public enum E_InvitationAnswer { none, accepted, unknown, already, own_computer }

/// <summary>The code by which a friend invites, in all that a player may be sent.</summary>
public static partial class Invitation
{
    private sealed record Passthrough(string? friend_code = null);

    /// <summary>The server has a page for each code.</summary>
    public static string LinkTo(string server, string code) => $"{server}/invitation/{code}";

    /// <param name="text">A link, a message with one, or a code alone, as somebody may paste it.</param>
    public static string? CodeIn(string text)
    {
        var words = text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
        return words.Select(CodeOf).FirstOrDefault(static code => code is not null)
            ?? (words is [var alone] && Invitations.IsCode(alone.ToUpperInvariant()) ? alone.ToUpperInvariant() : null);
    }

    /// <returns>None for what is no invitation: any web page can start the game with a link.</returns>
    public static string? CodeOf(string link)
    {
        var code = link.IndexOf('?') is >= 0 and var question ? CodeIn(HttpUtility.ParseQueryString(link[question..])) : null;
        if (string.IsNullOrWhiteSpace(code))
            code = Page().Match(link).Groups[1].Value;
        return Invitations.IsCode(code) ? code : null;
    }

    /// <summary>What a short link passes through says all that there is to say; a long one says it by itself.</summary>
    private static string? CodeIn(NameValueCollection link) => link["passthrough"] is { Length: > 0 } passed
        ? Json.TryRead<Passthrough>(passed, out var told) ? told.friend_code : null
        : link["friend_code"];

    [GeneratedRegex("/invitation/([A-Z0-9]+)")]
    private static partial Regex Page();
}
