using Morvane.Base;
using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

// Sends requests. Some are stored until the server has answered them. All others fail if they can't be sent now.
public sealed partial class APIManager
{
    internal const string UserReload = "user_reload";

    /// <summary>
    /// Maximum number of frames over which the stored requests are spread after a login. If there are more requests, several are sent per frame.
    /// </summary>
    private const int MaxFramesForSendingStoredRequests = 600;

    /// <summary>Seconds without data from the server after which the game stops waiting for the player's data and closes the connection.</summary>
    private const float PlayerDataTimeoutSeconds = 20;

    /// <summary>Requests that wait for a response, by id. They aren't stored on disk.</summary>
    private readonly Dictionary<int, PendingRequest> _pendingRequests = [];

    /// <param name="OnNoResponse">Called if there is no connection, or no response in time.</param>
    private sealed record PendingRequest(Action OnNoResponse)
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

    /// <summary>
    /// One or two signatures, separated by a space. The server sends them at the login. The first identifies the last request that the server has
    /// processed for this player, not counting stored requests that were sent right after a login. If such requests have followed, the second signature
    /// identifies the last of them. They don't replace the first signature, as they may be repetitions. Empty if there was no request; null if the
    /// server doesn't report signatures.
    /// </summary>
    private string? _lastProcessedSignaturesText;

    /// <summary>Whether the server reports which requests it has processed last. False for the built-in server, and for older remote ones.</summary>
    internal static bool ServerReportsProcessedRequests => Instance._lastProcessedSignaturesText is not null;

    /// <summary>
    /// Signature of the last request that the server has processed, not counting stored requests that were sent right after a login. Empty if there is
    /// none.
    /// </summary>
    internal static string LastProcessedRequestSignature => Instance._lastProcessedSignaturesText?.Split(' ')[0] ?? "";

    /// <summary>
    /// True while the game repeats requests that the server has lost, see <see cref="ProcessedRequests"/>. Their responses are ignored, as the game has
    /// already handled them. The response to a final <see cref="HelloRequest"/> marks the end.
    /// </summary>
    private bool _isResending;

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> when the last message from the server was received.</summary>
    private double _lastMessageTime;

    /// <summary>Raised at the end of each login: when the player's data is processed, or if the connection was lost before that.</summary>
    public static Signal OnGameGotConnected { get; } = new();

    /// <summary>Raised if a request failed because the server doesn't answer, and the player should be informed.</summary>
    public static Signal NoInternetPopupRequested { get; } = new();

    /// <summary>Stores a request, and sends it as soon as there is a connection.</summary>
    public static void QueueRequestAndSend(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        var built = BuildRequest(request, parameters);
        EnqueueRequest(built.QueueRecord);
        Instance.App.Tasks.Run(SendQueued(built));
    }

