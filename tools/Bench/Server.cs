using System.Collections.Concurrent;
using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>Measures a single server process under load. This process simulates the players, on the same machine.</summary>
internal static class Server
{
    /// <summary>
    /// Average time between two requests of a player. During a level of three minutes, the game reports the start and the end, and two or three uses
    /// of boosters or matches of golden tiles. Sometimes it sends a "hello".
    /// </summary>
    public const double SecondsBetweenRequests = 40;

    private const int Seconds = 15;

    /// <summary>Requests that take most of the server's time, or make it write most data.</summary>
    private static readonly (string Request, (string, object)[] Parameters)[] _floods =
    [
        ("leaderboards", []), ("golden_tournament", []), ("user_reload", []), ("club_list", []), ("club_search", [("club_name", "a")]), ("golden_match", []),
        ("level_complete", [("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9)]), ("club_create", [("club_name", "Crowd")]),
        ("club_chat", [("text", new string('x', 200))]), ("nonsense", []),
    ];

    /// <param name="players">Number of normal players.</param>
    /// <param name="besieged">Whether 20 attackers flood the server at the same time, all from the same address.</param>
    public static async Task Measure(int players, bool besieged = false)
    {
        using var home = new TemporaryFolder();
        using var server = Start(home.Path, out var address);
        try
        {
            using (await SocketGuest.Open(address))
                await Task.Delay(500);
            var before = Memory(server);
            var clock = Stopwatch.StartNew();
            var guests = new ConcurrentBag<SocketGuest>();
            await Parallel.ForAsync(0, players, new ParallelOptions { MaxDegreeOfParallelism = 50 }, async (_, _) =>
            {
                var guest = await SocketGuest.Open(address);
                await guest.Ask("user_reload");
                guests.Add(guest);
            });
            Report.Line("new players per second, including login and data", $"{players / clock.Elapsed.TotalSeconds:0}", "", "without TLS");

            // Run the attackers in another process, otherwise they would slow down the players that are simulated here.
            using var siege = besieged ? Process.Start(Environment.ProcessPath!, [.. Child.OwnArguments, "besiege", address]) : null;
            if (besieged)
                await Task.Delay(2000);
            var waits = new ConcurrentBag<double>();
            await Task.WhenAll(guests.Select((guest, i) => Play(guest, i, waits)));
            siege?.Kill();
            var sorted = waits.Order().ToArray();
            Report.Line($"{players} players: half of the requests answered within", $"{sorted[sorted.Length / 2]:0} ms", "50 ms",
                $"{sorted.Length} requests in {Seconds} s");
            Report.Line("99 % answered within", $"{sorted[sorted.Length * 99 / 100]:0} ms", besieged ? "100 ms" : "", "saved before the response");
            Report.Line("memory of the server per player", $"{(Memory(server) - before) / players / 1024.0:0} KB", "100 KB",
                $"{Memory(server) >> 20} MB in total");
            foreach (var guest in guests)
                guest.Dispose();
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    /// <param name="folder">Folder for the database. If it contains none, a new one is created.</param>
    public static Process Start(string folder, out string address)
    {
        var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll")]) { RedirectStandardOutput = true };
        (start.Environment["MORVANE_PORT"], start.Environment["MORVANE_SALT"]) = ("0", SocketGuest.Salt);
        start.Environment["MORVANE_DATAFILE"] = Path.Combine(folder, "world.db");
        var server = Process.Start(start)!;
        address = server.StandardOutput.ReadLine()!.Split(' ')[^1];
        return server;
    }

    private static async Task Play(SocketGuest guest, int number, ConcurrentBag<double> waits)
    {
        var random = new Random(number);
        var until = Stopwatch.GetTimestamp() + Seconds * Stopwatch.Frequency;
        for (var level = 1; ;)
        {
            var wait = -Math.Log(1 - random.NextDouble()) * SecondsBetweenRequests;
            if (Stopwatch.GetTimestamp() + wait * Stopwatch.Frequency > until)
                return;
            await Task.Delay(TimeSpan.FromSeconds(wait));
            var asked = Stopwatch.GetTimestamp();
            if (random.Next(2) == 0)
                await guest.Ask("golden_match");
            else
                await guest.Ask("level_complete", ("type", "normal"), ("level", level++), ("stars", 3));
            waits.Add(Stopwatch.GetElapsedTime(asked).TotalMilliseconds);
        }
    }

    /// <summary>Floods the server until it closes the connections, or until this process is killed.</summary>
    public static Task Besiege(string address) => Task.WhenAll(Enumerable.Range(0, 20).Select(async number =>
    {
        using var guest = await SocketGuest.Open(address, from: "203.0.113.7");
        var hearing = guest.Ignore();
        for (var id = 100; !hearing.IsCompleted; id++)
        {
            var (request, parameters) = _floods[(id / 500 + number) % _floods.Length];
            await guest.Send(SocketGuest.Write(request, id, parameters));
        }
    }));

    private static long Memory(Process process)
    {
        process.Refresh();
        return process.WorkingSet64;
    }
}
