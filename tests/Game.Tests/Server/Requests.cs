using Morvane.Base;

namespace Morvane.Game.Tests;

/// <summary>Requests to the server: those that are saved in the queue, and those that were sent.</summary>
internal static class Requests
{
    public static string GetQueuePath(Pilot pilot) => $"{pilot.App.Storage.Home}/files/Requests/requests_queue.qdrz";

    public static List<RequestQueueRecord> Queued => [.. RequestQueue.Load().PendingRequests];

    /// <summary>
    /// The requests sent since the start of the game or the last command "server frames". Each consists of its name and parameters, without id, time
    /// and signature. Only works in games started by <see cref="DevTools.GamePilot"/>.
    /// </summary>
    public static IEnumerable<string> Sent => APIManager.Instance.webSocketManager.Simulation.SentMessages!.Select(Describe);

    /// <summary>The last queued request, as its name and parameters, without id, time and signature.</summary>
    public static string LastQueued => Describe(Queued[^1].request_message);

    private static string Describe(string request)
    {
        Assert.True(JsonData.TryParse(request, out var message));
        var members = message.Members.Where(member => member.Name is not ("request" or "request_id" or "request_time" or "request_signature"));
        return string.Join(" ", members.Select(member => $"{member.Name}={member.Value.Text}").Prepend(message["request"].Text));
    }
}

/// <summary>A connection on which the test plays the server.</summary>
internal sealed class TestSocket : ServerConnection
{
    public readonly List<string> SentMessages = [];

    public override void Open() => RaiseOpened();
    public override void Send(string message) => SentMessages.Add(message);
    public void Push(string message) => RaiseMessageReceived(message);

    /// <summary>Answers the last request of this name, if there is one.</summary>
    public void AnswerLast(string request)
    {
        if (SentMessages.FindLast(sent => sent.Contains($"\"request\":\"{request}\"")) is { } last && Base.JsonData.TryParse(last, out var sent))
            APIManager.MessageReceivedHandler($$"""{"response":"{{request}}","request_id":{{sent["request_id"].Text}}}""");
    }
    protected override void Disconnect() { }

    /// <summary>Replaces the game's connection by a new one, which opens at once.</summary>
    public static TestSocket Start()
    {
        var socket = new TestSocket();
        var manager = APIManager.Instance.webSocketManager = new WebSocketManager(MorvaneGame.App, () => socket);
        manager.Initialize(0, APIManager.MessageReceivedHandler, APIManager.WebSocketErrorHandler, APIManager.WebSocketCloseHandler);
        return socket;
    }
}
