using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>The program can't begin here, for a reason that its user can do something about.</summary>
public sealed class CannotStartException(string message) : Exception(message);

/// <summary>Runs a program in a native window.</summary>
public static class DesktopHost
{
    /// <summary>The program may just be ending, and is no more to be spoken to then, or a scanner may hold its files for some seconds.</summary>
    private const int MostTries = 9;

    /// <summary>Names, in the environment, the process in whose place this one comes.</summary>
    private const string Former = "FORMER_PROCESS";

    /// <summary>Shows a message by what Linux desktops have for it.</summary>
    private const string TellWithoutSdl = """
        exec > /dev/null 2>&1
        if command -v zenity; then zenity --error --no-markup --width 400 --title "$0" --text "$1"; else kdialog --title "$0" --error "$1"; fi
        """;

    /// <returns>What the process should end with: 0 if all went well.</returns>
    public static int Run(AppOptions options, Action<App> start)
    {
        try
        {
            Play(options, start);
            return 0;
        }
        catch (CannotStartException error)
        {
            Tell(options.Name, error.Message);
        }
        catch (Exception error)
        {
            Console.Error.WriteLine(error);
            Tell(options.Name, $"{options.Name} can't go on: {error.Message}");
        }
        return 1;
    }

    private static void Play(AppOptions options, Action<App> start)
    {
        SystemLibraries.NeedSdl(options.Name);
        SystemLibraries.NeedSsl(options.Name);
        WaitForFormer();
        using var app = new App(options) { StartAnew = StartAnew };
        for (var tries = 0; !TryOpen(app); tries++)
            if (FrontDoor.Knock(app))
                return;
            else if (tries == MostTries)
                throw new CannotStartException(
                    $"{options.Name} runs already, but does not answer. Perhaps it is open on another computer. End it, then start it again.");
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        try
        {
            start(app);
            DesktopEntry.Keep(options);
            // Looks through the user's own files, of which there may be many, on a slow network.
            if (OperatingSystem.IsLinux())
                _ = Task.Run(() => PassingPage.TakeAwayOld(options.Name));
            while (!app.QuitAsked)
                app.Window!.Frame();
        }
        catch (Exception error) when (error is not CannotStartException)
        {
            app.ReportCrash(error);
            throw;
        }
    }

    private static void StartAnew()
    {
        var (program, words) = (Environment.ProcessPath!, Environment.GetCommandLineArgs());
        // "dotnet Program.dll" needs its first word.
        var start = new ProcessStartInfo(program, Path.GetFileNameWithoutExtension(program) == "dotnet" ? words : words[1..]);
        start.Environment[Former] = $"{Environment.ProcessId}";
        using var _ = Process.Start(start);
    }

    /// <summary>Until it is gone it would pass for the program that runs already.</summary>
    private static void WaitForFormer()
    {
        if (!int.TryParse(Environment.GetEnvironmentVariable(Former), out var id))
            return;
        Environment.SetEnvironmentVariable(Former, null);
        try
        {
            using var former = Process.GetProcessById(id);
            former.WaitForExit();
        }
        catch (ArgumentException)
        {
            // It is gone.
        }
    }

    /// <returns>False while the program runs already.</returns>
    private static bool TryOpen(App app)
    {
        try
        {
            Open(app);
            return true;
        }
        catch (HomeInUseException)
        {
            return false;
        }
    }

    /// <summary>Most players never see a console.</summary>
    private static unsafe void Tell(string name, string message)
    {
        Console.Error.WriteLine(message);
        // The helper that shows it on Linux would add complaints of its own.
        if (!SystemLibraries.HasScreen)
            return;
        try
        {
            SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, name, message, null);
        }
        catch (Exception error) when (error is DllNotFoundException or TypeInitializationException)
        {
            // What is missing is what would show it.
            if (OperatingSystem.IsLinux())
                Process.Start("/bin/sh", ["-c", TellWithoutSdl, name, message]).WaitForExit();
        }
    }

    /// <summary>Gives the program a window and a voice. Its frames then come from <see cref="IWindow.Frame"/>.</summary>
    public static void Open(App app)
    {
        app.Window = new DesktopWindow(app);
        app.Audio.UseSpeakers = true;
    }

    /// <summary>The system wants the program to end: let it end in good order, in its own thread.</summary>
    private static unsafe void End(PosixSignalContext signal)
    {
        var ending = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_TERMINATING };
        signal.Cancel = SDL_PushEvent(&ending);
    }
}
