using System.Net;

namespace Morvane.Server.Tests;

/// <summary>What one address can take from all the others.</summary>
public class GuestsTests
{
    private static CancellationToken Stop => TestContext.Current.CancellationToken;

    /// <summary>Two addresses, and whether they are one home.</summary>
    [Theory]
    [InlineData("203.0.113.7", "203.0.113.7", true)]
    [InlineData("203.0.113.7", "::ffff:203.0.113.7", true)]
    [InlineData("203.0.113.7", "203.0.113.8", false)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:2:ffff:eeee:dddd:cccc", true)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:ff::1", true)]
    [InlineData("2001:db8:1:2::1", "2001:db8:1:102::1", false)]
    public void A_home_shares_its_places_and_its_new_players(string first, string second, bool isOne)
    {
        var guests = new Guests();
        for (var socket = 0; socket < 200; socket++)
            Assert.NotNull(guests.Enter(IPAddress.Parse(first)));
        var other = guests.Enter(IPAddress.Parse(second));
        Assert.Equal(isOne, other is null);
        if (other is null)
            return;
        Assert.Equal(60, Enumerable.Range(0, 100).Count(_ => other.MayRegister()));
        guests.Leave(other);
    }

    [Fact]
    public void Who_loads_files_without_end_gets_no_more_of_them()
    {
        var (guests, greedy, other) = (new Guests(), IPAddress.Parse("203.0.113.7"), IPAddress.Parse("203.0.113.8"));
        Assert.All(Enumerable.Range(0, 5_000), _ => Assert.NotNull(guests.Load(greedy)));
        Assert.Contains(Enumerable.Range(0, 50_000), _ => guests.Load(greedy) is null);
        Assert.True(guests.Load(other) is not null && guests.Enter(greedy) is not null);
    }

    /// <summary>What requests take of the world's seconds and of its disk.</summary>
    [Theory]
    [InlineData(0.1, 0)]
    [InlineData(0, 1_000_000)]
    public void Who_takes_too_much_of_the_world_has_to_wait(double seconds, long bytes)
    {
        var guest = new Guests().Enter(IPAddress.Parse("203.0.113.7"))!;
        for (var request = 0; request < 90; request++, guest.Pay(TimeSpan.FromSeconds(seconds), bytes))
            Assert.Equal(TimeSpan.Zero, guest.Wait);
        guest.Pay(50 * TimeSpan.FromSeconds(seconds), 50 * bytes);
        Assert.True(guest.Wait.TotalSeconds > 10);
    }

    [Fact]
    public async Task A_game_that_does_not_read_is_sent_away_before_the_others_of_its_home_wait_for_long()
    {
        var (guest, gone) = (new Guests().Enter(IPAddress.Parse("203.0.113.7"))!, new List<int>());
        foreach (var signs in (int[])[1000, 3_000_000, 2_000_000, 0])
        {
            Unread unread = null!;
            unread = guest.Open(() =>
            {
                gone.Add(signs);
                unread.Add(-signs);
            });
            unread.Add(signs);
        }
        await guest.CatchUp(TestContext.Current.CancellationToken).WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
        Assert.Equal([3_000_000], gone);
    }

    [Fact]
    public void When_nobody_reads_those_go_for_whom_most_of_it_waits()
    {
        var (guests, gone) = (new Guests(), new List<int>());
        for (var home = 1; home <= 9; home++)
        {
            var (guest, signs) = (guests.Enter(IPAddress.Parse($"203.0.113.{home}"))!, home * 500_000);
            guest.Open(() => gone.Add(signs)).Add(signs);
        }
        guests.MakeRoom();
        Assert.Equal([4_500_000, 4_000_000], gone);
    }

    [Fact]
    public async Task While_a_crowd_waits_at_the_door_newcomers_are_sent_away()
    {
        var door = new Door();
        using var entered = new ManualResetEventSlim();
        using var open = new ManualResetEventSlim();
        var inside = Task.Run(() => door.Enter(new Guest(0), isNew: true, () => { entered.Set(); open.Wait(Stop); }, Stop), Stop);
        // All others would else be through before he comes.
        entered.Wait(Stop);
        var others = Enumerable.Range(0, 200).Select(_ => Task.Run(() => door.Enter(new Guest(0), isNew: true, static () => { }, Stop), Stop)).ToArray();
        var wasCrowded = SpinWait.SpinUntil(() => door.IsCrowded, 60_000);
        open.Set();
        Assert.True(wasCrowded);
        await Task.WhenAll([inside, .. others]);
        Assert.False(door.IsCrowded);
    }

    [Fact]
    public async Task Players_go_before_newcomers_but_not_for_ever()
    {
        var (door, order) = (new Door(), "");
        using var open = new ManualResetEventSlim();
        using var entered = new ManualResetEventSlim();
        Task Come(string who) => door.Enter(new Guest(0), who == "n", () => order += who, Stop);
        var all = new List<Task>
        {
            door.Enter(new Guest(0), isNew: true, () =>
            {
                entered.Set();
                open.Wait(Stop);
            }, Stop),
        };
        entered.Wait(Stop);
        all.AddRange([Come("n"), Come("n"), .. Enumerable.Range(0, 12).Select(_ => Come("p"))]);
        open.Set();
        await Task.WhenAll(all);
        Assert.Equal("ppppppppppnppn", order);
    }
}
