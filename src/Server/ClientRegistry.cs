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
        {
            var client = GetOrAddClient(address);
            return client.TryUseDownloadQuota(fileCount) ? client : null;
        }
    }

    /// <param name="address">
    /// Null for clients on this machine. They can open any number of connections and register any number of players, as each connection counts as a
    /// client of its own.
    /// </param>
    private Client GetOrAddClient(IPAddress? address)
    {
        if (address is null)
            return new(maxRegistrationsPerHour: int.MaxValue);
        ResetHourlyCountsIfDue();
        var networkPrefix = GetNetworkPrefix(address);
        if (!_clients.TryGetValue(networkPrefix, out var client))
        {
            client = new(MaxRegistrationsPerHour);
            _clients.Add(networkPrefix, client);
        }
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
        // The counts change all the time, so read each of them only once.
        List<(Client Client, int UnsentCharacterCount)> clients;
        lock (_clients)
            clients = [.. _clients.Values.Select(client => (client, client.UnsentCharacterCount)).Where(one => one.UnsentCharacterCount > 0)];
        var totalCount = clients.Sum(one => (long)one.UnsentCharacterCount);
        foreach (var (client, unsentCharacterCount) in clients.OrderByDescending(one => one.UnsentCharacterCount))
        {
            if (totalCount <= MaxTotalUnsentCharacters)
                return;
            totalCount -= unsentCharacterCount;
            client.CloseConnectionsWithUnsentData();
        }
    }

    private void ResetHourlyCountsIfDue()
    {
        var hour = Environment.TickCount64 / 3_600_000;
        if (hour == _currentHour)
            return;
        _currentHour = hour;
        foreach (var (address, client) in _clients.ToList())
        {
            var isUnused = client is { WebSocketCount: 0, ConnectionCount: 0, UnsentCharacterCount: 0, HasRateLimitUsage: false };
            if (isUnused)
                _clients.Remove(address);
            else
                client.ResetHourlyCounts();
        }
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
