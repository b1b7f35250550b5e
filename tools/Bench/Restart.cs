using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>A full server has just started again: all who played come back at once.</summary>
internal static class Restart
{
    /// <summary>What somebody has won who plays for years.</summary>
    private const int Levels = 1800;

    /// <summary>Each player asks as often as five real ones: the machine need not carry all their sockets.</summary>
    private const double SecondsBetweenRequests = Server.SecondsBetweenRequests / 5;

    private const int Seconds = 60;

    /// <summary>As the game has it.</summary>
    private static readonly TimeSpan _patience = TimeSpan.FromSeconds(3);

    /// <param name="players">They are known to the server, and nobody has come back yet.</param>
    public static async Task Measure(int players)
    {
        using var home = new TemporaryFolder();
        var all = Make(Path.Combine(home.Path, "world.db"), players);
        var clock = Stopwatch.StartNew();
        using var server = Server.Start(home.Path, out var address);
        Report.Line("a server that starts again is there after", $"{clock.Elapsed.TotalSeconds:0.0} s", "", $"{players} players with {Levels} levels each");
        try
        {
            clock.Restart();
            var (cameBack, waits, refused) = (new ConcurrentBag<double>(), new ConcurrentBag<double>(), 0);
            using var end = new CancellationTokenSource(TimeSpan.FromSeconds(Seconds));
            await Task.WhenAll(all.Select((player, i) => Task.Run(() => Play(player, new Random(i)))));
            var back = cameBack.Order().ToArray();
            var sorted = waits.Order().ToArray();
            Report.Line($"of {players} players back within a minute", $"{100.0 * back.Length / players:0.0} %", "99 %",
                back.ElementAtOrDefault(players * 99 / 100) is > 0 and var most ? $"99 of 100 after {most:0} s; {refused} times sent away, or not answered in time"
                    : $"{refused} times sent away, or not answered in time");
            Report.Line("meanwhile 99 of 100 requests of those who are back answered in", $"{sorted[sorted.Length * 99 / 100]:0} ms", "100 ms",
                $"half in {sorted[sorted.Length / 2]:0} ms; {sorted.Length} requests");

            async Task Play(Account player, Random random)
            {
                SocketGuest? guest = null;
                for (var wasBack = false; ;)
                {
                    await Task.Delay(TimeSpan.FromSeconds(-Math.Log(1 - random.NextDouble()) * SecondsBetweenRequests), end.Token)
                        .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                    if (end.IsCancellationRequested)
                        break;
                    try
                    {
                        if (guest is null)
                        {
                            guest = await SocketGuest.Open(address, @as: player, patience: _patience);
                            if (!(await guest.Ask("user_reload", ("levels", Levels), ("stars", Levels + 2))).Exists)
                                throw new WebSocketException("The server has hung up");
                            if (!wasBack)
                                cameBack.Add(clock.Elapsed.TotalSeconds);
                            wasBack = true;
                        }
                        var asked = Stopwatch.GetTimestamp();
                        await guest.Ask("golden_match");
                        waits.Add(Stopwatch.GetElapsedTime(asked).TotalMilliseconds);
                    }
                    catch (Exception error) when (error is WebSocketException or OperationCanceledException)
                    {
                        Interlocked.Increment(ref refused);
                        guest?.Dispose();
                        guest = null;
                    }
                }
                guest?.Dispose();
            }
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    /// <summary>They have come a month ago, and won all those levels on one day without a connection.</summary>
    private static List<Account> Make(string file, int players)
    {
        var (now, made) = (DateTime.UtcNow.AddDays(-30), new List<Account>());
        using var world = new GameWorld(new() { DataFile = file, Salt = SocketGuest.Salt, Clock = () => now });
        foreach (var some in Enumerable.Range(0, players).Chunk(100))
        {
            var guests = some.Select(_ => new Guest(world)).ToList();
            guests.ForEach(static guest => guest.Say("user_register", ("device_id", $"{Guid.NewGuid():N}"), ("language", "en")));
            world.Commit();
            now = now.AddDays(10);
            foreach (var guest in guests)
            {
                made.Add(new(guest.Heard["user_id"].Text, guest.Heard["access_token"].Text));
                guest.Say("user_auth", ("user_id", made[^1].Id), ("access_token", made[^1].Token));
                guest.Say("level_complete", ("type", "normal"), ("level", Levels), ("stars", 3));
                for (var i = 0; i < 20; i++)
                    guest.Say("golden_match");
            }
            world.Commit();
            guests.ForEach(guest => world.Leave(guest.Visit));
            now = now.AddDays(-10);
        }
        return made;
    }

    private sealed class Guest
    {
        private readonly GameWorld _world;
        private int _id;

        public Guest(GameWorld world) => (_world, Visit) = (world, new(message =>
        {
            JsonData.TryParse(message, out var heard);
            Heard = heard;
        }, static () => { }));

        public Visit Visit { get; }

        /// <summary>The last answer.</summary>
        public JsonData Heard { get; private set; }

        public void Say(string request, params (string, object)[] parameters) => _world.Take(Visit, SocketGuest.Write(request, _id++, parameters));
    }
}
