namespace Morvane.Server;

/// <summary>
/// Queue for all requests to the game world. Each client address can have only one request in the queue. Requests from logged-in players take
/// precedence over logins, as all games log in at once after a restart.
/// </summary>
internal sealed class RequestScheduler
{
    /// <summary>
    /// Maximum number of queued requests. Above it, new connections are rejected. The server handles this many requests in a few hundredths of a
    /// second. Games usually wait for one to three seconds before they give up.
    /// </summary>
    private const int MaxQueuedRequests = 100;

    /// <summary>
    /// A waiting login is handled next if this many requests from logged-in players were handled since the last login. Without this limit, a few busy
    /// players could keep everybody else from logging in.
    /// </summary>
    private const int MaxPlayerRequestsInARow = 10;

    private readonly Lock _lock = new();
    private readonly Queue<Task> _playerRequests = [], _lowPriorityRequests = [];

    /// <summary>Whether a thread is handling the queued requests.</summary>
    private bool _isQueueRunning;
    private int _queuedRequestCount, _playerRequestsInARow;

    /// <summary>
    /// Whether to reject new connections, so that games try again later. After a restart, all games connect at once. If all of them were queued,
    /// they would time out before their turn, and the server would only handle logins of games that have given up.
    /// </summary>
    public bool IsOverloaded => Volatile.Read(ref _queuedRequestCount) > MaxQueuedRequests;

    /// <param name="client">
    /// The client that has sent the request. The request waits while the client exceeds its rate limits, or has too much unsent data.
    /// </param>
    /// <param name="isLowPriority">True for web pages, and for games that are logging in.</param>
    /// <param name="handleRequest">Handles the request when its turn comes.</param>
    public async Task ScheduleRequest(Client client, bool isLowPriority, Action handleRequest, CancellationToken cancellation)
    {
        await client.RequestLock.WaitAsync(cancellation);
        try
        {
            await Task.Delay(client.RequestDelay, cancellation);
            await client.WaitWhileTooMuchDataIsUnsent(cancellation);
            Interlocked.Increment(ref _queuedRequestCount);
            await Enqueue(isLowPriority ? _lowPriorityRequests : _playerRequests, () =>
            {
                Interlocked.Decrement(ref _queuedRequestCount);
                cancellation.ThrowIfCancellationRequested();
                handleRequest();
            });
        }
        finally
        {
            client.RequestLock.Release();
        }
    }

    private Task Enqueue(Queue<Task> queue, Action handleRequest)
    {
        var requestTask = new Task(handleRequest, TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_lock)
        {
            queue.Enqueue(requestTask);
            if (_isQueueRunning)
                return requestTask;
            _isQueueRunning = true;
        }
        ThreadPool.UnsafeQueueUserWorkItem(static scheduler => scheduler.RunQueue(), this, preferLocal: false);
        return requestTask;
    }

    /// <summary>
    /// Handles queued requests on one thread until both queues are empty. Waking up a thread for each request would take longer, especially on busy
    /// machines.
    /// </summary>
    private void RunQueue()
    {
        while (DequeueRequest() is { } requestTask)
            requestTask.RunSynchronously(TaskScheduler.Default);
    }

    private Task? DequeueRequest()
    {
        lock (_lock)
        {
            var isLowPriorityDue = _lowPriorityRequests.Count > 0 && _playerRequestsInARow >= MaxPlayerRequestsInARow;
            if (!isLowPriorityDue && _playerRequests.TryDequeue(out var playerRequest))
            {
                _playerRequestsInARow++;
                return playerRequest;
            }
            if (_lowPriorityRequests.TryDequeue(out var lowPriorityRequest))
            {
                _playerRequestsInARow = 0;
                return lowPriorityRequest;
            }
            _isQueueRunning = false;
            return null;
        }
    }
}
