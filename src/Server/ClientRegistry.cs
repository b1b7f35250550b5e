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
    private long _currentHour;

    /// <returns>Null if there are too many web sockets from this address.</returns>
    public Client? TryAddSocket(IPAddress? address)
    {
        lock (_clients)
            return GetOrAddClient(address) is { SocketCount: < MaxSocketsPerAddress } client ? client.AddSocket() : null;
    }

    /// <summary>Counts a new connection, before the client has sent anything.</summary>
    /// <returns>Null if there are too many connections from this address.</returns>
    public Client? TryConnect(IPAddress? address, int maxConnections)
    {
        lock (_clients)
            return GetOrAddClient(address is null || IPAddress.IsLoopback(address) ? null : address) is { } client && client.ConnectionCount < maxConnections
                ? client.AddConnection() : null;
    }

    public void Disconnect(Client client)
    {
        lock (_clients)
            client.ConnectionCount--;
    }

    /// <summary>Counts a request for a file or a page.</summary>
    /// <param name="fileCount">Number of files that the request counts as. A large download counts as several.</param>
    /// <returns>Null if this address has requested too many files in the last hour.</returns>
    public Client? TryCountDownload(IPAddress? address, int fileCount = 1)
    {
        lock (_clients)
            return GetOrAddClient(address) is var client && client.TryCountDownload(fileCount) ? client : null;
    }

    /// <param name="address">
    /// Null for a program on this machine, which can open any number of connections and register any number of players.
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

    public void RemoveSocket(Client client)
    {
        lock (_clients)
            client.SocketCount--;
    }

    /// <summary>
    /// Closes connections if there is too much unsent data in memory, beginning with the address that has the most. Must be called regularly.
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
    /// Returns the same address for all devices of a household, as they share its limits. With IPv6, a household can have 256 networks, which share
    /// the first 7 bytes.
    /// </summary>
    private static IPAddress GetHouseholdAddress(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(7), .. new byte[9]]),
        _ => address,
    };
}

/// <summary>A client address, with its usage and limits.</summary>
/// <param name="maxRegistrations">Maximum number of new players per hour.</param>
internal sealed class Client(int maxRegistrations)
{
    /// <summary>Maximum number of files and pages per hour. A newly installed game needs a few dozen.</summary>
    private const int MaxDownloadsPerHour = 10_000;

    /// <summary>
    /// Limits for the server time in seconds, and for the growth of the database in bytes. Both allow bursts, as a game that was offline for weeks
    /// sends many requests at once.
    /// </summary>
    private readonly RateLimit _timeLimit = new(10, 0.2), _diskLimit = new(100 << 20, 500);

    /// <summary>Maximum number of unsent characters for this address. Above it, the next request has to wait.</summary>
    private const int MaxUnsentCharacters = 1 << 22;

    private static readonly TimeSpan _checkInterval = TimeSpan.FromMilliseconds(20), _readTimeout = TimeSpan.FromSeconds(1);

    private readonly List<UnsentCounter> _unsentCounters = [];
    private int _registrations, _downloads;

    public int SocketCount { get; set; }

    /// <summary>Number of open connections, including those without a web socket.</summary>
    public int ConnectionCount { get; set; }

    public Client AddConnection()
    {
        ConnectionCount++;
        return this;
    }

    /// <summary>Held while a request from this address is queued or handled, as only one is allowed at a time.</summary>
    public SemaphoreSlim RequestLock { get; } = new(1);

    public Client AddSocket()
    {
        SocketCount++;
        return this;
    }

    public void ResetHourlyCounts() => _registrations = _downloads = 0;

    public bool TryCountRegistration() => Interlocked.Increment(ref _registrations) <= maxRegistrations;

    public bool TryCountDownload(int fileCount) => (_downloads = Math.Min(_downloads + fileCount, MaxDownloadsPerHour + 1)) <= MaxDownloadsPerHour;

    /// <summary>Counts the server time and disk space that a request has used.</summary>
    public void CountUsage(TimeSpan processingTime, long bytes)
    {
        _timeLimit.AddUsage(processingTime.TotalSeconds);
        _diskLimit.AddUsage(bytes);
    }

    /// <summary>Starts to count the characters that are still to be sent on a connection.</summary>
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

    public int Unread
    {
        get
        {
            lock (_unsentCounters)
                return _unsentCounters.Sum(one => one.Characters);
        }
    }

    /// <summary>
    /// Waits until the clients at this address have read enough of their responses. After each second, the connection with the most unread data is
    /// closed, so that it doesn't block the others.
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

    /// <summary>Closes connections with unread responses.</summary>
    /// <param name="closesAll">If false, only the connection with the most unread data is closed.</param>
    public void CloseConnections(bool closesAll)
    {
        lock (_unsentCounters)
            foreach (var one in _unsentCounters.Where(one => one.Characters > 0).OrderByDescending(one => one.Characters)
                .Take(closesAll ? _unsentCounters.Count : 1))
                one.CloseConnection();
    }

    /// <summary>Time to wait before the next request from this address is handled.</summary>
    public TimeSpan WaitTime => _timeLimit.WaitTime > _diskLimit.WaitTime ? _timeLimit.WaitTime : _diskLimit.WaitTime;

    public bool HasNoRecentUsage => _timeLimit.IsUnused && _diskLimit.IsUnused;
}
