using System.Collections.Concurrent;
using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>What one server process carries. The players live in this process, on the same machine.</summary>
internal static class Server
{
    /// <summary>A level of three minutes: its start and its end, two or three boosters or golden triples, now and then a hello.</summary>
    public const double SecondsBetweenRequests = 40;

    private const int Seconds = 15;

    /// <summary>What costs the world most, and what writes most.</summary>
    private static readonly (string Request, (string, object)[] Parameters)[] _floods =
    [
        ("leaderboards", []), ("golden_tournament", []), ("user_reload", []), ("club_list", []), ("club_search", [("club_name", "a")]), ("golden_match", []),
        ("level_complete", [("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9)]), ("club_create", [("club_name", "Crowd")]),
        ("club_chat", [("text", new string('x', 200))]), ("nonsense", []),
    ];

    /// <param name="players">Honest ones.</param>
    /// <param name="besieged">Beside them, twenty of one address ask for all that they can.</param>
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
            Report.Line("new players a second: registered, logged in, told", $"{players / clock.Elapsed.TotalSeconds:0}", "", "without TLS");

            // In a process of its own: else it would hold up those who are measured here.
            using var siege = besieged ? Process.Start(Environment.ProcessPath!, [.. Child.OwnArguments, "besiege", address]) : null;
            if (besieged)
                await Task.Delay(2000);
            var waits = new ConcurrentBag<double>();
            await Task.WhenAll(guests.Select((guest, i) => Play(guest, i, waits)));
            siege?.Kill();
            var sorted = waits.Order().ToArray();
            Report.Line($"{players} players at play rate: half answered in", $"{sorted[sorted.Length / 2]:0} ms", "50 ms",
                $"{sorted.Length} requests in {Seconds} s");
            Report.Line("99 of 100 answered in", $"{sorted[sorted.Length * 99 / 100]:0} ms", besieged ? "100 ms" : "", "each on disk before");
            Report.Line("memory of the server for each player", $"{(Memory(server) - before) / players / 1024.0:0} KB", "100 KB",
                $"{Memory(server) >> 20} MB in all");
            foreach (var guest in guests)
                guest.Dispose();
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
    }

    /// <param name="folder">Where its world is, or will be.</param>
    /// <param name="address">It listens there.</param>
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

    /// <summary>Until the process is ended.</summary>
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
