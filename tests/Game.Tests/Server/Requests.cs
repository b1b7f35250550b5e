using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game.Tests;

/// <summary>What waits for the server, as its file tells it.</summary>
internal static class Requests
{
    public static string File(Pilot pilot) => $"{pilot.App.Storage.Home}/files/Requests/requests_queue.qdrz";

    public static List<RequestQueueRecord> Stored => [.. RequestQueue.Load().Waiting];

    /// <summary>The last one: its name, and what it says beside number, time and signature.</summary>
    public static string Last
    {
        get
        {
            var last = Stored[^1];
            Assert.True(Data.TryParse(last.request_message, out var message));
            var members = message.Members.Where(member => member.Name is not ("request" or "request_id" or "request_time" or "request_signature"));
            return string.Join(" ", members.Select(member => $"{member.Name}={member.Value.Text}").Prepend(last.request));
        }
    }
}

/// <summary>A server that a test plays.</summary>
internal sealed class TestSocket : WebSocketManager
{
    private readonly List<Action?> _timeOuts = [];

    public readonly List<string> Sent = [];
    public override bool IsOpen => true;

    public override void Send(string message, float toleranceTime = 3, Action? timeOutCallback = null)
    {
        Sent.Add(message);
        _timeOuts.Add(timeOutCallback);
        base.Send(message, toleranceTime, timeOutCallback);
    }

    public static TestSocket Open() => (TestSocket)(APIManager.Instance.webSocketManager = new TestSocket());
}
