using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Measures how fast a server responds in the first minute after a restart, when all players reconnect.</summary>
internal sealed class ServerRestartBenchmark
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

    private readonly ConcurrentBag<double> _reconnectSeconds = [];
    private readonly ConcurrentBag<double> _responseMilliseconds = [];
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private readonly string _address;
    private int _failedAttemptCount;

    private ServerRestartBenchmark(string address) => _address = address;

    /// <param name="playerCount">Number of registered players who reconnect.</param>
    public static async Task MeasureReconnecting(int playerCount)
    {
        using var home = new TemporaryFolder();
        var accounts = CreatePlayers(Path.Combine(home.Path, "world.db"), playerCount);
        var startClock = Stopwatch.StartNew();
        using var server = ServerBenchmark.StartServer(home.Path, out var address);
        Report.WriteLine("the restarted server is ready after", $"{startClock.Elapsed.TotalSeconds:0.0} s",
            remark: $"{playerCount} players with {LevelsPerPlayer} levels each");
        try
        {
            var benchmark = new ServerRestartBenchmark(address);
            using var testEnd = new CancellationTokenSource(TimeSpan.FromSeconds(DurationSeconds));
            await Task.WhenAll(accounts.Select((account, i) => Task.Run(() => benchmark.SimulatePlayer(account, new Random(i), testEnd.Token))));
            benchmark.WriteResults(playerCount);
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    private void WriteResults(int playerCount)
    {
        var reconnectSeconds = _reconnectSeconds.Order().ToArray();
        var remark = $"{_failedAttemptCount} attempts refused or timed out";
        var have99PercentReconnected = reconnectSeconds.Length > playerCount * 99 / 100;
        if (have99PercentReconnected)
            remark = $"99 % after {reconnectSeconds[playerCount * 99 / 100]:0} s; {remark}";
        Report.WriteLine($"of {playerCount} players reconnected within a minute", $"{100.0 * reconnectSeconds.Length / playerCount:0.0} %", "99 %", remark);

        var responseMilliseconds = _responseMilliseconds.Order().ToArray();
        Report.WriteLine("99 % of requests in that minute answered within", $"{responseMilliseconds[responseMilliseconds.Length * 99 / 100]:0} ms", "100 ms",
            $"half within {responseMilliseconds[responseMilliseconds.Length / 2]:0} ms; {responseMilliseconds.Length} requests");
    }

    /// <summary>Sends requests until the test ends. After each failure, connects again before the next request.</summary>
    private async Task SimulatePlayer(Account account, Random random, CancellationToken testEnd)
    {
        TestClient? client = null;
        var hasReconnected = false;
        while (true)
        {
            var waitSeconds = ServerBenchmark.GetRandomWaitSeconds(random, SecondsBetweenRequests);
            await Task.Delay(TimeSpan.FromSeconds(waitSeconds), testEnd).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            if (testEnd.IsCancellationRequested)
                break;
            try
            {
                if (client is null)
                {
                    client = await TestClient.Connect(_address, account: account, timeout: _responseTimeout);
                    var response = await client.SendRequest("user_reload", ("levels", LevelsPerPlayer), ("stars", LevelsPerPlayer + 2));
                    if (!response.Exists)
                        throw new WebSocketException("The server has closed the connection");
                    if (!hasReconnected)
                        _reconnectSeconds.Add(_clock.Elapsed.TotalSeconds);
                    hasReconnected = true;
                }
                var requestStart = Stopwatch.GetTimestamp();
                await client.SendRequest("golden_match");
                _responseMilliseconds.Add(Stopwatch.GetElapsedTime(requestStart).TotalMilliseconds);
            }
            catch (Exception error) when (error is WebSocketException or OperationCanceledException)
            {
                Interlocked.Increment(ref _failedAttemptCount);
                client?.Dispose();
                client = null;
            }
        }
        client?.Dispose();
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
            // Register these players, and let each win the levels ten days later.
            var clients = batch.Select(_ => new Client(world)).ToList();
            clients.ForEach(static client => client.Send("user_register", ("device_id", $"{Guid.NewGuid():N}"), ("language", "en")));
            world.Commit();
            now = now.AddDays(10);
            foreach (var client in clients)
            {
                var account = new Account(client.LastMessage["user_id"].Text, client.LastMessage["access_token"].Text);
                accounts.Add(account);
                client.Send("user_auth", ("user_id", account.Id), ("access_token", account.Token));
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
            Session = new Session(StoreMessage, static () => { });
        }

        public Session Session { get; }

        /// <summary>The last message from the server.</summary>
        public JsonData LastMessage { get; private set; }

        private void StoreMessage(string message)
        {
            JsonData.TryParse(message, out var response);
            LastMessage = response;
        }

        public void Send(string request, params (string, object)[] parameters) =>
            _world.Process(Session, TestClient.CreateMessage(request, _nextRequestId++, parameters));
    }
}
