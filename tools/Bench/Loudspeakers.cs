using System.ComponentModel;
using System.Diagnostics;
using Morvane.Base;

namespace Morvane.Bench;

/// <summary>What sound costs where a sound server plays it: that asks for a little more many times a second.</summary>
internal static class Loudspeakers
{
    private sealed class Findings
    {
        public bool HasScreen;
        public double Work;
    }

    public static void Measure()
    {
        using var home = new TemporaryFolder();
        using var server = StartServer(home.Path);
        if (server is null)
        {
            Report.Line("the first level, with sound", "", "", "not measured: PulseAudio is not installed");
            return;
        }
        var (silent, loud) = (Ask("dummy"), Ask("pulseaudio"));
        server.Kill();
        server.WaitForExit();
        if (!loud.HasScreen)
        {
            Report.Line("the first level, with sound", "", "", "not measured: there is no screen here, but xvfb-run makes one");
            return;
        }
        Report.Line("the first level, to nobody's ears", $"{silent.Work:0.0} %", "", "of one core");
        Report.Line("the same with PulseAudio", $"{loud.Work:0.0} %", $"{1.3 * silent.Work:0.0} %", "without the work of the sound server");
    }

    private static Findings Ask(string driver)
    {
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", driver);
        var found = Child.Ask<Findings>("loudspeakers", "20");
        Environment.SetEnvironmentVariable("SDL_AUDIO_DRIVER", null);
        return found;
    }

    /// <summary>One whose sounds nobody hears, for this program and those that it starts. If they are killed, it ends by itself.</summary>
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

    public static int Run(float seconds)
    {
        using var home = new TemporaryFolder();
        using var pilot = Child.Start(home.Path, quiet: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        pilot.Do("wait for playing 20");
        Child.Wait(pilot, 15);
        Console.WriteLine(Json.Write(new Findings { HasScreen = true, Work = Child.WorkIn(pilot, seconds) }));
        return 0;
    }
}
