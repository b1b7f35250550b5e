using System.Net;
using System.Net.Sockets;

namespace Morvane.Server;

/// <summary>
/// All clients, by IP address. Each address has limits, so that nobody can overload the server, register countless players, guess device ids or
/// download files without end.
/// </summary>
internal sealed class ClientRegistry
{
    private const int MaxSocketsPerAddress = 200;

    /// <summary>
    /// Maximum number of new players per address and hour. It is high enough for two school classes that start to play at the same time.
    /// </summary>
    private const int MaxRegistrationsPerHour = 60;

    /// <summary>Maximum number of unsent characters in memory, for all addresses together.</summary>
    private const int MaxTotalUnsentCharacters = 1 << 24;

    private readonly Dictionary<IPAddress, Client> _clients = [];

    /// <summary>Full hours since the machine was started. Hourly limits are reset when this number changes.</summary>
    private long _currentHour;

    /// <summary>Counts a new web socket. Call <see cref="RemoveSocket"/> when it is closed.</summary>
    /// <returns>The client at this address; null if it has too many web sockets.</returns>
    public Client? TryAddSocket(IPAddress? address)
    {
        lock (_clients)
            return GetOrAddClient(address) is { SocketCount: < MaxSocketsPerAddress } client ? client.AddSocket() : null;
    }

    /// <summary>Counts a new connection, before the client has sent anything. Call <see cref="Disconnect"/> when the connection is closed.</summary>
    /// <returns>The client at this address; null if it has too many connections.</returns>
    public Client? TryConnect(IPAddress? address, int maxConnections)
    {
        lock (_clients)
            return GetOrAddClient(address is null || IPAddress.IsLoopback(address) ? null : address) is { } client && client.ConnectionCount < maxConnections
                ? client.AddConnection() : null;
    }

    /// <summary>Counts a connection as closed.</summary>
    public void Disconnect(Client client)
    {
        lock (_clients)
            client.ConnectionCount--;
    }

    /// <summary>Counts a request for a file or a page towards the client's hourly limit.</summary>
    /// <param name="fileCount">Number of files that the request counts as. A large download counts as several.</param>
    /// <returns>The client at this address; null if it has requested too many files in this hour.</returns>
    public Client? TryCountDownload(IPAddress? address, int fileCount = 1)
    {
        lock (_clients)
            return GetOrAddClient(address) is var client && client.TryCountDownload(fileCount) ? client : null;
    }

    /// <param name="address">
    /// Null for clients on this machine. They can open any number of connections and register any number of players.
    /// </param>
    private Client GetOrAddClient(IPAddress? address)
    {
        if (address is null)
            return new(maxRegistrations: int.MaxValue);
        StartNewHour();
        address = GetHouseholdAddress(address);
        if (!_clients.TryGetValue(address, out var client))
            _clients[address] = client = new(MaxRegistrationsPerHour);
        return client;
    }

    /// <summary>Counts a web socket as closed.</summary>
    public void RemoveSocket(Client client)
    {
        lock (_clients)
            client.SocketCount--;
    }

    /// <summary>
    /// Closes connections if there is too much unsent data in memory, beginning with the client that has the most. Must be called regularly.
    /// </summary>
    public void LimitUnsentData()
    {
        List<(Client Client, int Unread)> clients;
        lock (_clients)
            clients = [.. _clients.Values.Select(client => (client, client.Unread)).Where(one => one.Unread > 0)];
        var unsentCharacters = clients.Sum(one => (long)one.Unread);
        foreach (var one in clients.OrderByDescending(one => one.Unread).TakeWhile(_ => unsentCharacters > MaxTotalUnsentCharacters))
        {
            unsentCharacters -= one.Unread;
            one.Client.CloseConnections(closesAll: true);
        }
    }

    private void StartNewHour()
    {
        if (Environment.TickCount64 / 3_600_000 is var hour && hour == _currentHour)
            return;
        _currentHour = hour;
        foreach (var (address, client) in _clients.ToList())
            if (client is { SocketCount: 0, ConnectionCount: 0, Unread: 0, HasNoRecentUsage: true })
                _clients.Remove(address);
            else
                client.ResetHourlyCounts();
    }

    /// <summary>
    /// Returns the same address for all devices of a household, as they share one set of limits. With IPv6, a household can have 256 networks, whose
    /// addresses start with the same 7 bytes.
    /// </summary>
    private static IPAddress GetHouseholdAddress(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(7), .. new byte[9]]),
        _ => address,
    };
}

/// <summary>Usage and limits of one client address. All devices of a household count as one client.</summary>
/// <param name="maxRegistrations">Maximum number of new players per hour.</param>
internal sealed class Client(int maxRegistrations)
{
    /// <summary>Maximum number of files and pages per hour. A newly installed game needs a few dozen.</summary>
    private const int MaxDownloadsPerHour = 10_000;

