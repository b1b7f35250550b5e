using System.Collections.Concurrent;
using System.Diagnostics;

namespace Morvane.Bench;

/// <summary>What one server process carries. The players live in this process, on the same machine.</summary>
internal static class Server
{
    /// <summary>A level of three minutes: its start and its end, two or three boosters or golden triples, now and then a hello.</summary>
    private const double SecondsBetweenRequests = 40;

    private const int Seconds = 15;

    public static async Task Measure(int players)
    {
        using var home = new TemporaryFolder();
        var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll")]) { RedirectStandardOutput = true };
        (start.Environment["MORVANE_PORT"], start.Environment["MORVANE_SALT"]) = ("0", SocketGuest.Salt);
        start.Environment["MORVANE_DATAFILE"] = Path.Combine(home.Path, "world.db");
        using var server = Process.Start(start)!;
        try
        {
            var address = server.StandardOutput.ReadLine()!.Split(' ')[^1];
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

            var waits = new ConcurrentBag<double>();
            await Task.WhenAll(guests.Select((guest, i) => Play(guest, i, waits)));
            var sorted = waits.Order().ToArray();
            Report.Line($"{players} players at play rate: half answered in", $"{sorted[sorted.Length / 2]:0} ms",
                "50 ms", $"{sorted.Length} requests in {Seconds} s");
            Report.Line("99 of 100 answered in", $"{sorted[sorted.Length * 99 / 100]:0} ms", "", "each on disk before");
            Report.Line("memory of the server for each player", $"{(Memory(server) - before) / players / 1024.0:0} KB",
                "100 KB", $"{Memory(server) >> 20} MB in all");
            foreach (var guest in guests)
                guest.Dispose();
        }
        finally
        {
            server.Kill();
            await server.WaitForExitAsync();
        }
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

    private static long Memory(Process process)
    {
        process.Refresh();
        return process.WorkingSet64;
    }
}
