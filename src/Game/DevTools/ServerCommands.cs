using System.Globalization;
using Morvane.Base;

namespace Morvane.Game.DevTools;

/// <summary>Pilot commands that simulate a bad connection, inject messages from the server, and list sent requests.</summary>
internal static class ServerCommands
{
    public const string Help = "on, off, silent, slow SECONDS, push JSON (or a file with JSON), frames (lists the requests since the last call)";

    private static LineTrial Trial => APIManager.Instance.webSocketManager.Trial;

    public static string? Do(string words)
    {
        var (command, rest) = words.IndexOf(' ') is > 0 and var space ? (words[..space], words[(space + 1)..].Trim()) : (words, "");
        switch (command)
        {
            case "on": (Trial.IsCut, Trial.IsSilent, Trial.Delay) = (false, false, 0); break;
            case "off": Trial.IsCut = true; break;
            case "silent": Trial.IsSilent = true; break;
            case "slow" when float.TryParse(rest, CultureInfo.InvariantCulture, out var seconds): Trial.Delay = seconds; break;
            case "push" when rest.Length > 0:
                APIManager.MessageReceivedHandler(File.Exists(rest) ? File.ReadAllText(rest) : rest);
                break;
            case "frames":
                var sent = Trial.Sent ?? [];
                Trial.Sent = [];
                return string.Join('\n', sent.Select(Tell));
            default: throw new PilotException($"There is no command server {words}. Use one of {Help}");
        }
        return null;
    }

    /// <summary>Formats a request for display, without its time, signature and tokens.</summary>
    private static string Tell(string message)
    {
        JsonData.TryParse(message, out var request);
        return string.Join(' ', request.Members.Where(member =>
            member.Name is not ("request" or "request_time" or "request_signature") && !member.Name.Contains("token"))
            .Select(member => $"{member.Name}={member.Value.Text}").Prepend(request["request"].Text));
    }
}