    /// <summary>
    /// Rate limits for the time to process the client's requests, in seconds, and for the growth of the database, in bytes. They allow bursts, as a
    /// game that was offline for weeks sends many requests at once.
    /// </summary>
    private readonly RateLimit _timeLimit = new(10, 0.2), _diskLimit = new(100 << 20, 500);

    /// <summary>Maximum number of unsent characters on all connections of the client. Above it, the client's next request has to wait.</summary>
    private const int MaxUnsentCharacters = 1 << 22;

    private static readonly TimeSpan _checkInterval = TimeSpan.FromMilliseconds(20), _readTimeout = TimeSpan.FromSeconds(1);

    private readonly List<UnsentCounter> _unsentCounters = [];
    private int _registrations, _downloads;

    /// <summary>Number of open web sockets.</summary>
    public int SocketCount { get; set; }

    /// <summary>Number of open connections, including those without a web socket.</summary>
    public int ConnectionCount { get; set; }

    /// <summary>Counts a new connection.</summary>
    /// <returns>This client.</returns>
    public Client AddConnection()
    {
        ConnectionCount++;
        return this;
    }

    /// <summary>Held while a request from the client is queued or handled, as each client can only have one at a time.</summary>
    public SemaphoreSlim RequestLock { get; } = new(1);

    /// <summary>Counts a new web socket.</summary>
    /// <returns>This client.</returns>
    public Client AddSocket()
    {
        SocketCount++;
        return this;
    }

    public void ResetHourlyCounts() => _registrations = _downloads = 0;

    /// <summary>Counts a new player. Returns false if the client has registered too many in this hour.</summary>
    public bool TryCountRegistration() => Interlocked.Increment(ref _registrations) <= maxRegistrations;

    /// <summary>Counts requested files. Returns false if the client has requested too many in this hour.</summary>
    public bool TryCountDownload(int fileCount) => (_downloads = Math.Min(_downloads + fileCount, MaxDownloadsPerHour + 1)) <= MaxDownloadsPerHour;

    /// <summary>Counts the time that a request has taken, and the bytes by which it has made the database grow.</summary>
    public void CountUsage(TimeSpan processingTime, long bytes)
    {
        _timeLimit.AddUsage(processingTime.TotalSeconds);
        _diskLimit.AddUsage(bytes);
    }

    /// <summary>Starts to count the unsent characters of a connection. Call <see cref="RemoveUnsentCounter"/> when the connection is closed.</summary>
    /// <param name="closeConnection">Closes the connection without sending the rest. Called under a lock, so it must return at once.</param>
    public UnsentCounter AddUnsentCounter(Action closeConnection)
    {
        var counter = new UnsentCounter(closeConnection);
        lock (_unsentCounters)
            _unsentCounters.Add(counter);
        return counter;
    }

    public void RemoveUnsentCounter(UnsentCounter counter)
    {
        lock (_unsentCounters)
            _unsentCounters.Remove(counter);
    }

    /// <summary>Number of unsent characters on all connections of the client.</summary>
    public int Unread
    {
        get
        {
            lock (_unsentCounters)
                return _unsentCounters.Sum(one => one.Characters);
        }
    }

    /// <summary>
    /// Waits while too many characters are unsent because the client doesn't read them. After each second, the connection with the most unsent data
    /// is closed, so that it doesn't block the client's other connections.
    /// </summary>
    public async Task WaitUntilSent(CancellationToken cancellation)
    {
        for (var waited = _checkInterval; Unread > MaxUnsentCharacters; waited += _checkInterval)
        {
            await Task.Delay(_checkInterval, cancellation);
            if (waited < _readTimeout)
                continue;
            CloseConnections(closesAll: false);
            waited = default;
        }
    }

    /// <summary>Closes connections with unsent data.</summary>
    /// <param name="closesAll">If false, only the connection with the most unsent data is closed.</param>
    public void CloseConnections(bool closesAll)
    {
        lock (_unsentCounters)
            foreach (var one in _unsentCounters.Where(one => one.Characters > 0).OrderByDescending(one => one.Characters)
                .Take(closesAll ? _unsentCounters.Count : 1))
                one.CloseConnection();
    }

    /// <summary>Time to wait before the client's next request is handled. Zero while the client is within its rate limits.</summary>
    public TimeSpan WaitTime => _timeLimit.WaitTime > _diskLimit.WaitTime ? _timeLimit.WaitTime : _diskLimit.WaitTime;

    /// <summary>True if the client's rate limits allow full bursts again.</summary>
    public bool HasNoRecentUsage => _timeLimit.IsUnused && _diskLimit.IsUnused;
}
