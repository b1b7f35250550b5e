using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Measures a full server after a restart, when all players reconnect at once.</summary>
internal static class Restart
{
    /// <summary>Number of levels that each player has won, as after years of playing.</summary>
    private const int Levels = 1800;

    /// <summary>Each simulated player sends as many requests as five real ones, so that the test needs fewer sockets.</summary>
    private const double SecondsBetweenRequests = Server.SecondsBetweenRequests / 5;

    private const int Seconds = 60;

    /// <summary>The game's default timeout for responses.</summary>
    private static readonly TimeSpan _patience = TimeSpan.FromSeconds(3);

    /// <param name="players">Number of registered players who reconnect.</param>
    public static async Task Measure(int players)
    {
        using var home = new TemporaryFolder();
        var all = Make(Path.Combine(home.Path, "world.db"), players);
        var clock = Stopwatch.StartNew();
        using var server = Server.Start(home.Path, out var address);
        Report.Line("the restarted server is ready after", $"{clock.Elapsed.TotalSeconds:0.0} s", "", $"{players} players with {Levels} levels each");
        try
        {
            clock.Restart();
            var (cameBack, waits, refused) = (new ConcurrentBag<double>(), new ConcurrentBag<double>(), 0);
            using var end = new CancellationTokenSource(TimeSpan.FromSeconds(Seconds));
            await Task.WhenAll(all.Select((player, i) => Task.Run(() => Play(player, new Random(i)))));
            var back = cameBack.Order().ToArray();
            var sorted = waits.Order().ToArray();
            Report.Line($"of {players} players reconnected within a minute", $"{100.0 * back.Length / players:0.0} %", "99 %",
                back.ElementAtOrDefault(players * 99 / 100) is > 0 and var most ? $"99 % after {most:0} s; {refused} attempts refused or timed out"
                    : $"{refused} attempts refused or timed out");
            Report.Line("99 % of requests in that minute answered within", $"{sorted[sorted.Length * 99 / 100]:0} ms", "100 ms",
                $"half within {sorted[sorted.Length / 2]:0} ms; {sorted.Length} requests");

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
                                throw new WebSocketException("The server has closed the connection");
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

    /// <summary>Creates players who registered a month ago, then won all their levels offline, and reported them at once.</summary>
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

        /// <summary>The last message from the server.</summary>
        public JsonData Heard { get; private set; }

        public void Say(string request, params (string, object)[] parameters) => _world.Take(Visit, SocketGuest.Write(request, _id++, parameters));
    }
}
