using System.ComponentModel;
using System.Diagnostics;
using Morvane.Base;

namespace Morvane.Bench;

/// <summary>
/// Compares the CPU load of the game with and without PulseAudio. This sound server requests small amounts of data many times per second, which
/// could increase the CPU load.
/// </summary>
internal static class SoundServerBenchmark
{
    private sealed class Measurements
    {
        public bool HasDisplay;
        public double CpuPercent;
    }

    public static void MeasureCpuLoad()
    {
        using var home = new TemporaryFolder();
        using var server = StartSoundServer(home.Path);
        if (server is null)
        {
            Report.WriteLine("the first level, with sound", measured: "", remark: "not measured: PulseAudio is not installed");
            return;
        }
        var withoutOutput = MeasureWithDriver("dummy");
        var withPulseAudio = MeasureWithDriver("pulseaudio");
        server.Kill();
        server.WaitForExit();
        if (!withPulseAudio.HasDisplay)
        {
            Report.WriteNoDisplay("the first level, with sound");
            return;
        }
        Report.WriteLine("CPU load of the first level, without sound output", $"{withoutOutput.CpuPercent:0.0} %", remark: "of one core");
        Report.WriteLine("the same with PulseAudio", $"{withPulseAudio.CpuPercent:0.0} %", $"{1.3 * withoutOutput.CpuPercent:0.0} %",
            "not including the sound server itself");
    }

    private static Measurements MeasureWithDriver(string audioDriver)
    {
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", audioDriver);
        var measurements = ChildProcess.RunProcess<Measurements>("child-loudspeakers", "20");
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", null);
        return measurements;
    }

    /// <summary>
    /// Starts a sound server without a real device, for this program and its child processes. If this program is killed, the sound server exits after
    /// five minutes without clients.
    /// </summary>
    private static Process? StartSoundServer(string runtimeFolder)
    {
        Environment.SetEnvironmentVariable("PULSE_RUNTIME_PATH", runtimeFolder);
        Environment.SetEnvironmentVariable("PULSE_SERVER", $"unix:{runtimeFolder}/native");
        string[] arguments =
        [
            "-n", "--daemonize=no", "--exit-idle-time=300",
            "-L", $"module-native-protocol-unix socket={runtimeFolder}/native",
            "-L", "module-null-sink",
        ];
        try
        {
            return Process.Start(new ProcessStartInfo("pulseaudio", arguments) { RedirectStandardError = true });
        }
        catch (Win32Exception)
        {
            return null;
        }
    }

    /// <summary>Entry point of the child process: plays the first level, and prints the results for the parent process.</summary>
    /// <param name="measuredSeconds">Seconds during which the CPU load is measured.</param>
    public static int PlayAndPrintMeasurements(float measuredSeconds)
    {
        using var home = new TemporaryFolder();
        using var pilot = ChildProcess.StartGame(home.Path, disableAdsAndNews: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Measurements()));
            return 0;
        }
        pilot.Execute("wait for playing 20");
        ChildProcess.RunFramesFor(pilot, 15);
        Console.WriteLine(Json.Write(new Measurements { HasDisplay = true, CpuPercent = ChildProcess.MeasureCpuPercent(pilot, measuredSeconds) }));
        return 0;
    }
}
