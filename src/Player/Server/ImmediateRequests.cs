using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Sends each <see cref="ImmediateRequest"/>, and ends it when the server answers, or doesn't answer in time.</summary>
internal sealed class ImmediateRequests(App app, APIManager api)
{
    /// <summary>Requests that wait for a response, by id, each with the message that was sent.</summary>
    private readonly Dictionary<int, (ImmediateRequest Request, string Message)> _pendingRequests = [];

    public void Send(ImmediateRequest request)
    {
        request.Start();
        app.Tasks.Run(C_Send(request));
    }

    private IEnumerator<Wait> C_Send(ImmediateRequest request)
    {
        if (!APIManager.IsConnected)
            yield return Wait.For(APIManager.InitializeAsync(connectTimeoutSeconds: request.TimeoutSeconds));
        yield return Wait.Until(static () => !APIManager.IsConnected || APIManager.playerUpdated || APIManager.IsLoginSlow);
        // The connection is still open and the login continues, so only this request fails.
        if (APIManager.IsLoginSlow)
        {
            request.EndWithoutResponse();
            yield break;
        }
        if (!APIManager.IsConnected)
        {
            request.EndWithoutResponse();
            // Also remove the receiver of this request, and inform the listeners that there is no connection.
            api.ClosedConnectionActions();
            yield break;
        }

        var built = APIManager.BuildRequest(request.Name, request.Parameters);
        var id = built.RequestId;
        request.OnSending?.Invoke(id);
        // Register the request now, so that it fails if the connection closes within this frame. Otherwise it would be sent on the next connection.
        _pendingRequests[id] = (request, built.RequestMessage);
        yield return Wait.NextFrame;
        if (!IsStillPending())
            yield break;
        api.ProcessedRequests.Add(request.Name, built.RequestMessage, isAnswered: false);
        // Don't close the connection to a slow server, or while another request may still wait for its response.
        var maxTimeoutSeconds = _pendingRequests.Values.Max(static pending => pending.Request.TimeoutSeconds);
        api.webSocketManager.Send(built.RequestMessage, APIManager.ExtendTimeoutForSlowServer(maxTimeoutSeconds), TimeOut);

        // Any complete message from the server cancels the connection's timeout, so this request needs its own. The request's timeout starts again with
        // each part of a long message.
        var sendTime = app.Clock.ElapsedSeconds;
        yield return Wait.Until(() => api.webSocketManager.GetSecondsWithoutData(since: sendTime) >= request.TimeoutSeconds);
        TimeOut();

        // Also compares the request itself, as after a new login the same id can belong to another request.
        bool IsStillPending() => _pendingRequests.GetValueOrDefault(id).Request == request;

        void TimeOut()
        {
            if (!IsStillPending())
                return;
            _pendingRequests.Remove(id);
            request.EndWithoutResponse();
        }
    }

    /// <summary>Ends the request to which a response belongs. Does nothing if the response belongs to a stored request, or came too late.</summary>
    public void HandleResponse(JsonData response)
    {
        if (!_pendingRequests.Remove(response["request_id"].Int, out var pending))
            return;
        api.ProcessedRequests.Add(pending.Request.Name, pending.Message);
        pending.Request.EndWithResponse(response);
    }

    /// <summary>Ends a request that the server has answered with an error, without showing the message that there is no connection.</summary>
    public void HandleError(int requestId)
    {
        if (_pendingRequests.Remove(requestId, out var pending))
            pending.Request.EndRefused();
    }

    /// <summary>Fails all unanswered requests, because the connection is closed.</summary>
    public void FailAll()
    {
        var requests = _pendingRequests.Values.ToArray();
        _pendingRequests.Clear();
        foreach (var (request, _) in requests)
            request.EndWithoutResponse();
    }

    /// <summary>Removes all unanswered requests without calling their callbacks.</summary>
    public void Discard() => _pendingRequests.Clear();
}
