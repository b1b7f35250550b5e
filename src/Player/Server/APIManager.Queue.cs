using Morvane.Engine;

namespace Morvane.Player;

// The requests that change what the server knows of the player are kept until it has answered.
public sealed partial class APIManager
{
    private RequestQueue? _queuedRequests;

    internal static RequestQueue QueuedRequests => Instance._queuedRequests ??= ReadQueue();

    public static IEnumerator<Wait> LoadQueue()
    {
        Instance._queuedRequests = ReadQueue();
        yield return Wait.Frame;
    }

    private static RequestQueue ReadQueue()
    {
        var queue = RequestQueue.Load();
        Log.Breadcrumb($"[APIManager][LoadQueue] Successfuly loaded requests {queue.Waiting.Count}. " +
            $"Requests file size {SaveLoadManager.FileSize(RequestQueue.QUEUE_FILE_NAME, RequestQueue.Folder)}");
        NumberBehind(queue);
        return queue;
    }

    private static void NumberBehind(RequestQueue queue) => RequestId.Reset((queue.Waiting.LastOrDefault()?.request_id ?? 0) + 1);

    public static void EnqueueRequest(RequestQueueRecord record)
    {
        Trace($"[APIManager][Queue][EnqueingRequest] {record.request_id} {record.request}");
        QueuedRequests.Add(record);
    }

    /// <returns>The name of the request; empty if none of this number waits.</returns>
    public static string DequeueRequest(int requestId)
    {
        if (QueuedRequests.Remove(requestId) is not { } record)
            return "";
        Trace($"[APIManager][Queue][DequeingRequest] {requestId} {record.request}");
        ToldRequests.Add(record.request, record.request_message);
        return record.request;
    }

    /// <summary>Whether a request of this name waits for its answer.</summary>
    public static bool IsQueued(string request) => QueuedRequests.Waiting.Any(record => record.request == request);

    /// <summary>Another player takes over, who must not send what this one did.</summary>
    public static void DeleteQueue()
    {
        QueuedRequests.Clear();
        ToldRequests.Forget();
    }

    /// <inheritdoc cref="RequestQueue.BeginWith"/>
    public static void BeginQueue(string userId)
    {
        QueuedRequests.BeginWith(userId);
        ToldRequests.Forget();
    }
}
