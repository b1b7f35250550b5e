using System.Net;
using Microsoft.AspNetCore.Http;

namespace Morvane.Server.Tests;

/// <summary>Tests how the server finds the address of a client, also behind a proxy, and what it writes into its log.</summary>
public class ClientAddressTests
{
    /// <param name="expected">Address of the client; empty for a client on this machine that connects without a proxy.</param>
    /// <param name="isReported">Whether the log tells the server operator to check the proxy.</param>
    [Theory]
    [InlineData("127.0.0.1", "localhost", "", "", false)]
    [InlineData("::1", "[::1]", "", "", false)]
    [InlineData("203.0.113.7", "games.example.org", "", "203.0.113.7", false)]
    // The operator connects through the proxy, like other players.
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 127.0.0.1", "127.0.0.1", false)]
    // A proxy that doesn't send the client's address.
    [InlineData("127.0.0.1", "games.example.org", "", "127.0.0.1", true)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 127.0.0.1, 198.51.100.1, 203.0.113.7", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7, ::1", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 203.0.113.7:50123", "203.0.113.7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: 2001:db8::7", "2001:db8::7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: [2001:db8::7]:50123", "2001:db8::7", false)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-For: nonsense", "127.0.0.1", true)]
    [InlineData("127.0.0.1", "localhost", "X-Forwarded-Proto: https", "127.0.0.1", true)]
    // A client that pretends to be a proxy.
    [InlineData("203.0.113.7", "localhost", "X-Forwarded-For: 127.0.0.1", "203.0.113.7", true)]
    public void Forwarded_client_addresses_are_only_accepted_from_trusted_proxies(
        string from, string host, string header, string expected, bool isReported)
    {
        var context = new DefaultHttpContext();
        context.Connection.RemoteIpAddress = IPAddress.Parse(from);
        context.Request.Host = new(host);
        if (header.Split(": ") is [var name, var value])
            context.Request.Headers[name] = value;
        var messages = new List<string>();
        Assert.Equal(expected, $"{new ClientAddressResolver(["127.0.0.1", "::1"], new FaultLog(messages.Add)).ResolveAddress(context)}");
        Assert.Equal(isReported, messages.Count > 0);
    }

    /// <summary>
    /// The system may report an IPv4 address as a mapped IPv6 one. A proxy that isn't recognised could only open 300 connections, like a client.
    /// </summary>
    [Theory]
    [InlineData("192.0.2.7", true)]
    [InlineData("::ffff:192.0.2.7", true)]
    [InlineData("192.0.2.8", false)]
    public void A_trusted_proxy_on_another_machine_is_recognised_by_its_address(string from, bool expected) =>
        Assert.Equal(expected, new ClientAddressResolver(["192.0.2.7"], new FaultLog(_ => { })).IsTrustedProxy(IPAddress.Parse(from)));

    [Fact]
    public void The_log_writes_repeated_errors_once_and_never_throws()
    {
        var messages = new List<string>();
        var log = new FaultLog(text =>
        {
            messages.Add(text);
            throw new IOException("The disk is full");
        });
        for (var time = 0; time < 100; time++)
        {
            log.Report("The same");
            log.Report(new InvalidOperationException($"{time}"));
        }
        Assert.Equal(2, messages.Count);
    }

    [Fact]
    public void Messages_caused_by_clients_cannot_suppress_other_errors_in_the_log()
    {
        var messages = new List<string>();
        var log = new FaultLog(messages.Add);
        for (var game = 0; game < 1000; game++)
            log.Report($"A game at 2001:db8::{game:x} was rejected", isCausedByClient: true);
        log.Report("The disk is full");
        Assert.EndsWith("The disk is full", messages[^1]);
        Assert.InRange(messages.Count, 2, 100);
    }
}
