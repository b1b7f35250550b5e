using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// A message to the server: a flat JSON object with an id, a time and a signature. The message stays the same if it is sent again, but is signed anew
/// if the salt in the settings has changed.
/// </summary>
public sealed class WssRequest
{
    /// <param name="request">Name of the request.</param>
    /// <param name="requestId">Id from <see cref="Player.RequestId"/>; -1 for requests that are part of the login.</param>
    /// <param name="parameters">Parameters, written to the message in this order.</param>
    public WssRequest(string request, int requestId, OrderedDictionary<string, string?>? parameters = null)
    {
        Request = request;
        RequestId = requestId;
        RequestMessage = Envelope.CreateMessage(request, requestId, parameters ?? [], MorvaneGame.App.Clock.Now, MorvaneGame.Settings.Salt);
    }

    public string Request { get; }
    public int RequestId { get; }

    /// <summary>The JSON text that is sent.</summary>
    public string RequestMessage { get; }

    /// <summary>The form in which the request is stored until the server answers.</summary>
    public RequestQueueRecord QueueRecord => new() { request = Request, request_id = RequestId, request_message = RequestMessage };
}
