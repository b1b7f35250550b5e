using System.Globalization;
using Morvane.Base;

namespace Morvane.Player;

/// <summary>
/// A message to the server: one flat JSON object, numbered, dated and signed. Its text never changes, however often it is sent.
/// </summary>
public sealed class WssRequest
{
    /// <param name="request">Its name.</param>
    /// <param name="requestId">From <see cref="Game.RequestId"/>; -1 before the login.</param>
    /// <param name="parameters">They stand in the message in this order.</param>
    public WssRequest(string request, int requestId, OrderedDictionary<string, string?>? parameters = null)
    {
        Request = request;
        RequestId = requestId;
        // Adding throws for a parameter that takes one of the names given here.
        OrderedDictionary<string, string?> members = new() { { "request", request } };
        foreach (var (key, value) in parameters ?? [])
            members.Add(key, value);
        members.Add("request_id", requestId.ToString(CultureInfo.InvariantCulture));
        members.Add("request_time", MorvaneGame.App.Clock.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture));
        members.Add("request_signature", ToSha1.Sha1Sum(Json.WriteMap(members) + MorvaneGame.Settings.Salt));
        RequestMessage = Json.WriteMap(members);
    }

    public string Request { get; }
    public int RequestId { get; }

    /// <summary>What is sent, byte for byte.</summary>
    public string RequestMessage { get; }

    /// <summary>Itself as it is stored until the server answers.</summary>
    public RequestQueueRecord QueueRecord => new() { request = Request, request_id = RequestId, request_message = RequestMessage };
}
