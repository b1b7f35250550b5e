using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// A message to the server: one flat JSON object, numbered, dated and signed. Its text never changes, however often it is sent.
/// </summary>
public sealed class WssRequest
{
    /// <param name="request">Its name.</param>
    /// <param name="requestId">From <see cref="Player.RequestId"/>; -1 before the login.</param>
    /// <param name="parameters">They stand in the message in this order.</param>
    public WssRequest(string request, int requestId, OrderedDictionary<string, string?>? parameters = null)
    {
        Request = request;
        RequestId = requestId;
        RequestMessage = Envelope.Write(request, requestId, parameters ?? [], MorvaneGame.App.Clock.Now, MorvaneGame.Settings.Salt);
    }

    public string Request { get; }
    public int RequestId { get; }

    /// <summary>What is sent, byte for byte.</summary>
    public string RequestMessage { get; }

    /// <summary>Itself as it is stored until the server answers.</summary>
    public RequestQueueRecord QueueRecord => new() { request = Request, request_id = RequestId, request_message = RequestMessage };
}
