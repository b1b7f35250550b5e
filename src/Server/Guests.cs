using System.Net;
using System.Net.Sockets;

namespace Morvane.Server;

/// <summary>
/// Who is there, by address. It keeps one of them from taking all of the world's time, from filling it with players, from guessing at
/// devices and from loading files without end.
/// </summary>
internal sealed class Guests
{
    private const int MostSockets = 200;

    /// <summary>New players in an hour. Two classes of a school can begin in one lesson, and where homes are emptied each night, they do so every day.</summary>
    private const int MostBeginners = 60;

    /// <summary>Signs that wait until anybody reads them.</summary>
    private const int MostUnread = 1 << 24;

    private readonly Dictionary<IPAddress, Guest> _known = [];
    private long _hour;

    /// <returns>None if there are too many of that address.</returns>
    public Guest? Enter(IPAddress? address)
    {
        lock (_known)
            return Find(address) is { Sockets: < MostSockets } guest ? guest.Enter() : null;
    }

    /// <summary>Somebody opens a line, and has said nothing yet.</summary>
    /// <returns>None if he has too many.</returns>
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

    /// <summary>Somebody asks for a file or a page.</summary>
    /// <param name="size">As many others would be as large.</param>
    /// <returns>None if he has had too many.</returns>
    public Guest? Load(IPAddress? address, int size = 1)
    {
        lock (_known)
            return Find(address) is var guest && guest.MayLoad(size) ? guest : null;
    }

    /// <param name="address">None for a program on this machine: it may do all that its user may.</param>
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

    /// <summary>To be called now and then: when nobody reads what fills the memory, those go for whom most of it waits.</summary>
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

    /// <summary>With IPv6 each home has more addresses than anybody can count, in up to 256 networks.</summary>
    private static IPAddress HomeOf(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(7), .. new byte[9]]),
        _ => address,
    };
}

/// <param name="mayRegister">New players in an hour.</param>
internal sealed class Guest(int mayRegister)
{
    /// <summary>Files and pages in an hour. A new game needs some dozens, once.</summary>
    private const int MostLoads = 10_000;

    /// <summary>Seconds of the world's time, and bytes by which its file grows. Games that come back after weeks need many at once.</summary>
    private readonly Allowance _time = new(10, 0.2), _disk = new(100 << 20, 500);

    /// <summary>Signs that wait until his games and browsers read them, before anything more is written for any of them.</summary>
    private const int MostUnread = 1 << 22;

    private static readonly TimeSpan _betweenLooks = TimeSpan.FromMilliseconds(20), _patience = TimeSpan.FromSeconds(1);

    private readonly List<Unread> _unread = [];
    private int _registrations, _loads;

    public int Sockets { get; set; }

    /// <summary>Open ones, whatever is said on them.</summary>
    public int Lines { get; set; }

    public Guest Connect()
    {
        Lines++;
        return this;
    }

    /// <summary>One request at a time of each address is in the world, or waits before its door.</summary>
    public SemaphoreSlim Turn { get; } = new(1);

    public Guest Enter()
    {
        Sockets++;
        return this;
    }

    public void Renew() => _registrations = _loads = 0;

    public bool MayRegister() => Interlocked.Increment(ref _registrations) <= mayRegister;

    public bool MayLoad(int size) => (_loads = Math.Min(_loads + size, MostLoads + 1)) <= MostLoads;

    /// <summary>The world has worked for him, and has written something down.</summary>
    public void Pay(TimeSpan work, long bytes)
    {
        _time.Take(work.TotalSeconds);
        _disk.Take(bytes);
    }

    /// <summary>From now on something is written for one of his games or browsers.</summary>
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

    /// <summary>Waits until he has read enough. A game that doesn't read must not hold up his others for long: it has to go.</summary>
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

    /// <summary>Ends the lines on which something waits.</summary>
    /// <param name="all">Else only the one with the most.</param>
    public void HangUp(bool all)
    {
        lock (_unread)
            foreach (var one in _unread.Where(one => one.Signs > 0).OrderByDescending(one => one.Signs).Take(all ? _unread.Count : 1))
                one.HangUp();
    }

    /// <summary>How long his next request has to wait.</summary>
    public TimeSpan Wait => _time.Wait > _disk.Wait ? _time.Wait : _disk.Wait;

    public bool OwesNothing => _time.IsWhole && _disk.IsWhole;
}
