using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

// Requests that change the player's data. They are stored until the server has answered them, and sent again after each login.
public sealed partial class APIManager
{
    /// <summary>
    /// Maximum number of frames over which the stored requests are spread after a login. If there are more requests, several are sent per frame.
    /// </summary>
    private const int MaxFramesForSendingStoredRequests = 600;

    /// <summary>Seconds without data from the server after which the game stops waiting for the player's data and closes the connection.</summary>
    private const float PlayerDataTimeoutSeconds = 20;

    private RequestQueue? _queuedRequests;

    /// <summary>
    /// One or two signatures, separated by a space. The server sends them at the login. The first identifies the last request that the server has
    /// processed for this player, not counting stored requests that were sent right after a login. If such requests have followed, the second signature
    /// identifies the last of them. They don't replace the first signature, as they may be repetitions. Empty if there was no request; null if the
    /// server doesn't report signatures.
    /// </summary>
    private string? _lastProcessedSignaturesText;

    /// <summary>
    /// True while the game repeats requests that the server has lost, see <see cref="ProcessedRequests"/>. Their responses are ignored, as the game has
    /// already handled them. The response to a final <see cref="HelloRequest"/> marks the end.
    /// </summary>
    private bool _isResending;

    internal static RequestQueue QueuedRequests => Instance._queuedRequests ??= ReadQueue();

    /// <summary>Whether the server reports which requests it has processed last. False for the built-in server, and for older remote ones.</summary>
    internal static bool ServerReportsProcessedRequests => Instance._lastProcessedSignaturesText is not null;

    /// <summary>
    /// Signature of the last request that the server has processed, not counting stored requests that were sent right after a login. Empty if there is
    /// none.
    /// </summary>
    internal static string LastProcessedRequestSignature => Instance._lastProcessedSignaturesText?.Split(' ')[0] ?? "";

    /// <summary>Raised at the end of each login: when the player's data is processed, or if the connection was lost before that.</summary>
    public static Signal OnGameGotConnected { get; } = new();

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
        Instance.App.Tasks.Run(SendQueued(built));
    }

    private static WssRequest BuildRequest(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        // Make sure that the stored requests are loaded, as new ids have to continue after theirs.
        _ = QueuedRequests;
        return new WssRequest(request, RequestId.Id, parameters);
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

    /// <summary>Whether an unanswered request with this name is stored.</summary>
    public static bool IsQueued(string request) => QueuedRequests.PendingRequests.Any(record => record.request == request);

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
        ProcessedRequests.Add(record.request, record.request_message);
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
    internal static IEnumerator<Wait> InternalQueueProcessing()
    {
        Log.Breadcrumb($"Processing {QueuedRequests.PendingRequests.Count} pending requests...");
        RemoveUselessRequests();
        SetNextRequestId(QueuedRequests);
        EnqueueRequest(BuildUserReloadRequest().QueueRecord);

        var lostMessages = StartResending();
        string[] messages = [.. lostMessages, .. QueuedRequests.PendingRequests.Select(static record => record.request_message)];
        var messagesPerFrame = 1 + messages.Length / MaxFramesForSendingStoredRequests;
        foreach (var chunk in messages.Chunk(messagesPerFrame))
        {
            foreach (var message in chunk)
                Instance.webSocketManager.Send(Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message));
            yield return Wait.NextFrame;
        }

        Instance._lastMessageTime = Instance.App.Clock.ElapsedSeconds;
        yield return Wait.Until(() => !IsConnected || playerUpdated
            || Instance.GetSecondsWithoutData(since: Instance._lastMessageTime) > PlayerDataTimeoutSeconds);
        if (IsConnected && !playerUpdated)
            CloseConnection();
        OnGameGotConnected.Raise();
    }

    /// <summary>
    /// Removes earlier requests for the player's data, as a new one follows. Also removes malformed messages, otherwise the server would close the
    /// connection each time.
    /// </summary>
    private static void RemoveUselessRequests()
    {
        foreach (var record in QueuedRequests.PendingRequests.ToArray())
            if (record.request == UserReload || !Envelope.IsWellFormed(record.request_message))
                DequeueRequest(record.request_id);
    }

    /// <summary>Returns the messages that the server has lost. If there are any, their responses are ignored from now on.</summary>
    private static List<string> StartResending()
    {
        var signatures = Instance._lastProcessedSignaturesText;
        var messages = signatures is null ? [] : ProcessedRequests.GetMessagesToResend(signatures);
        Instance._isResending = messages.Count > 0;
        if (Instance._isResending)
            messages.Add(BuildRequest(HelloRequest).RequestMessage);
        return messages;
    }
}
