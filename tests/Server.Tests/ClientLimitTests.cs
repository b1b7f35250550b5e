/*
 * Checks the limits that keep one client from using up the server, and the order in which
 * RequestScheduler runs requests. ClientRegistry hands out a client object for an address, and
 * addresses of one household share it. Through that object, the tests use up connections,
 * registrations, processing time, disk space and unsent data until the limit takes effect. The
 * scheduler tests block the queue with a first request, so that the others are surely waiting when
 * the result is checked.
 */
using System.Net;

namespace Morvane.Server.Tests;

/// <summary>Limits for each client address, and the order in which requests are processed.</summary>
public class ClientLimitTests
{
    /// <summary>
    /// Ends waits when the test run is cancelled, so blocked threads don't hang.
    /// </summary>
    private static CancellationToken Stop => TestContext.Current.CancellationToken;

    /// <summary>Two addresses, and whether they belong to the same household.</summary>
    [Theory]
    [InlineData("203.0.113.7", "203.0.113.7", true)]
    [InlineData("203.0.113.7", "::ffff:203.0.113.7", true)]
    [InlineData("203.0.113.7", "203.0.113.8", false)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:2:ffff:eeee:dddd:cccc", true)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:ff::1", true)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:102::1", false)]
    public void Addresses_of_one_household_share_the_limits_for_connections_and_new_players(string first, string second, bool isSame)
    {
        var clients = new ClientRegistry();
        // The first address takes 200 connections, after which its household gets no more. IPv6
        // addresses count as one household if their first 56 bits agree: the groups 2 and ff share
        // the upper byte 00, but 102 has 01.
        for (var socket = 0; socket < 200; socket++)
            Assert.NotNull(clients.TryAcquireWebSocketSlot(IPAddress.Parse(first)));
        var other = clients.TryAcquireWebSocketSlot(IPAddress.Parse(second));
        Assert.Equal(isSame, other is null);
        if (other is null)
            return;
        // A different household has its full quota left: of 100 attempts, exactly 60 succeed.
        Assert.Equal(60, Enumerable.Range(0, 100).Count(_ => other.TryUseRegistrationQuota()));
        clients.ReleaseWebSocketSlot(other);
    }

    [Fact]
    public void An_address_that_downloads_too_much_gets_no_more_files_but_can_still_play()
    {
        var clients = new ClientRegistry();
        var greedy = IPAddress.Parse("203.0.113.7");
        var other = IPAddress.Parse("203.0.113.8");
        // The first refusal may come anywhere after 5,000 downloads, but within the next 50,000.
        Assert.All(Enumerable.Range(0, 5_000), _ => Assert.NotNull(clients.TryUseDownloadQuota(greedy)));
        Assert.Contains(Enumerable.Range(0, 50_000), _ => clients.TryUseDownloadQuota(greedy) is null);
        Assert.True(clients.TryUseDownloadQuota(other) is not null && clients.TryAcquireWebSocketSlot(greedy) is not null);
    }

    /// <summary>Seconds of processing time, and bytes of disk space, that each request uses.</summary>
    [Theory]
    [InlineData(0.1, 0)]
    [InlineData(0, 1_000_000)]
    public void Clients_that_use_too_much_processing_time_or_disk_space_have_to_wait(double seconds, long bytes)
    {
        var client = new ClientRegistry().TryAcquireWebSocketSlot(IPAddress.Parse("203.0.113.7"))!;
        // The delay is checked before each use is counted, so it must still be zero after 89 uses,
        // which is 8.9 seconds or 89 MB. The 50 uses added below bring the total to 14 seconds or
        // 140 MB.
        for (var request = 0; request < 90; request++, client.CountUsage(TimeSpan.FromSeconds(seconds), bytes))
            Assert.Equal(TimeSpan.Zero, client.RequestDelay);
        client.CountUsage(50 * TimeSpan.FromSeconds(seconds), 50 * bytes);
        Assert.True(client.RequestDelay.TotalSeconds > 10);
    }

