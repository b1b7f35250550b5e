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
        var words = commandLine.Split(' ', 2);
        var argument = words.Length > 1 ? words[1].Trim() : "";
        switch (words[0])
        {
            case "on":
                Simulation.IsDisconnected = false;
                Simulation.DropsReceivedMessages = false;
                Simulation.ReceiveDelaySeconds = 0;
                break;
            case "off":
                Simulation.IsDisconnected = true;
                break;
            case "silent":
                Simulation.DropsReceivedMessages = true;
                break;
            case "slow" when float.TryParse(argument, CultureInfo.InvariantCulture, out var seconds):
                Simulation.ReceiveDelaySeconds = seconds;
                break;
            case "push" when argument.Length > 0:
                APIManager.MessageReceivedHandler(File.Exists(argument) ? File.ReadAllText(argument) : argument);
                break;
            case "frames":
                var sentMessages = Simulation.SentMessages ?? [];
                Simulation.SentMessages = [];
                return string.Join('\n', sentMessages.Select(FormatRequest));
            default:
                throw new PilotException($"There is no command server {commandLine}. Use one of {Help}");
        }
        return null;
    }

    /// <summary>Formats a request for display, without its time, signature and tokens.</summary>
    private static string FormatRequest(string message)
    {
        JsonData.TryParse(message, out var request);
        List<string> words = [request["request"].Text];
        foreach (var (name, value) in request.Members)
            if (name is not ("request" or "request_time" or "request_signature") && !name.Contains("token"))
                words.Add($"{name}={value.Text}");
        return string.Join(' ', words);
    }
}
