using System.Net;
using System.Net.Sockets;

namespace Morvane.Server;

/// <summary>
/// All clients by address. Each address has limits, so that nobody can use up the server's time, register countless players, guess device ids or
/// download files without end.
/// </summary>
internal sealed class Guests
{
    private const int MostSockets = 200;

    /// <summary>Maximum number of new players per address and hour. Two school classes that start in the same lesson stay below it.</summary>
    private const int MostBeginners = 60;

    /// <summary>Maximum number of characters in memory that are still to be sent, for all addresses together.</summary>
    private const int MostUnread = 1 << 24;

    private readonly Dictionary<IPAddress, Guest> _known = [];
    private long _hour;

    /// <returns>Null if there are too many web sockets from this address.</returns>
    public Guest? Enter(IPAddress? address)
    {
        lock (_known)
            return Find(address) is { Sockets: < MostSockets } guest ? guest.Enter() : null;
    }

    /// <summary>Counts a new connection, before the client has sent anything.</summary>
    /// <returns>Null if there are too many connections from this address.</returns>
    public Guest? Connect(IPAddress? address, int most)
    {
        lock (_known)
            return Find(address is null || IPAddress.IsLoopback(address) ? null : address) is { } guest && guest.Lines < most ? guest.Connect() : null;
    }

    public void HangUp(Guest guest)
    {
        lock (_known)
            guest.Lines--;
    }

    /// <summary>Counts a request for a file or a page.</summary>
    /// <param name="size">Number of files that the request counts as. Large ones count as many.</param>
    /// <returns>Null if this address has requested too many files in the last hour.</returns>
    public Guest? Load(IPAddress? address, int size = 1)
    {
        lock (_known)
            return Find(address) is var guest && guest.MayLoad(size) ? guest : null;
    }

    /// <param name="address">
    /// Null for a program on this machine, which can open any number of connections and register any number of players.
    /// </param>
    private Guest Find(IPAddress? address)
    {
        if (address is null)
            return new(mayRegister: int.MaxValue);
        ForgetThoseOfLastHour();
        address = HomeOf(address);
        if (!_known.TryGetValue(address, out var guest))
            _known[address] = guest = new(MostBeginners);
        return guest;
    }

    public void Leave(Guest guest)
    {
        lock (_known)
            guest.Sockets--;
    }

    /// <summary>
    /// Closes connections if too much data in memory is still to be sent, beginning with the address that has the most. To be called regularly.
    /// </summary>
    public void MakeRoom()
    {
        List<(Guest Guest, int Unread)> guests;
        lock (_known)
            guests = [.. _known.Values.Select(guest => (guest, guest.Unread)).Where(one => one.Unread > 0)];
        var unread = guests.Sum(one => (long)one.Unread);
        foreach (var one in guests.OrderByDescending(one => one.Unread).TakeWhile(_ => unread > MostUnread))
        {
            unread -= one.Unread;
            one.Guest.HangUp(all: true);
        }
    }

    private void ForgetThoseOfLastHour()
    {
        if (Environment.TickCount64 / 3_600_000 is var hour && hour == _hour)
            return;
        _hour = hour;
        foreach (var (address, guest) in _known.ToList())
            if (guest is { Sockets: 0, Lines: 0, Unread: 0, OwesNothing: true })
                _known.Remove(address);
            else
                guest.Renew();
    }

    /// <summary>
    /// Returns the same address for all devices of a household, as they share its limits. With IPv6, a household can have 256 networks, which share
    /// the first 7 bytes.
    /// </summary>
    private static IPAddress HomeOf(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(7), .. new byte[9]]),
        _ => address,
    };
}

/// <summary>A client address, with its usage and limits.</summary>
/// <param name="mayRegister">Maximum number of new players per hour.</param>
internal sealed class Guest(int mayRegister)
{
    /// <summary>Maximum number of files and pages per hour. A newly installed game needs a few dozen.</summary>
    private const int MostLoads = 10_000;

    /// <summary>
    /// Limits for server time in seconds, and for growth of the database in bytes. Both allow bursts, as games that reconnect after weeks send a lot
    /// at once.
    /// </summary>
    private readonly Allowance _time = new(10, 0.2), _disk = new(100 << 20, 500);

    /// <summary>Number of characters still to be sent to this address, above which its next request has to wait.</summary>
    private const int MostUnread = 1 << 22;

    private static readonly TimeSpan _betweenLooks = TimeSpan.FromMilliseconds(20), _patience = TimeSpan.FromSeconds(1);

    private readonly List<Unread> _unread = [];
    private int _registrations, _loads;

    public int Sockets { get; set; }

    /// <summary>Number of open connections, including those without a web socket.</summary>
    public int Lines { get; set; }

    public Guest Connect()
    {
        Lines++;
        return this;
    }

    /// <summary>Held while a request from this address is queued or handled, as only one is allowed at a time.</summary>
    public SemaphoreSlim Turn { get; } = new(1);

    public Guest Enter()
    {
        Sockets++;
        return this;
    }

    public void Renew() => _registrations = _loads = 0;

    public bool MayRegister() => Interlocked.Increment(ref _registrations) <= mayRegister;

    public bool MayLoad(int size) => (_loads = Math.Min(_loads + size, MostLoads + 1)) <= MostLoads;

    /// <summary>Counts the server time and disk space that a request has used.</summary>
    public void Pay(TimeSpan work, long bytes)
    {
        _time.Take(work.TotalSeconds);
        _disk.Take(bytes);
    }

    /// <summary>Starts to count the characters that are still to be sent on a connection.</summary>
    public Unread Open(Action hangUp)
    {
        var unread = new Unread(hangUp);
        lock (_unread)
            _unread.Add(unread);
        return unread;
    }

    public void Close(Unread unread)
    {
        lock (_unread)
            _unread.Remove(unread);
    }

    public int Unread
    {
        get
        {
            lock (_unread)
                return _unread.Sum(one => one.Signs);
        }
    }

    /// <summary>
    /// Waits until the clients at this address have read enough of their responses. After each second, the connection with the most unread data is
    /// closed, so that it doesn't block the others.
    /// </summary>
    public async Task CatchUp(CancellationToken stop)
    {
        for (var waited = _betweenLooks; Unread > MostUnread; waited += _betweenLooks)
        {
            await Task.Delay(_betweenLooks, stop);
            if (waited < _patience)
                continue;
            HangUp(all: false);
            waited = default;
        }
    }

    /// <summary>Closes connections with unread responses.</summary>
    /// <param name="all">If false, only the connection with the most unread data is closed.</param>
    public void HangUp(bool all)
    {
        lock (_unread)
            foreach (var one in _unread.Where(one => one.Signs > 0).OrderByDescending(one => one.Signs).Take(all ? _unread.Count : 1))
                one.HangUp();
    }

    /// <summary>Time to wait before the next request from this address is handled.</summary>
    public TimeSpan Wait => _time.Wait > _disk.Wait ? _time.Wait : _disk.Wait;

    public bool OwesNothing => _time.IsWhole && _disk.IsWhole;
}
