using System.Diagnostics;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Thrown if the program can't start for a reason that the user can fix. The message explains what to do.</summary>
public sealed class CannotStartException(string message) : Exception(message);

/// <summary>Runs a program in a native window.</summary>
public static class DesktopHost
{
    /// <summary>
    /// Maximum number of retries to open the home folder. A virus scanner, or an instance that is just ending, may use the folder for some seconds.
    /// </summary>
    private const int MaxRetriesToOpenHomeFolder = 9;

    /// <summary>Environment variable that is set when the program restarts itself. Contains the id of the previous process.</summary>
    private const string PreviousProcessIdEnvironmentVariable = "FORMER_PROCESS";

    /// <summary>Shell script that shows an error message on Linux if SDL can't be loaded. $0 is the title, $1 the message.</summary>
    private const string ShowErrorScript = """
        exec > /dev/null 2>&1
        if command -v zenity; then zenity --error --no-markup --width 400 --title "$0" --text "$1"; else kdialog --title "$0" --error "$1"; fi
        """;

    /// <returns>Exit code of the process: 0 if all went well.</returns>
    public static int Run(AppOptions options, Action<App> start)
    {
        try
        {
            RunApp(options, start);
            return 0;
        }
        catch (CannotStartException error)
        {
            ShowError(options.Name, error.Message);
        }
        catch (Exception error)
        {
            Console.Error.WriteLine(error);
            ShowError(options.Name, $"{options.Name} can't go on: {error.Message}");
        }
        return 1;
    }

    private static void RunApp(AppOptions options, Action<App> start)
    {
        SystemLibraries.ThrowIfSystemTooOldForSdl(options.Name);
        SystemLibraries.ThrowIfOpenSslMissing(options.Name);
        WaitForPreviousProcess();
        using var app = new App(options) { RestartProcess = RestartProcess };
        for (var retryCount = 0; !TryOpenWindow(app); retryCount++)
            if (InstancePipe.TrySendArguments(app))
                return;
            else if (retryCount == MaxRetriesToOpenHomeFolder)
                throw new CannotStartException(
                    $"{options.Name} is already running, but doesn't respond. Maybe it is open on another computer. Close it, then start it again.");
        using var interruptRegistration = PosixSignalRegistration.Create(PosixSignal.SIGINT, HandleTerminationSignal);
        using var terminationRegistration = PosixSignalRegistration.Create(PosixSignal.SIGTERM, HandleTerminationSignal);
        try
        {
            start(app);
            DesktopEntry.Register(options);
            // Use another thread: this searches the user's home folder, which may be large or on a slow network drive.
            if (OperatingSystem.IsLinux())
                _ = Task.Run(() => TemporaryPage.DeleteOldPages(options.Name));
            while (!app.QuitRequested)
                app.Window!.RunFrame();
        }
        catch (Exception error) when (error is not CannotStartException)
        {
            app.ReportCrash(error);
            throw;
        }
    }

    private static void RestartProcess()
    {
        var programPath = Environment.ProcessPath!;
        var arguments = Environment.GetCommandLineArgs();
        // If the program was started with "dotnet Program.dll", the DLL must be passed as the first argument again.
        var startInfo = new ProcessStartInfo(programPath, Path.GetFileNameWithoutExtension(programPath) == "dotnet" ? arguments : arguments[1..]);
        startInfo.Environment[PreviousProcessIdEnvironmentVariable] = $"{Environment.ProcessId}";
        using var _ = Process.Start(startInfo);
    }

    /// <summary>After a restart, waits until the previous process has ended. Otherwise, it would count as another running instance.</summary>
    private static void WaitForPreviousProcess()
    {
        if (!int.TryParse(Environment.GetEnvironmentVariable(PreviousProcessIdEnvironmentVariable), out var processId))
            return;
        Environment.SetEnvironmentVariable(PreviousProcessIdEnvironmentVariable, null);
        try
        {
            using var previousProcess = Process.GetProcessById(processId);
            previousProcess.WaitForExit();
        }
        catch (ArgumentException)
        {
            // The process has already ended.
        }
    }

    /// <returns>False if the window wasn't opened, because another process is using the program's home folder.</returns>
    private static bool TryOpenWindow(App app)
    {
        try
        {
            OpenWindow(app);
            return true;
        }
        catch (HomeFolderInUseException)
        {
            return false;
        }
    }

    /// <summary>Shows an error message in a window, because most players never see the console.</summary>
    private static unsafe void ShowError(string programName, string message)
    {
        Console.Error.WriteLine(message);
        // Without a display, the message box can't open, and would only print further errors to the console.
        if (!SystemLibraries.HasDisplay)
            return;
        try
        {
            SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, programName, message, null);
        }
        catch (Exception error) when (error is DllNotFoundException or TypeInitializationException)
        {
            // SDL itself can't be loaded.
            if (OperatingSystem.IsLinux())
                Process.Start("/bin/sh", ["-c", ShowErrorScript, programName, message]).WaitForExit();
        }
    }

    /// <summary>Opens the program's window and enables sound. Afterwards, call <see cref="IWindow.RunFrame"/> for each frame.</summary>
    public static void OpenWindow(App app)
    {
        app.Window = new DesktopWindow(app);
        app.Audio.UsesAudioDevice = true;
    }

    /// <summary>Forwards a termination signal from the system to the main thread, which then ends the program cleanly.</summary>
    private static unsafe void HandleTerminationSignal(PosixSignalContext signal)
    {
        var terminatingEvent = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_TERMINATING };
        signal.Cancel = SDL_PushEvent(&terminatingEvent);
    }
}
