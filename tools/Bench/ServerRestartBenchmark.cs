using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Measures how fast a server responds in the first minute after a restart, when all players reconnect.</summary>
internal static class ServerRestartBenchmark
{
    /// <summary>Number of levels that each player has won. A real player needs years for that.</summary>
    private const int LevelsPerPlayer = 1800;

    /// <summary>
    /// Average time between two requests from a player. Each simulated player replaces five real ones, so that the benchmark needs fewer sockets.
    /// </summary>
    private const double SecondsBetweenRequests = ServerBenchmark.AverageSecondsBetweenRequests / 5;

    private const int DurationSeconds = 60;

    /// <summary>The game's default timeout for responses.</summary>
    private static readonly TimeSpan _responseTimeout = TimeSpan.FromSeconds(3);

    /// <param name="playerCount">Number of registered players who reconnect.</param>
    public static async Task MeasureReconnecting(int playerCount)
    {
        using var home = new TemporaryFolder();
        var accounts = CreatePlayers(Path.Combine(home.Path, "world.db"), playerCount);
        var clock = Stopwatch.StartNew();
        using var server = ServerBenchmark.StartServer(home.Path, out var address);
        Report.WriteLine("the restarted server is ready after", $"{clock.Elapsed.TotalSeconds:0.0} s", "",
            $"{playerCount} players with {LevelsPerPlayer} levels each");
        try
        {
            clock.Restart();
            var reconnectTimes = new ConcurrentBag<double>();
            var responseTimes = new ConcurrentBag<double>();
            var failedAttemptCount = 0;
            using var testEnd = new CancellationTokenSource(TimeSpan.FromSeconds(DurationSeconds));
            await Task.WhenAll(accounts.Select((player, i) => Task.Run(() => SimulatePlayer(player, new Random(i)))));
            var sortedReconnectTimes = reconnectTimes.Order().ToArray();
            var sortedResponseTimes = responseTimes.Order().ToArray();
            Report.WriteLine($"of {playerCount} players reconnected within a minute", $"{100.0 * sortedReconnectTimes.Length / playerCount:0.0} %", "99 %",
                sortedReconnectTimes.ElementAtOrDefault(playerCount * 99 / 100) is > 0 and var secondsFor99Percent
                    ? $"99 % after {secondsFor99Percent:0} s; {failedAttemptCount} attempts refused or timed out"
                    : $"{failedAttemptCount} attempts refused or timed out");
            Report.WriteLine("99 % of requests in that minute answered within", $"{sortedResponseTimes[sortedResponseTimes.Length * 99 / 100]:0} ms", "100 ms",
                $"half within {sortedResponseTimes[sortedResponseTimes.Length / 2]:0} ms; {sortedResponseTimes.Length} requests");

            async Task SimulatePlayer(Account account, Random random)
            {
                TestClient? client = null;
                for (var hasReconnected = false; ;)
                {
                    await Task.Delay(TimeSpan.FromSeconds(-Math.Log(1 - random.NextDouble()) * SecondsBetweenRequests), testEnd.Token)
                        .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
                    if (testEnd.IsCancellationRequested)
                        break;
                    try
                    {
                        if (client is null)
                        {
                            client = await TestClient.Connect(address, account: account, timeout: _responseTimeout);
                            if (!(await client.SendRequest("user_reload", ("levels", LevelsPerPlayer), ("stars", LevelsPerPlayer + 2))).Exists)
                                throw new WebSocketException("The server has closed the connection");
                            if (!hasReconnected)
                                reconnectTimes.Add(clock.Elapsed.TotalSeconds);
                            hasReconnected = true;
                        }
                        var requestStart = Stopwatch.GetTimestamp();
                        await client.SendRequest("golden_match");
                        responseTimes.Add(Stopwatch.GetElapsedTime(requestStart).TotalMilliseconds);
                    }
                    catch (Exception error) when (error is WebSocketException or OperationCanceledException)
                    {
                        Interlocked.Increment(ref failedAttemptCount);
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
    /// Creates players who have won <see cref="LevelsPerPlayer"/> levels. They only report the last level, as the server then counts all earlier levels as
    /// won, too. This report comes ten days after the registration, because the server accepts at most one level for each minute in between.
    /// </summary>
    private static List<Account> CreatePlayers(string databasePath, int playerCount)
    {
        var now = DateTime.UtcNow.AddDays(-30);
        var accounts = new List<Account>();
        using var world = new GameWorld(new() { DataFile = databasePath, SignatureSalt = TestClient.Salt, Clock = () => now });
        foreach (var batch in Enumerable.Range(0, playerCount).Chunk(100))
        {
            var clients = batch.Select(_ => new Client(world)).ToList();
            clients.ForEach(static client => client.Send("user_register", ("device_id", $"{Guid.NewGuid():N}"), ("language", "en")));
            world.Commit();
            now = now.AddDays(10);
            foreach (var client in clients)
            {
                accounts.Add(new(client.LastMessage["user_id"].Text, client.LastMessage["access_token"].Text));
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
        private int _nextRequestId;

        public Client(GameWorld world)
        {
            _world = world;
            Session = new(message =>
        {
            JsonData.TryParse(message, out var response);
            LastMessage = response;
        }, static () => { });
        }

        public Session Session { get; }

        /// <summary>The last message from the server.</summary>
        public JsonData LastMessage { get; private set; }

        public void Send(string request, params (string, object)[] parameters) =>
            _world.Process(Session, TestClient.CreateMessage(request, _nextRequestId++, parameters));
    }
}
