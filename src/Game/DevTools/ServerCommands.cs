using System.Globalization;
using Morvane.Base;

namespace Morvane.Game.DevTools;

/// <summary>Pilot commands that simulate a bad connection, inject messages from the server, and list sent requests.</summary>
internal static class ServerCommands
{
    public const string Help = "on, off, silent, slow SECONDS, push JSON (or a file with JSON), frames (lists the requests since the last call)";

    private static ConnectionSimulation Simulation => APIManager.Instance.webSocketManager.Simulation;

    public static string? Execute(string commandLine)
    {
        var (command, rest) = commandLine.IndexOf(' ') is > 0 and var spaceIndex
            ? (commandLine[..spaceIndex], commandLine[(spaceIndex + 1)..].Trim()) : (commandLine, "");
        switch (command)
        {
            case "on": Simulation.IsDisconnected = false;
            Simulation.DropsReceivedMessages = false;
            Simulation.ReceiveDelaySeconds = 0; break;
            case "off": Simulation.IsDisconnected = true; break;
            case "silent": Simulation.DropsReceivedMessages = true; break;
            case "slow" when float.TryParse(rest, CultureInfo.InvariantCulture, out var seconds): Simulation.ReceiveDelaySeconds = seconds; break;
            case "push" when rest.Length > 0:
                APIManager.MessageReceivedHandler(File.Exists(rest) ? File.ReadAllText(rest) : rest);
                break;
            case "frames":
                var sentMessages = Simulation.SentMessages ?? [];
                Simulation.SentMessages = [];
                return string.Join('\n', sentMessages.Select(FormatRequest));
            default: throw new PilotException($"There is no command server {commandLine}. Use one of {Help}");
        }
        return null;
    }

    /// <summary>Formats a request for display, without its time, signature and tokens.</summary>
    private static string FormatRequest(string message)
    {
        JsonData.TryParse(message, out var request);
        return string.Join(' ', request.Members.Where(member =>
            member.Name is not ("request" or "request_time" or "request_signature") && !member.Name.Contains("token"))
            .Select(member => $"{member.Name}={member.Value.Text}").Prepend(request["request"].Text));
    }
}
