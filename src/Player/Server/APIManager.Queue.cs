using Morvane.Engine;

namespace Morvane.Player;

// Requests that change the player's data are stored until the server has answered them.
public sealed partial class APIManager
{
    private RequestQueue? _queuedRequests;

    internal static RequestQueue QueuedRequests => Instance._queuedRequests ??= ReadQueue();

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
    private static void SetNextRequestId(RequestQueue queue) => RequestId.Reset((queue.PendingRequests.LastOrDefault()?.request_id ?? 0) + 1);

    public static void EnqueueRequest(RequestQueueRecord record)
    {
        Trace($"[APIManager][Queue][EnqueingRequest] {record.request_id} {record.request}");
        QueuedRequests.Add(record);
    }

    /// <returns>The name of the request; empty if no request with this id was stored.</returns>
    public static string DequeueRequest(int requestId)
    {
        if (QueuedRequests.Remove(requestId) is not { } record)
            return "";
        Trace($"[APIManager][Queue][DequeingRequest] {requestId} {record.request}");
        ProcessedRequests.Add(record.request, record.request_message);
        return record.request;
    }

    /// <summary>Whether an unanswered request with this name is stored.</summary>
    public static bool IsQueued(string request) => QueuedRequests.PendingRequests.Any(record => record.request == request);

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
}
