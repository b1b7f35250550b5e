namespace Morvane.Server;

/// <summary>Usage and limits of one client address. All devices of a household count as one client.</summary>
/// <remarks>
/// Can be used by several threads at once. But <see cref="WebSocketCount"/>, <see cref="ConnectionCount"/>, <see cref="TryUseDownloadQuota"/> and
/// <see cref="ResetHourlyCounts"/> are only for <see cref="ClientRegistry"/>, whose lock protects them.
/// </remarks>
/// <param name="maxRegistrationsPerHour">Maximum number of new players per hour.</param>
internal sealed class Client(int maxRegistrationsPerHour)
{
    /// <summary>Maximum number of files and pages per hour. A newly installed game needs a few dozen.</summary>
    private const int MaxDownloadsPerHour = 10_000;

    /// <summary>Maximum number of unsent characters on all connections of the client. Above it, the client's next request has to wait.</summary>
    private const int MaxUnsentCharacters = 1 << 22;

    private static readonly TimeSpan _unsentDataCheckInterval = TimeSpan.FromMilliseconds(20), _readTimeout = TimeSpan.FromSeconds(1);

    /// <summary>
    /// Limits the processing time of the client's requests, in seconds. Allows bursts, as a game that was offline for weeks sends many requests at
    /// once.
    /// </summary>
    private readonly RateLimit _processingTimeLimit = new(burstSize: 10, amountPerSecond: 0.2);

    /// <summary>
    /// Limits how many bytes the client's requests add to the database. Allows bursts, as a game that was offline for weeks sends many requests at
    /// once.
    /// </summary>
    private readonly RateLimit _dataGrowthLimit = new(burstSize: 100 << 20, amountPerSecond: 500);

    private readonly List<UnsentCharacterCounter> _unsentCharacterCounters = [];
    private int _registrationCount, _downloadCount;

    /// <summary>Number of open web sockets.</summary>
    public int WebSocketCount { get; set; }

    /// <summary>Number of open connections, including those without a web socket.</summary>
    public int ConnectionCount { get; set; }

    /// <summary>Held while a request from the client is queued or handled, as each client can only have one at a time.</summary>
    public SemaphoreSlim RequestLock { get; } = new(1);

    public void ResetHourlyCounts() => _registrationCount = _downloadCount = 0;

    /// <summary>Counts a new player. Returns false if the client has registered too many in this hour.</summary>
    public bool TryUseRegistrationQuota() => Interlocked.Increment(ref _registrationCount) <= maxRegistrationsPerHour;

    /// <summary>Counts requested files. Returns false if the client has requested too many in this hour.</summary>
    public bool TryUseDownloadQuota(int fileCount)
    {
        // Don't count further than necessary, otherwise the number could overflow.
        _downloadCount = Math.Min(_downloadCount + fileCount, MaxDownloadsPerHour + 1);
        return _downloadCount <= MaxDownloadsPerHour;
    }

    /// <summary>Counts a request's processing time and database growth towards the client's rate limits.</summary>
    public void CountUsage(TimeSpan processingTime, long databaseGrowthInBytes)
    {
        _processingTimeLimit.AddUsage(processingTime.TotalSeconds);
        _dataGrowthLimit.AddUsage(databaseGrowthInBytes);
    }

    /// <summary>Starts to count the unsent characters of a connection. Call <see cref="RemoveUnsentCharacterCounter"/> when the connection is closed.</summary>
    /// <param name="closeConnection">Closes the connection without sending the rest. Called under a lock, so it must return at once.</param>
    public UnsentCharacterCounter AddUnsentCharacterCounter(Action closeConnection)
    {
        var counter = new UnsentCharacterCounter(closeConnection);
        lock (_unsentCharacterCounters)
            _unsentCharacterCounters.Add(counter);
        return counter;
    }

    public void RemoveUnsentCharacterCounter(UnsentCharacterCounter counter)
    {
        lock (_unsentCharacterCounters)
            _unsentCharacterCounters.Remove(counter);
    }

    /// <summary>Number of unsent characters on all connections of the client.</summary>
    public int UnsentCharacterCount
    {
        get
        {
            lock (_unsentCharacterCounters)
                return _unsentCharacterCounters.Sum(one => one.Count);
        }
    }

    /// <summary>
    /// Waits while more than <see cref="MaxUnsentCharacters"/> characters are unsent, as the client reads its responses too slowly. After each second,
    /// closes the connection with the most unsent data, so that it doesn't block the client's other connections.
    /// </summary>
    public async Task WaitWhileTooMuchDataIsUnsent(CancellationToken cancellation)
    {
        var waitedTime = TimeSpan.Zero;
        while (UnsentCharacterCount > MaxUnsentCharacters)
        {
            await Task.Delay(_unsentDataCheckInterval, cancellation);
            waitedTime += _unsentDataCheckInterval;
            if (waitedTime >= _readTimeout)
            {
                CloseConnectionsWithUnsentData(maxCount: 1);
                waitedTime = TimeSpan.Zero;
            }
        }
    }

    /// <summary>Closes connections with unsent data.</summary>
    /// <param name="maxCount">Maximum number of connections to close, beginning with the one that has the most unsent data.</param>
    public void CloseConnectionsWithUnsentData(int maxCount = int.MaxValue)
    {
        lock (_unsentCharacterCounters)
        {
            var counters = _unsentCharacterCounters.Where(counter => counter.Count > 0).OrderByDescending(counter => counter.Count);
            foreach (var counter in counters.Take(maxCount))
                counter.CloseConnection();
        }
    }

    /// <summary>Time to wait before the client's next request is handled. Zero while the client is within its rate limits.</summary>
    public TimeSpan RequestDelay
    {
        get
        {
            var processingDelay = _processingTimeLimit.WaitTime;
            var dataGrowthDelay = _dataGrowthLimit.WaitTime;
            return processingDelay > dataGrowthDelay ? processingDelay : dataGrowthDelay;
        }
    }

    /// <summary>Whether some of the client's earlier usage still counts towards its rate limits.</summary>
    public bool HasRateLimitUsage => !_processingTimeLimit.IsUnused || !_dataGrowthLimit.IsUnused;
}
