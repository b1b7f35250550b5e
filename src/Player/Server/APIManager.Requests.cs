using Morvane.Base;
using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

// Sends requests. Those that change the player's data are stored until the server has answered them, and sent again after each login. Immediate
// requests, for whose response the player is waiting, aren't stored.
public sealed partial class APIManager
{
    /// <summary>The server answers this request with an empty response.</summary>
    internal const string HelloRequest = "hello";

    /// <summary>Request for all data of the player.</summary>
    internal const string UserReload = "user_reload";

    /// <summary>
    /// Maximum number of frames over which the stored requests are spread after a login. If there are more requests, several are sent per frame.
    /// </summary>
    private const int MaxFramesForSendingStoredRequests = 600;

    /// <summary>Seconds without data from the server after which the game stops waiting for the player's data and closes the connection.</summary>
    private const float PlayerDataTimeoutSeconds = 20;

    /// <summary>Requests that don't change the player's progress or possessions.</summary>
    private static readonly string[] _requestsNotAffectingProgress = [UserReload, "settings_update", "ab_test", "user_identifier", "level_feedback", "ad_view"];

    private RequestQueue? _queuedRequests;

    internal static RequestQueue QueuedRequests => Instance._queuedRequests ??= ReadQueue();

    /// <summary>
    /// True while the server hasn't confirmed everything that the player has won or spent. Until then, player data from the server is outdated.
    /// </summary>
    internal static bool HasUnconfirmedChanges => RegularWin.IsAnyUnreported || DailyChallengeWin.IsAnyUnreported
        || QueuedRequests.PendingRequests.Any(record => !_requestsNotAffectingProgress.Contains(record.request));

    /// <summary>Raised at the end of each login: when the player's data is processed, or if the connection was lost before that.</summary>
    public static Signal OnGameGotConnected { get; } = new();

    /// <summary>Raised if an immediate request failed because the server doesn't answer, and the player should be informed.</summary>
    public static Signal NoInternetPopupRequested { get; } = new();

    internal static WssRequest BuildRequest(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        // Make sure that the stored requests are loaded, as new ids have to continue after theirs.
        _ = QueuedRequests;
        return new WssRequest(request, RequestId.TakeNext(), parameters);
    }

    /// <summary>Sends a request immediately instead of storing it. If there is no connection, or no response in time, the request fails.</summary>
    internal static void InternetRequiredRequestAndSend(ImmediateRequest request) => Instance._immediateRequests.Send(request);

    /// <summary>
    /// Extends the timeout of a request for which the player is waiting, if the server was slow at the last login. Otherwise, players of such a server
    /// would always read that they are offline.
    /// </summary>
    internal static float ExtendTimeoutForSlowServer(float timeoutSeconds)
    {
        var expectedSeconds = Math.Min(2 * Instance._login.ResponseSeconds, SlowServerTimeoutSeconds);
        return Math.Max(timeoutSeconds, expectedSeconds);
    }

    /// <summary>Checks whether the server answers, and connects first if necessary.</summary>
    /// <param name="disableCanvasInteraction">Whether to disable all buttons during the check.</param>
    /// <param name="timeoutSeconds">Timeout in seconds. Longer on slow servers if <paramref name="showNoInternetPopup"/> is true.</param>
    public static void InternetChecker(APIResponseReceiver? connectedCallback = null, Action? noConnectedCallback = null,
        bool showNoInternetPopup = true, bool disableCanvasInteraction = true, float timeoutSeconds = 1)
    {
        Log.Breadcrumb("Sending hello to check the connection");
        // Checks without a message are made in the background, or before windows that open by themselves. Players don't expect to wait for them.
        if (showNoInternetPopup)
            timeoutSeconds = ExtendTimeoutForSlowServer(timeoutSeconds);
        Instance._immediateRequests.Send(new ImmediateRequest(HelloRequest, timeoutSeconds)
        {
            OnResponse = response =>
            {
                Log.Breadcrumb("Connected: the server has answered hello");
                connectedCallback?.Invoke(response);
            },
            OnNoResponse = () =>
            {
                Log.Breadcrumb("Not connected: the server has not answered hello");
                noConnectedCallback?.Invoke();
            },
            ShowsNoInternetPopup = showNoInternetPopup,
            DisablesButtons = disableCanvasInteraction,
        });
    }

    /// <inheritdoc cref="PlayerDataRequester.Request"/>
    internal static void RequestUserReloadIfItIsNotInTheQueue() => Instance._playerDataRequester.Request();

    public static IEnumerator<Wait> LoadQueue()
    {
        Instance._queuedRequests = ReadQueue();
        yield return Wait.NextFrame;
    }

    private static RequestQueue ReadQueue()
    {
        var queue = RequestQueue.Load();
        Log.Breadcrumb($"[APIManager][LoadQueue] Loaded {queue.PendingRequests.Count} requests. " +
            $"Requests file size {SaveLoadManager.FileSize(RequestQueue.QUEUE_FILE_NAME, RequestQueue.Folder)}");
        SetNextRequestId(queue);
        return queue;
    }

