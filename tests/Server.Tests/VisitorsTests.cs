using System.Net;
using Microsoft.AspNetCore.Http;

namespace Morvane.Server.Tests;

/// <summary>Who is believed to be on this machine, and whom a proxy speaks for.</summary>
public class VisitorsTests
{
    /// <param name="expected">Empty for a program on this machine.</param>
    /// <param name="isOdd">Whoever runs the server should look at his proxy.</param>
    [Theory]
    [InlineData("127.0.0.1", "localhost", "", "", false)]
    [InlineData("::1", "[::1]", "", "", false)]
    [InlineData("203.0.113.7", "games.example.org", "", "203.0.113.7", false)]
    // Whoever runs the server tries the way of his guests.
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 127.0.0.1", "127.0.0.1", false)]
    // Through a proxy that says nothing.
    [InlineData("127.0.0.1", "games.example.org", "", "127.0.0.1", true)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 127.0.0.1, 198.51.100.1, 203.0.113.7", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7, ::1", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7:50123", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 2001:db8::7", "2001:db8::7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: [2001:db8::7]:50123", "2001:db8::7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: nonsense", "127.0.0.1", true)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-Proto: https", "127.0.0.1", true)]
    // A stranger who says that he is somebody else.
    [InlineData("203.0.113.7", "localhost", "X-Forwarded-For: 127.0.0.1", "203.0.113.7", true)]
    public void Only_proxies_of_the_house_are_believed(string from, string host, string header, string expected, bool isOdd)
    {
        var context = new DefaultHttpContext();
        (context.Connection.RemoteIpAddress, context.Request.Host) = (IPAddress.Parse(from), new(host));
        if (header.Split(": ") is [var name, var value])
            context.Request.Headers[name] = value;
        var told = new List<string>();
        Assert.Equal(expected, $"{new Visitors(["127.0.0.1", "::1"], new FaultLog(told.Add)).AddressOf(context)}");
        Assert.Equal(isOdd, told.Count > 0);
    }

    /// <summary>The system may name it as a part of the new kind of addresses. Taken for a stranger, it would have no line for its 301st player.</summary>
    [Theory]
    [InlineData("192.0.2.7", true)]
    [InlineData("::ffff:192.0.2.7", true)]
    [InlineData("192.0.2.8", false)]
    public void A_proxy_elsewhere_is_known_before_it_says_anything(string from, bool expected) =>
        Assert.Equal(expected, new Visitors(["192.0.2.7"], new FaultLog(_ => { })).IsProxy(IPAddress.Parse(from)));

    [Fact]
    public void Each_fault_is_told_once_and_telling_never_fails()
    {
        var told = new List<string>();
        var log = new FaultLog(text =>
        {
            told.Add(text);
            throw new IOException("The disk is full");
        });
        for (var time = 0; time < 100; time++)
        {
            log.Tell("The same");
            log.Tell(new InvalidOperationException($"{time}"));
        }
        Assert.Equal(2, told.Count);
    }

    [Fact]
    public void Strangers_can_not_keep_the_log_from_telling_of_a_full_disk()
    {
        var told = new List<string>();
        var log = new FaultLog(told.Add);
        for (var game = 0; game < 1000; game++)
            log.Tell($"A game at 2001:db8::{game:x} was turned away", isOfStrangers: true);
        log.Tell("The disk is full");
        Assert.EndsWith("The disk is full", told[^1]);
        Assert.InRange(told.Count, 2, 100);
    }
}
