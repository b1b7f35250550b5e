using System.ComponentModel;
using System.Diagnostics;
using Morvane.Base;

namespace Morvane.Bench;

/// <summary>
/// Compares the CPU load of the game with and without PulseAudio. Such a sound server requests small amounts of data many times per second, which
/// could take much CPU time.
/// </summary>
internal static class SoundServerLoad
{
    private sealed class Findings
    {
        public bool HasScreen;
        public double ProcessorLoad;
    }

    public static void Measure()
    {
        using var home = new TemporaryFolder();
        using var server = StartServer(home.Path);
        if (server is null)
        {
            Report.WriteLine("the first level, with sound", "", "", "not measured: PulseAudio is not installed");
            return;
        }
        var (silent, loud) = (MeasureWithDriver("dummy"), MeasureWithDriver("pulseaudio"));
        server.Kill();
        server.WaitForExit();
        if (!loud.HasScreen)
        {
            Report.WriteLine("the first level, with sound", "", "", "not measured: there is no display (run it with xvfb-run)");
            return;
        }
        Report.WriteLine("CPU load of the first level, without sound output", $"{silent.ProcessorLoad:0.0} %", "", "of one core");
        Report.WriteLine("the same with PulseAudio", $"{loud.ProcessorLoad:0.0} %", $"{1.3 * silent.ProcessorLoad:0.0} %",
            "not including the sound server itself");
    }

    private static Findings MeasureWithDriver(string driver)
    {
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", driver);
        var found = ChildProcess.RunProcess<Findings>("loudspeakers", "20");
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", null);
        return found;
    }

    /// <summary>
    /// Starts a sound server without a real device, for this program and its child processes. Without any clients, the sound server exits after five
    /// minutes, so that it doesn't stay if this program is killed.
    /// </summary>
    private static Process? StartServer(string home)
    {
        Environment.SetEnvironmentVariable("PULSE_RUNTIME_PATH", home);
        Environment.SetEnvironmentVariable("PULSE_SERVER", $"unix:{home}/native");
        try
        {
            return Process.Start(new ProcessStartInfo("pulseaudio", ["-n", "--daemonize=no", "--exit-idle-time=300",
                "-L", $"module-native-protocol-unix socket={home}/native", "-L", "module-null-sink"]) { RedirectStandardError = true });
        }
        catch (Win32Exception)
        {
            return null;
        }
    }

    /// <summary>Runs in the child process: plays the first level, and prints the results for the parent process.</summary>
    /// <param name="seconds">Seconds during which the CPU load is measured.</param>
    public static int Run(float seconds)
    {
        using var home = new TemporaryFolder();
        using var pilot = ChildProcess.StartGame(home.Path, quiet: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        pilot.Execute("wait for playing 20");
        ChildProcess.Wait(pilot, 15);
        Console.WriteLine(Json.Write(new Findings { HasScreen = true, ProcessorLoad = ChildProcess.MeasureLoad(pilot, seconds) }));
        return 0;
    }
}