    /// <summary>Sets the id of the next request to one more than the highest id in the queue.</summary>
    private static void SetNextRequestId(RequestQueue queue)
    {
        var highestId = queue.PendingRequests.LastOrDefault()?.request_id ?? 0;
        RequestId.Reset(highestId + 1);
    }

    /// <summary>Stores a request, and sends it as soon as there is a connection.</summary>
    public static void QueueRequestAndSend(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        var built = BuildRequest(request, parameters);
        EnqueueRequest(built.QueueRecord);
        Instance.App.Tasks.Run(Instance.SendQueued(built));
    }

    private IEnumerator<Wait> SendQueued(WssRequest request)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync());
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        // The request may have been sent and answered already, as all stored requests are sent after the login.
        if (IsConnected && QueuedRequests.Contains(request.RequestId))
            webSocketManager.Send(request.RequestMessage, SlowServerTimeoutSeconds);
    }

    /// <summary>Whether an unanswered request with this name is stored.</summary>
    public static bool IsQueued(string request) => QueuedRequests.PendingRequests.Any(record => record.request == request);

    /// <summary>
    /// The messages of all unanswered stored requests with this name. The server answers in order, so any response that arrives before theirs doesn't
    /// include what they report.
    /// </summary>
    internal static IEnumerable<JsonData> GetQueued(string request)
    {
        foreach (var record in QueuedRequests.PendingRequests)
            if (record.request == request && JsonData.TryParse(record.request_message, out var message))
                yield return message;
    }

    public static void EnqueueRequest(RequestQueueRecord record)
    {
        Trace($"[APIManager][Queue][EnqueingRequest] {record.request_id} {record.request}");
        QueuedRequests.Add(record);
    }

    /// <returns>The name of the request; empty if no request with this id was stored.</returns>
    public static string DequeueRequest(int requestId)
    {
        var record = QueuedRequests.Remove(requestId);
        if (record is null)
            return "";
        Trace($"[APIManager][Queue][DequeingRequest] {requestId} {record.request}");
        Instance.ProcessedRequests.Add(record.request, record.request_message);
        return record.request;
    }

    /// <summary>Deletes all stored requests when the game changes to another account. Otherwise, they would be sent for the new account.</summary>
    public static void DeleteQueue()
    {
        QueuedRequests.Clear();
        ProcessedRequests.Clear();
    }

    /// <inheritdoc cref="RequestQueue.RestoreFor"/>
    public static void RestoreQueue(string userId)
    {
        QueuedRequests.RestoreFor(userId);
        ProcessedRequests.Clear();
    }

    /// <summary>
    /// Called after each login. Sends the stored requests in the order in which they were created. Then requests the player's data, which includes the
    /// effects of these requests, and waits for it.
    /// </summary>
    internal IEnumerator<Wait> InternalQueueProcessing()
    {
        Log.Breadcrumb($"Processing {QueuedRequests.PendingRequests.Count} pending requests...");
        RemoveUselessRequests();
        SetNextRequestId(QueuedRequests);
        EnqueueRequest(PlayerDataRequester.CreateRequest().QueueRecord);

        var lostMessages = ProcessedRequests.StartResending();
        string[] messages = [.. lostMessages, .. QueuedRequests.PendingRequests.Select(static record => record.request_message)];
        var messagesPerFrame = 1 + messages.Length / MaxFramesForSendingStoredRequests;
        foreach (var chunk in messages.Chunk(messagesPerFrame))
        {
            foreach (var message in chunk)
                webSocketManager.Send(Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message), SlowServerTimeoutSeconds);
            yield return Wait.NextFrame;
        }

        var sendTime = App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => !IsConnected || playerUpdated
            || GetSecondsWithoutData(since: sendTime) > PlayerDataTimeoutSeconds);
        if (IsConnected && !playerUpdated)
            CloseConnection();
        OnGameGotConnected.Raise();
    }

    /// <summary>Seconds since the given time, or since the server has last sent something if that is later.</summary>
    /// <param name="since">A value of <see cref="Clock.ElapsedSeconds"/>.</param>
    private double GetSecondsWithoutData(double since) => webSocketManager.GetSecondsWithoutData(since: Math.Max(since, _lastMessageTime));

    /// <summary>
    /// Removes earlier requests for the player's data, as a new one follows. Also removes malformed messages, otherwise the server would close the
    /// connection each time.
    /// </summary>
    private static void RemoveUselessRequests()
    {
        foreach (var record in QueuedRequests.PendingRequests.ToArray())
            if (record.request == UserReload || !Envelope.IsWellFormed(record.request_message))
                // This also logs the request as if it had been answered, because the server may have processed it before the connection was lost.
                DequeueRequest(record.request_id);
    }
}
