using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Requests whose response the player is waiting for. They aren't stored, and fail if they can't be sent now, or if there is no response in time.
public sealed partial class APIManager
{
    /// <summary>Requests that wait for a response, by id.</summary>
    private readonly Dictionary<int, ImmediateRequest> _immediateRequests = [];

    /// <param name="OnNoResponse">Called if there is no connection, or no response in time.</param>
    private sealed record ImmediateRequest(Action OnNoResponse)
    {
        /// <summary>Disables all buttons until the request has ended. Null if the buttons stay enabled.</summary>
        public ButtonLockHold? ButtonLockHold { get; init; }

        /// <summary>Called if the server answers with an error.</summary>
        public Action? OnRequestRefused { get; init; }

        /// <summary>The request to send. Null while <see cref="SendNow"/> still waits for a connection.</summary>
        public WssRequest? Request { get; init; }

        /// <summary>Called with the response. Null if an <see cref="APIModule"/> handles the response instead.</summary>
        public APIResponseReceiver? OnResponse { get; init; }

        /// <summary>Enables the buttons again, if this request has disabled them. Then calls the callback for the outcome.</summary>
        public void CompleteRequest(Action? outcomeCallback)
        {
            ButtonLockHold?.Dispose();
            outcomeCallback?.Invoke();
        }
    }

    /// <summary>Raised if a request failed because the server doesn't answer, and the player should be informed.</summary>
    public static Signal NoInternetPopupRequested { get; } = new();

    /// <summary>
    /// Sends a request immediately instead of storing it. If there is no connection, or no response in time, the request fails: see
    /// <see cref="APIModule.InternetRequiredRequest"/>.
    /// </summary>
    /// <param name="onSending">Called with the request's id before it is sent.</param>
    internal static void InternetRequiredRequestAndSend(string request, OrderedDictionary<string, string?>? parameters, float timeoutSeconds,
        Action? noInternetCallback, bool showNoInternetPopup, Action<int> onSending, Action? onRefused, bool disableCanvasInteraction)
    {
        var onNoResponse = CreateNoResponseCallback(noInternetCallback, showNoInternetPopup);
        var pending = new ImmediateRequest(onNoResponse)
        {
            OnRequestRefused = onRefused ?? noInternetCallback,
            ButtonLockHold = disableCanvasInteraction ? ButtonLock.Hold(request) : null,
        };
        Instance.App.Tasks.Run(Instance.SendNow(request, parameters, timeoutSeconds, pending, onSending));
    }

    /// <summary>
    /// Creates the callback for a missing response. The player is only informed if they are still on the same screen as when the request was sent.
    /// </summary>
    private static Action CreateNoResponseCallback(Action? noInternetCallback, bool showNoInternetPopup)
    {
        var initialState = GameManager.CurrentGameState;
        return () =>
        {
            // Check this first, as the callback may open another screen.
            var shouldInform = showNoInternetPopup && GameManager.CurrentGameState == initialState;
            noInternetCallback?.Invoke();
            if (shouldInform && Instance._apiError != E_APIError.authentication_failure)
                NoInternetPopupRequested.Raise();
        };
    }

    private IEnumerator<Wait> SendNow(string request, OrderedDictionary<string, string?>? parameters,
        float timeoutSeconds, ImmediateRequest pending, Action<int>? onSending = null)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync(connectTimeoutSeconds: timeoutSeconds));
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        if (!IsConnected)
        {
            pending.CompleteRequest(pending.OnNoResponse);
            ClosedConnectionActions();
            yield break;
        }

        var built = BuildRequest(request, parameters);
        pending = pending with { Request = built };
        onSending?.Invoke(built.RequestId);
        // Register the request now, so that it fails if the connection closes within this frame. Otherwise it would be sent on the next connection.
        _immediateRequests[built.RequestId] = pending;
        yield return Wait.NextFrame;
        if (!IsStillPending())
            yield break;
        ProcessedRequests.Add(request, built.RequestMessage, isAnswered: false);
        webSocketManager.Send(built.RequestMessage, timeoutSeconds, TimeOut);

        // Any complete message from the server cancels the connection's timeout, so this request needs its own. The request's timeout starts again with each
        // part of a long message.
        var sendTime = App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => GetSecondsWithoutData(since: sendTime) >= timeoutSeconds);
        TimeOut();

        // Also compares the request itself, as after a new login the same id can belong to another request.
        bool IsStillPending() => _immediateRequests.GetValueOrDefault(built.RequestId) == pending;

        void TimeOut()
        {
            if (!IsStillPending())
                return;
            _immediateRequests.Remove(built.RequestId);
            pending.CompleteRequest(pending.OnNoResponse);
        }
    }

    /// <summary>Ends the request to which a response belongs. Does nothing if the response belongs to a stored request, or came too late.</summary>
    private void CompleteImmediateRequest(JsonData response)
    {
        if (!_immediateRequests.Remove(response["request_id"].Int, out var pending))
            return;
        if (pending.Request is { } sent)
            ProcessedRequests.Add(sent.Request, sent.RequestMessage);
        pending.CompleteRequest(() => pending.OnResponse?.Invoke(response));
    }

    /// <summary>Ends a request that the server has answered with an error, without showing the message that there is no connection.</summary>
    private void EndRefusedRequest(int requestId)
    {
        if (_immediateRequests.Remove(requestId, out var pending))
            pending.CompleteRequest(pending.OnRequestRefused);
    }

    /// <summary>Fails all unanswered requests, because the connection is closed.</summary>
    private void FailImmediateRequests()
    {
        var requests = _immediateRequests.Values.ToArray();
        _immediateRequests.Clear();
        foreach (var pending in requests)
            pending.CompleteRequest(pending.OnNoResponse);
    }
}
