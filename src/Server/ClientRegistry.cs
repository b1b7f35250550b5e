using System.Net;
using System.Net.Sockets;

namespace Morvane.Server;

/// <summary>
/// All clients, by IP address. Each address has limits, so that nobody can overload the server, register countless players, guess device ids or
/// download files without end.
/// </summary>
internal sealed class ClientRegistry
{
    private const int MaxWebSocketsPerAddress = 200;

    /// <summary>
    /// Maximum number of new players per address and hour. It is high enough for two school classes that start to play at the same time.
    /// </summary>
    private const int MaxRegistrationsPerHour = 60;

    /// <summary>Maximum number of unsent characters in memory, for all addresses together.</summary>
    private const int MaxTotalUnsentCharacters = 1 << 24;

    private readonly Dictionary<IPAddress, Client> _clients = [];

    /// <summary>Full hours since the machine was started. Hourly limits are reset when this number changes.</summary>
    private long _currentHour;

    /// <summary>Counts a new web socket. Call <see cref="ReleaseWebSocketSlot"/> when it is closed.</summary>
    /// <returns>The client at this address; null if it has too many web sockets.</returns>
    public Client? TryAcquireWebSocketSlot(IPAddress? address)
    {
        lock (_clients)
        {
            var client = GetOrAddClient(address);
            if (client.WebSocketCount >= MaxWebSocketsPerAddress)
                return null;
            client.WebSocketCount++;
            return client;
        }
    }

    /// <summary>Counts a new connection, before the client has sent anything. Call <see cref="ReleaseConnectionSlot"/> when the connection is closed.</summary>
    /// <returns>The client at this address; null if it has too many connections.</returns>
    public Client? TryAcquireConnectionSlot(IPAddress? address, int maxConnections)
    {
        lock (_clients)
        {
            var client = GetOrAddClient(address is null || IPAddress.IsLoopback(address) ? null : address);
            if (client.ConnectionCount >= maxConnections)
                return null;
            client.ConnectionCount++;
            return client;
        }
    }

    public void ReleaseConnectionSlot(Client client)
    {
        lock (_clients)
            client.ConnectionCount--;
    }

    /// <summary>Counts a request for a file or a page towards the client's hourly limit.</summary>
    /// <param name="fileCount">Number of files that the request counts as. A large download counts as several.</param>
    /// <returns>The client at this address; null if it has requested too many files in this hour.</returns>
    public Client? TryUseDownloadQuota(IPAddress? address, int fileCount = 1)
    {
        lock (_clients)
            return GetOrAddClient(address) is var client && client.TryUseDownloadQuota(fileCount) ? client : null;
    }

    /// <param name="address">
    /// Null for clients on this machine. They can open any number of connections and register any number of players.
    /// </param>
    private Client GetOrAddClient(IPAddress? address)
    {
        if (address is null)
            return new(maxRegistrationsPerHour: int.MaxValue);
        ResetHourlyCountsIfDue();
        address = GetNetworkPrefix(address);
        if (!_clients.TryGetValue(address, out var client))
            _clients[address] = client = new(MaxRegistrationsPerHour);
        return client;
    }

    public void ReleaseWebSocketSlot(Client client)
    {
        lock (_clients)
            client.WebSocketCount--;
    }

    /// <summary>
    /// Closes connections if there is too much unsent data in memory, beginning with the client that has the most. Must be called regularly.
    /// </summary>
    public void LimitUnsentData()
    {
        List<(Client Client, int UnsentCharacterCount)> clients;
        lock (_clients)
            clients = [.. _clients.Values.Select(client => (client, client.UnsentCharacterCount)).Where(one => one.UnsentCharacterCount > 0)];
        var unsentCharacters = clients.Sum(one => (long)one.UnsentCharacterCount);
        foreach (var one in clients.OrderByDescending(one => one.UnsentCharacterCount).TakeWhile(_ => unsentCharacters > MaxTotalUnsentCharacters))
        {
            unsentCharacters -= one.UnsentCharacterCount;
            one.Client.CloseConnectionsWithUnsentData();
        }
    }

    private void ResetHourlyCountsIfDue()
    {
        if (Environment.TickCount64 / 3_600_000 is var hour && hour == _currentHour)
            return;
        _currentHour = hour;
        foreach (var (address, client) in _clients.ToList())
            if (client is { WebSocketCount: 0, ConnectionCount: 0, UnsentCharacterCount: 0, HasRateLimitUsage: false })
                _clients.Remove(address);
            else
                client.ResetHourlyCounts();
    }

    /// <summary>
    /// Returns the same address for all devices of a household, as they share one set of limits. With IPv6, a household can have 256 networks, whose
    /// addresses start with the same 7 bytes.
    /// </summary>
    private static IPAddress GetNetworkPrefix(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(7), .. new byte[9]]),
        _ => address,
    };
}

/// <summary>Usage and limits of one client address. All devices of a household count as one client.</summary>
/// <param name="maxRegistrationsPerHour">Maximum number of new players per hour.</param>
internal sealed class Client(int maxRegistrationsPerHour)
{
    /// <summary>Maximum number of files and pages per hour. A newly installed game needs a few dozen.</summary>
    private const int MaxDownloadsPerHour = 10_000;

    /// <summary>
    /// Limits the processing time of the client's requests, in seconds. Allows bursts, as a game that was offline for weeks sends many requests at
    /// once.
    /// </summary>
    private readonly RateLimit _processingTimeLimit = new(10, 0.2);

    /// <summary>
    /// Limits how many bytes the client's requests add to the database. Allows bursts, as a game that was offline for weeks sends many requests at
    /// once.
    /// </summary>
    private readonly RateLimit _dataGrowthLimit = new(100 << 20, 500);

    /// <summary>Maximum number of unsent characters on all connections of the client. Above it, the client's next request has to wait.</summary>
    private const int MaxUnsentCharacters = 1 << 22;

    private static readonly TimeSpan _unsentDataCheckInterval = TimeSpan.FromMilliseconds(20), _readTimeout = TimeSpan.FromSeconds(1);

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
    public bool TryUseDownloadQuota(int fileCount) => (_downloadCount = Math.Min(_downloadCount + fileCount, MaxDownloadsPerHour + 1)) <= MaxDownloadsPerHour;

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
        for (var waited = _unsentDataCheckInterval; UnsentCharacterCount > MaxUnsentCharacters; waited += _unsentDataCheckInterval)
        {
            await Task.Delay(_unsentDataCheckInterval, cancellation);
            if (waited < _readTimeout)
                continue;
            CloseConnectionsWithUnsentData(maxCount: 1);
            waited = default;
        }
    }

    /// <summary>Closes connections with unsent data.</summary>
    /// <param name="maxCount">Maximum number of connections to close, beginning with the one that has the most unsent data.</param>
    public void CloseConnectionsWithUnsentData(int maxCount = int.MaxValue)
    {
        lock (_unsentCharacterCounters)
            foreach (var one in _unsentCharacterCounters.Where(one => one.Count > 0).OrderByDescending(one => one.Count).Take(maxCount))
                one.CloseConnection();
    }

    /// <summary>Time to wait before the client's next request is handled. Zero while the client is within its rate limits.</summary>
    public TimeSpan RequestDelay => _processingTimeLimit.WaitTime > _dataGrowthLimit.WaitTime ? _processingTimeLimit.WaitTime : _dataGrowthLimit.WaitTime;

    /// <summary>Whether some of the client's earlier usage still counts towards its rate limits.</summary>
    public bool HasRateLimitUsage => !_processingTimeLimit.IsUnused || !_dataGrowthLimit.IsUnused;
}
