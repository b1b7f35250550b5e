using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Measures how fast a server responds in the first minute after a restart, when all players reconnect.</summary>
internal static class Restart
{
    /// <summary>Number of levels that each player has won. Real players need years for so many.</summary>
    private const int LevelsPerPlayer = 1800;

    /// <summary>
    /// Average time between two requests from a player. Each simulated player replaces five real ones, so that the benchmark needs fewer sockets.
    /// </summary>
    private const double SecondsBetweenRequests = ServerLoad.SecondsBetweenRequests / 5;

    private const int DurationSeconds = 60;

    /// <summary>The game's default timeout for responses.</summary>
    private static readonly TimeSpan _timeout = TimeSpan.FromSeconds(3);

    /// <param name="players">Number of registered players who reconnect.</param>
    public static async Task Measure(int players)
    {
        using var home = new TemporaryFolder();
        var all = CreatePlayers(Path.Combine(home.Path, "world.db"), players);
        var clock = Stopwatch.StartNew();
        using var server = ServerLoad.StartServer(home.Path, out var address);
        Report.WriteLine("the restarted server is ready after", $"{clock.Elapsed.TotalSeconds:0.0} s", "",
            $"{players} players with {LevelsPerPlayer} levels each");
        try
        {
            clock.Restart();
            var (reconnectTimes, responseTimes, refused) = (new ConcurrentBag<double>(), new ConcurrentBag<double>(), 0);
            using var end = new CancellationTokenSource(TimeSpan.FromSeconds(DurationSeconds));
            await Task.WhenAll(all.Select((player, i) => Task.Run(() => SimulatePlayer(player, new Random(i)))));
            var sortedReconnectTimes = reconnectTimes.Order().ToArray();
            var sorted = responseTimes.Order().ToArray();
            Report.WriteLine($"of {players} players reconnected within a minute", $"{100.0 * sortedReconnectTimes.Length / players:0.0} %", "99 %",
                sortedReconnectTimes.ElementAtOrDefault(players * 99 / 100) is > 0 and var most
                    ? $"99 % after {most:0} s; {refused} attempts refused or timed out"
                    : $"{refused} attempts refused or timed out");
            Report.WriteLine("99 % of requests in that minute answered within", $"{sorted[sorted.Length * 99 / 100]:0} ms", "100 ms",
                $"half within {sorted[sorted.Length / 2]:0} ms; {sorted.Length} requests");

            async Task SimulatePlayer(Account player, Random random)
            {
                TestClient? client = null;
                for (var hasReconnected = false; ;)
                {
                    await Task.Delay(TimeSpan.FromSeconds(-Math.Log(1 - random.NextDouble()) * SecondsBetweenRequests), end.Token)
                        .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                    if (end.IsCancellationRequested)
                        break;
                    try
                    {
                        if (client is null)
                        {
                            client = await TestClient.Connect(address, account: player, timeout: _timeout);
                            if (!(await client.Request("user_reload", ("levels", LevelsPerPlayer), ("stars", LevelsPerPlayer + 2))).Exists)
                                throw new WebSocketException("The server has closed the connection");
                            if (!hasReconnected)
                                reconnectTimes.Add(clock.Elapsed.TotalSeconds);
                            hasReconnected = true;
                        }
                        var requestStart = Stopwatch.GetTimestamp();
                        await client.Request("golden_match");
                        responseTimes.Add(Stopwatch.GetElapsedTime(requestStart).TotalMilliseconds);
                    }
                    catch (Exception error) when (error is WebSocketException or OperationCanceledException)
                    {
                        Interlocked.Increment(ref refused);
                        client?.Dispose();
                        client = null;
                    }
                }
                client?.Dispose();
            }
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    /// <summary>
    /// Creates players who registered a month ago and, ten days later, reported that they had won their last level. The server then counts all earlier
    /// levels as won, too. On the first day it wouldn't accept so many, as nobody wins more than one level per minute.
    /// </summary>
    private static List<Account> CreatePlayers(string file, int players)
    {
        var (now, accounts) = (DateTime.UtcNow.AddDays(-30), new List<Account>());
        using var world = new GameWorld(new() { DataFile = file, Salt = TestClient.Salt, Clock = () => now });
        foreach (var batch in Enumerable.Range(0, players).Chunk(100))
        {
            var clients = batch.Select(_ => new Client(world)).ToList();
            clients.ForEach(static client => client.Send("user_register", ("device_id", $"{Guid.NewGuid():N}"), ("language", "en")));
            world.Commit();
            now = now.AddDays(10);
            foreach (var client in clients)
            {
                accounts.Add(new(client.Response["user_id"].Text, client.Response["access_token"].Text));
                client.Send("user_auth", ("user_id", accounts[^1].Id), ("access_token", accounts[^1].Token));
                client.Send("level_complete", ("type", "normal"), ("level", LevelsPerPlayer), ("stars", 3));
                for (var i = 0; i < 20; i++)
                    client.Send("golden_match");
            }
            world.Commit();
            clients.ForEach(client => world.Disconnect(client.Session));
            now = now.AddDays(-10);
        }
        return accounts;
    }

    private sealed class Client
    {
        private readonly GameWorld _world;
        private int _nextId;

        public Client(GameWorld world) => (_world, Session) = (world, new(message =>
        {
            JsonData.TryParse(message, out var response);
            Response = response;
        }, static () => { }));

        public Session Session { get; }

        /// <summary>The last message from the server.</summary>
        public JsonData Response { get; private set; }

        public void Send(string request, params (string, object)[] parameters) =>
            _world.Process(Session, TestClient.CreateMessage(request, _nextId++, parameters));
    }
}
