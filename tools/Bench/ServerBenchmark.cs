using System.Collections.Concurrent;
using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>
/// Measures the response times and the memory of a single server process under load. This process simulates the players, on the same machine.
/// </summary>
internal static class ServerBenchmark
{
    /// <summary>
    /// Average time between two requests from a player. In a level of three minutes, the game reports the start, the end, and two or three boosters
    /// or golden matches. Sometimes it also sends a "hello".
    /// </summary>
    public const double AverageSecondsBetweenRequests = 40;

    private const int DurationSeconds = 15;

    /// <summary>Requests of the attackers: those that take the most time or make the server write the most data, and one that doesn't exist.</summary>
    private static readonly (string Request, (string, object)[] Parameters)[] _attackRequests =
    [
        ("leaderboards", []), ("golden_tournament", []), ("user_reload", []), ("club_list", []), ("club_search", [("club_name", "a")]), ("golden_match", []),
        ("level_complete", [("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9)]), ("club_create", [("club_name", "Crowd")]),
        ("club_chat", [("text", new string('x', 200))]), ("nonsense", []),
    ];

    /// <param name="playerCount">Number of normal players.</param>
    /// <param name="underAttack">Whether 20 attackers flood the server at the same time, all from the same address.</param>
    public static async Task MeasureResponseTimes(int playerCount, bool underAttack = false)
    {
        using var home = new TemporaryFolder();
        using var server = StartServer(home.Path, out var address);
        try
        {
            // Connect once before the memory is measured, so that the server has loaded its code.
            using (await TestClient.Connect(address))
                await Task.Delay(500);
            var initialMemoryBytes = GetMemoryBytes(server);
            var clients = await ConnectPlayers(address, playerCount);
            var responseTimes = await MeasureResponseTimes(address, clients, underAttack);
            var medianTime = responseTimes[responseTimes.Length / 2];
            Report.WriteLine($"{playerCount} players: half of the requests answered within", $"{medianTime:0} ms", "50 ms",
                $"{responseTimes.Length} requests in {DurationSeconds} s");
            var timeFor99Percent = responseTimes[responseTimes.Length * 99 / 100];
            Report.WriteLine("99 % answered within", $"{timeFor99Percent:0} ms", underAttack ? "100 ms" : "", "saved before the response");
            var memoryBytes = GetMemoryBytes(server);
            Report.WriteLine("memory of the server per player", $"{(memoryBytes - initialMemoryBytes) / playerCount / 1024.0:0} KB", "100 KB",
                $"{memoryBytes >> 20} MB in total");
            foreach (var client in clients)
                client.Dispose();
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    /// <param name="databaseFolder">Folder with the database. If there is no database, the server creates one.</param>
    /// <param name="address">Address to which clients can connect.</param>
    public static Process StartServer(string databaseFolder, out string address)
    {
        var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll")]) { RedirectStandardOutput = true };
        // The server chooses a free port, and prints its address at the end of the first line.
        start.Environment["MORVANE_PORT"] = "0";
        start.Environment["MORVANE_SALT"] = TestClient.Salt;
        start.Environment["MORVANE_DATAFILE"] = Path.Combine(databaseFolder, "world.db");
        var server = Process.Start(start)!;
        address = server.StandardOutput.ReadLine()!.Split(' ')[^1];
        return server;
    }

    /// <summary>Registers new players, and reports how fast the server accepts them.</summary>
    private static async Task<ConcurrentBag<TestClient>> ConnectPlayers(string address, int playerCount)
    {
        var clock = Stopwatch.StartNew();
        var clients = new ConcurrentBag<TestClient>();
        await Parallel.ForAsync(0, playerCount, new ParallelOptions { MaxDegreeOfParallelism = 50 }, async (_, _) =>
        {
            var client = await TestClient.Connect(address);
            await client.SendRequest("user_reload");
            clients.Add(client);
        });
        Report.WriteLine("new players per second, including login and data", $"{playerCount / clock.Elapsed.TotalSeconds:0}", remark: "without TLS");
        return clients;
    }

    /// <returns>The response times of all requests in milliseconds, sorted.</returns>
    private static async Task<double[]> MeasureResponseTimes(string address, ConcurrentBag<TestClient> clients, bool underAttack)
    {
        // Run the attackers in another process. In this process, they would slow down the simulated players.
        using var attackers = underAttack ? Process.Start(Environment.ProcessPath!, [.. ChildProcess.RestartArguments, "child-attackers", address]) : null;
        if (underAttack)
            await Task.Delay(2000);
        var responseTimes = new ConcurrentBag<double>();
        await Task.WhenAll(clients.Select((client, i) => SimulatePlayer(client, i, responseTimes)));
        attackers?.Kill();
        return [.. responseTimes.Order()];
    }

    private static async Task SimulatePlayer(TestClient client, int randomSeed, ConcurrentBag<double> responseTimes)
    {
        var random = new Random(randomSeed);
        var clock = Stopwatch.StartNew();
        var level = 1;
        while (true)
        {
            var waitSeconds = GetRandomWaitSeconds(random, AverageSecondsBetweenRequests);
            if (clock.Elapsed.TotalSeconds + waitSeconds > DurationSeconds)
                return;
            await Task.Delay(TimeSpan.FromSeconds(waitSeconds));
            var requestStart = Stopwatch.GetTimestamp();
            if (random.Next(2) == 0)
                await client.SendRequest("golden_match");
            else
            {
                await client.SendRequest("level_complete", ("type", "normal"), ("level", level), ("stars", 3));
                level++;
            }
            responseTimes.Add(Stopwatch.GetElapsedTime(requestStart).TotalMilliseconds);
        }
    }

    /// <summary>Returns a random time until a player's next request. Like in reality, short times are more frequent than long ones.</summary>
    public static double GetRandomWaitSeconds(Random random, double averageSeconds) => -Math.Log(1 - random.NextDouble()) * averageSeconds;

    /// <summary>Floods the server with requests until the server closes the connections, or until this process is killed.</summary>
    public static Task FloodServer(string address) => Task.WhenAll(Enumerable.Range(0, 20).Select(async attackerIndex =>
    {
        using var client = await TestClient.Connect(address, clientAddress: "203.0.113.7");
        var discarding = client.DiscardMessages();
        for (var id = 100; !discarding.IsCompleted; id++)
        {
            var (request, parameters) = _attackRequests[(id / 500 + attackerIndex) % _attackRequests.Length];
            await client.Send(TestClient.CreateMessage(request, id, parameters));
        }
    }));

    private static long GetMemoryBytes(Process process)
    {
        process.Refresh();
        return process.WorkingSet64;
    }
}
