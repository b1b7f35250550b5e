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
            _known[address] = guest = new(mayRegister: 20);
        return guest;
    }

    public void Leave(Guest guest)
    {
        lock (_known)
            guest.Sockets--;
    }

    private void ForgetThoseOfLastHour()
    {
        if (Environment.TickCount64 / 3_600_000 is var hour && hour == _hour)
            return;
        _hour = hour;
        foreach (var (address, guest) in _known.ToList())
            if (guest is { Sockets: 0, Lines: 0, OwesNothing: true })
                _known.Remove(address);
            else
                guest.Renew();
    }

    /// <summary>With IPv6 each home has more addresses than anybody can count.</summary>
    private static IPAddress HomeOf(IPAddress address) => address switch
    {
        { IsIPv4MappedToIPv6: true } => address.MapToIPv4(),
        { AddressFamily: AddressFamily.InterNetworkV6 } => new([.. address.GetAddressBytes().Take(8), .. new byte[8]]),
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

    /// <summary>How long his next request has to wait.</summary>
    public TimeSpan Wait => _time.Wait > _disk.Wait ? _time.Wait : _disk.Wait;

    public bool OwesNothing => _time.IsWhole && _disk.IsWhole;
}