    private static IEnumerator<Wait> SendQueued(WssRequest request)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync());
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        // The request may have been sent and answered already, as all stored requests are sent after the login.
        if (IsConnected && QueuedRequests.Contains(request.RequestId))
            Instance.webSocketManager.Send(request.RequestMessage);
    }

    /// <summary>
    /// Sends a request immediately instead of storing it. If there is no connection, or no response in time, the request fails: see
    /// <see cref="APIModule.InternetRequiredRequest"/>.
    /// </summary>
    /// <param name="onSending">Called with the request's id before it is sent.</param>
    internal static void InternetRequiredRequestAndSend(string request, OrderedDictionary<string, string?>? parameters, float timeoutSeconds,
        Action? noInternetCallback, bool showNoInternetPopup, Action<int> onSending, Action? onRefused, bool disableCanvasInteraction) =>
        Instance.App.Tasks.Run(Instance.SendNow(request, parameters, timeoutSeconds,
            new(CreateNoResponseCallback(noInternetCallback, showNoInternetPopup))
            {
                OnRequestRefused = onRefused ?? noInternetCallback,
                ButtonLockHold = disableCanvasInteraction ? ButtonLock.Hold(request) : null,
            }, onSending));

    private IEnumerator<Wait> SendNow(string request, OrderedDictionary<string, string?>? parameters,
        float timeoutSeconds, PendingRequest pending, Action<int>? onSending = null)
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
        _pendingRequests[built.RequestId] = pending;
        yield return Wait.NextFrame;
        if (_pendingRequests.GetValueOrDefault(built.RequestId) != pending)
            yield break;
        ProcessedRequests.Add(request, built.RequestMessage, isAnswered: false);
        webSocketManager.Send(built.RequestMessage, timeoutSeconds, TimeOut);
        // Any complete message from the server cancels the connection's timeout, so this request needs its own. The request's timeout starts again with each
        // part of a long message.
        var sent = App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => App.Clock.ElapsedSeconds - Math.Max(sent, webSocketManager.LastActivityTime) >= timeoutSeconds);
        TimeOut();

        void TimeOut()
        {
            // After a new login the same id can belong to another request.
            if (_pendingRequests.GetValueOrDefault(built.RequestId) == pending && _pendingRequests.Remove(built.RequestId))
                pending.CompleteRequest(pending.OnNoResponse);
        }
    }

    private void CompletePendingRequest(JsonData response)
    {
        if (!_pendingRequests.Remove(response["request_id"].Int, out var pending))
            return;
        if (pending.Request is { } sent)
            ProcessedRequests.Add(sent.Request, sent.RequestMessage);
        pending.CompleteRequest(() => pending.OnResponse?.Invoke(response));
    }

    /// <summary>Ends a request that the server has answered with an error, without showing the message that there is no connection.</summary>
    private void EndRefusedRequest(int requestId)
    {
        if (_pendingRequests.Remove(requestId, out var pending))
            pending.CompleteRequest(pending.OnRequestRefused);
    }

    /// <summary>Fails all unanswered requests, because the connection is closed.</summary>
    private void FailPendingRequests()
    {
        var requests = _pendingRequests.Values.ToArray();
        _pendingRequests.Clear();
        foreach (var pending in requests)
            pending.CompleteRequest(pending.OnNoResponse);
    }

    /// <summary>
    /// Creates the callback for a missing response. The player is only informed if they are still on the same screen as when the request was sent.
    /// </summary>
    private static Action CreateNoResponseCallback(Action? noInternetCallback, bool showNoInternetPopup)
    {
        var initialState = GameManager.CurrentGameState;
        return () =>
        {
            var shouldInform = showNoInternetPopup && GameManager.CurrentGameState == initialState;
            noInternetCallback?.Invoke();
            if (shouldInform && Instance._apiError != E_APIError.authentication_failure)
                NoInternetPopupRequested.Raise();
        };
    }

    private static WssRequest BuildRequest(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        // Make sure that the stored requests are loaded, as new ids have to continue after theirs.
        _ = QueuedRequests;
        return new WssRequest(request, RequestId.Id, parameters);
    }

    /// <summary>
    /// Creates the request for the player's data. The server only lists the won levels if its totals differ from those in the request.
    /// </summary>
    private static WssRequest BuildUserReloadRequest()
    {
        var levels = 0;
        var stars = 0;
        foreach (var (_, won) in Progress.WonLevels)
            (levels, stars) = (levels + 1, stars + won);
        return BuildRequest(UserReload, levels == 0 ? null : new() { ["levels"] = $"{levels}", ["stars"] = $"{stars}" });
    }

    /// <summary>
    /// Called after each login. Sends the stored requests in the order in which they were created. Then requests the player's data, which includes the
    /// effects of these requests.
    /// </summary>
    internal static IEnumerator<Wait> InternalQueueProcessing()
    {
        Log.Breadcrumb($"Processing {QueuedRequests.PendingRequests.Count} pending requests...");
        // Remove earlier requests for the player's data, as a new one follows. Also remove malformed messages, otherwise the server would close the
        // connection each time.
        foreach (var old in QueuedRequests.PendingRequests
            .Where(record => record.request == UserReload || !Envelope.IsWellFormed(record.request_message)).ToArray())
            DequeueRequest(old.request_id);
        SetNextRequestId(QueuedRequests);
        EnqueueRequest(BuildUserReloadRequest().QueueRecord);

        var messagesToResend = Instance._lastProcessedSignaturesText is { } last ? ProcessedRequests.GetMessagesToResend(last) : [];
        Instance._isResending = messagesToResend.Count > 0;
        if (Instance._isResending)
            messagesToResend.Add(BuildRequest(HelloRequest).RequestMessage);
        string[] stored = [.. messagesToResend, .. QueuedRequests.PendingRequests.Select(static record => record.request_message)];
        foreach (var chunk in stored.Chunk(1 + stored.Length / MaxFramesForSendingStoredRequests))
        {
            foreach (var message in chunk)
                Instance.webSocketManager.Send(Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message));
            yield return Wait.NextFrame;
        }
        Instance._lastMessageTime = Instance.App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => !IsConnected || playerUpdated
            || Instance.App.Clock.ElapsedSeconds - Math.Max(Instance._lastMessageTime, Instance.webSocketManager.LastActivityTime) > PlayerDataTimeoutSeconds);
        if (IsConnected && !playerUpdated)
            CloseConnection();
        OnGameGotConnected.Raise();
    }
}