    [Fact]
    public async Task The_connection_with_the_most_unsent_data_is_closed_if_its_client_has_to_wait()
    {
        var client = new ClientRegistry().TryAcquireWebSocketSlot(IPAddress.Parse("203.0.113.7"))!;
        var disconnected = new List<int>();
        foreach (var characters in (int[])[1000, 3_000_000, 2_000_000, 0])
        {
            // Declared before the call because the callback needs the counter that the call
            // returns. The callback deducts the characters as a closed connection would.
            UnsentCharacterCounter counter = null!;
            counter = client.AddUnsentCharacterCounter(() =>
            {
                disconnected.Add(characters);
                counter.Add(-characters);
            });
            counter.Add(characters);
        }
        // Closing the connection with 3,000,000 characters leaves 2,001,000, which must be few
        // enough to end the wait. The timeout turns an endless wait into a failure.
        await client.WaitWhileTooMuchDataIsUnsent(TestContext.Current.CancellationToken)
            .WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
        Assert.Equal([3_000_000], disconnected);
    }

    [Fact]
    public void Clients_with_the_most_unsent_data_are_disconnected_when_there_is_too_much_of_it()
    {
        var clients = new ClientRegistry();
        var disconnected = new List<int>();
        for (var household = 1; household <= 9; household++)
        {
            var client = clients.TryAcquireWebSocketSlot(IPAddress.Parse($"203.0.113.{household}"))!;
            // A variable of its own for each pass, since the callbacks run later and would all see
            // the final value of the loop variable.
            var characters = household * 500_000;
            client.AddUnsentCharacterCounter(() => disconnected.Add(characters)).Add(characters);
        }
        clients.LimitUnsentData();
        // Of 22.5 million characters in total, 18 million would be left without the largest
        // client, and 14 million without the two largest.
        Assert.Equal([4_500_000, 4_000_000], disconnected);
    }

    [Fact]
    public async Task The_server_counts_as_overloaded_while_many_requests_are_waiting()
    {
        var scheduler = new RequestScheduler();
        using var started = new ManualResetEventSlim();
        using var finish = new ManualResetEventSlim();
        var first = Task.Run(() => scheduler.ScheduleRequest(new Client(0), isLowPriority: true, () => { started.Set(); finish.Wait(Stop); }, Stop), Stop);
        // Wait until the first request runs, and blocks the queue. Otherwise, the others could all be finished before it starts.
        started.Wait(Stop);
        var others = Enumerable.Range(0, 200)
            .Select(_ => Task.Run(() => scheduler.ScheduleRequest(new Client(0), isLowPriority: true, static () => { }, Stop), Stop)).ToArray();
        var wasOverloaded = SpinWait.SpinUntil(() => scheduler.IsOverloaded, 60_000);
        // The blocked request is released before the assertion, so that a failure doesn't leave it
        // waiting.
        finish.Set();
        Assert.True(wasOverloaded);
        await Task.WhenAll([first, .. others]);
        Assert.False(scheduler.IsOverloaded);
    }

    [Fact]
    public async Task Requests_of_logged_in_players_precede_logins_but_do_not_block_them()
    {
        var scheduler = new RequestScheduler();
        var order = "";
        using var finish = new ManualResetEventSlim();
        using var started = new ManualResetEventSlim();
        // "n" is a newcomer's login, and "p" a request from a player who is logged in.
        Task Enqueue(string kind) => scheduler.ScheduleRequest(new Client(0), kind == "n", () => order += kind, Stop);
        var all = new List<Task>
        {
            scheduler.ScheduleRequest(new Client(0), isLowPriority: true, () =>
            {
                started.Set();
                finish.Wait(Stop);
            }, Stop),
        };
        started.Wait(Stop);
        all.AddRange([Enqueue("n"), Enqueue("n"), .. Enumerable.Range(0, 12).Select(_ => Enqueue("p"))]);
        finish.Set();
        await Task.WhenAll(all);
        // The logins were queued first, yet ten player requests overtake them. Then one login gets
        // its turn, followed by the last two player requests and the other login.
        Assert.Equal("ppppppppppnppn", order);
    }
}
