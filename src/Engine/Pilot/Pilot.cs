using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Thrown if a command fails. The message is written for the person who entered the command.</summary>
public sealed class PilotException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>
/// Uses a program like a person would, controlled by text commands. <see cref="PilotCommands"/> work in every program, and <c>AddCommand</c>
/// adds others. Without a window, time only passes while a command runs, and the same seed and commands always lead to the same picture.
/// </summary>
public sealed class Pilot : IDisposable
{
    private readonly SortedDictionary<string, Command> _commands = new(StringComparer.Ordinal);

    /// <summary>Each function returns whether the program is in the state with a given name: see <see cref="AddStateCheck"/>.</summary>
    private readonly List<Func<string, bool>> _stateChecks = [];
    private readonly List<Exception> _reportedErrors = [];
    private readonly Action<App> _startApp;
    private readonly DirectoryInfo? _temporaryHomeFolder;
    private readonly bool _usesWindow;
    private AppOptions _options;

    private sealed record Command(string Usage, string Help, Func<string, string?> Run);

    /// <param name="usesWindow">True to run the program in a real window, in real time.</param>
    public Pilot(AppOptions options, Action<App> start, bool usesWindow = false)
    {
        _startApp = start;
        _usesWindow = usesWindow;
        if (options.Home is null)
            _temporaryHomeFolder = Directory.CreateTempSubdirectory("pilot-");
        _options = options with
        {
            Home = options.Home ?? _temporaryHomeFolder!.FullName,
            Seed = options.Seed ?? 1,
            Language = options.Language ?? (usesWindow ? null : CultureInfo.GetCultureInfo("en-US")),
            SimulatedStartTime = usesWindow ? null : options.SimulatedStartTime ?? new DateTime(2026, 1, 1, 8, 0, 0, DateTimeKind.Utc),
        };
        PilotCommands.AddTo(this);
        App = StartApp(usesWindow ? null : new Vector2(540, 1170));
    }

    public App App { get; private set; }

    /// <summary>The objects that are visible now, and where they can be tapped.</summary>
    public ScreenSnapshot Screen => new(App);

    /// <param name="usage">Name of the command and its arguments, e.g. "level N".</param>
    /// <param name="action">Called with the arguments. Returns the text to print, or null.</param>
    public void AddCommand(string usage, string help, Func<string, string?> action) =>
        _commands.Add(usage.Split(' ')[0], new Command(usage, help, action));

    /// <summary>Adds a command that prints nothing.</summary>
    public void AddCommand(string usage, string help, Action<string> action) => AddCommand(usage, help, arguments =>
    {
        action(arguments);
        return null;
    });

    /// <summary>Adds a check for the command "wait for". It receives the name of a state, and returns whether the program is in this state.</summary>
    public void AddStateCheck(Func<string, bool> isInState) => _stateChecks.Add(isInState);

    public string Help => string.Join('\n', _commands.Values.Select(command => $"{command.Usage,-30}{command.Help}"));

    /// <summary>Executes one command per line, and returns the output of the last one.</summary>
    public string? Execute(params ReadOnlySpan<string> lines)
    {
        string? result = null;
        foreach (var line in lines)
        {
            var (word, arguments) = SplitCommand(line);
            if (!_commands.TryGetValue(word, out var command))
                throw new PilotException($"There is no command {word}. Enter help for a list");
            result = command.Run(arguments);
            ThrowIfFailed();
        }
        return result;
    }

    /// <summary>Executes commands until the input ends or a command fails, and writes their output. Returns false after a failure.</summary>
    public bool RunScript(TextReader lines, TextWriter output)
    {
        for (var number = 1; ReadLine(lines)?.Trim() is { } line; number++)
        {
            if (line.Length == 0 || line[0] == '#')
                continue;
            try
            {
                if (Execute(line) is { } result)
                    output.WriteLine(result);
            }
            catch (Exception error)
            {
                // Write the message after the stack trace, because people look at the end of the output first.
                if (error is not PilotException || error.InnerException is not null)
                    output.WriteLine(error.InnerException ?? error);
                output.WriteLine($"Line {number}, {line}: {error.Message.ReplaceLineEndings(" ")}");
                return false;
            }
        }
        return true;
    }

    private string? ReadLine(TextReader lines)
    {
        if (!_usesWindow)
            return lines.ReadLine();
        // Keep the game running in its window until the next line is entered.
        var next = Task.Run(lines.ReadLine);
        while (!next.IsCompleted && !App.QuitRequested)
            RunFrame();
        return App.QuitRequested ? null : next.Result;
    }

    /// <summary>Raised before and after each frame, for measurements that exclude the pilot's own work.</summary>
    public event Action? FrameStarting, FrameEnded;

    /// <summary>Runs one frame.</summary>
    /// <returns>Length of the frame in seconds.</returns>
    public float RunFrame()
    {
        FrameStarting?.Invoke();
        var length = RunFrameWithoutRaisingEvents();
        FrameEnded?.Invoke();
        return length;
    }

    /// <summary>Runs one frame without raising <see cref="FrameStarting"/> and <see cref="FrameEnded"/>.</summary>
    /// <returns>Length of the frame in seconds.</returns>
    private float RunFrameWithoutRaisingEvents()
    {
        const float length = 1 / 60f;
        if (App.QuitRequested)
            throw new PilotException("The program has ended. Enter restart to start it again");
        if (App.IsInBackground)
        {
            // While the window is minimised, the game stands still, but the time of day advances.
            if (_usesWindow)
                Thread.Sleep(TimeSpan.FromSeconds(length));
            else
                App.Clock.Shift(TimeSpan.FromSeconds(length));
            App.TickInBackground();
            return length;
        }
        if (App.Window is { } window)
            return window.RunFrame();
        App.Step(length);
        if (App.Pointer.IsMouseOverWindow)
        {
            App.DrawList.Update();
            App.Pointer.UpdateHover();
        }
        return length;
    }

    public void Wait(float seconds)
    {
        // Wait half a frame less. Otherwise, rounding errors could add another frame, and a second must always have 60 frames.
        for (var remainingSeconds = seconds - 1 / 120f; remainingSeconds > 0;)
            remainingSeconds -= RunFrame();
    }

    /// <summary>
    /// Waits until an object or text with this name is visible, a scene is loaded, or a state is reached. Returns false if this takes more than
    /// <paramref name="timeoutSeconds"/> seconds.
    /// </summary>
    public bool WaitFor(string conditionName, float timeoutSeconds) => WaitFor(() => IsConditionMet(conditionName), timeoutSeconds);

    public bool WaitFor(Func<bool> condition, float timeoutSeconds)
    {
        while (!condition())
        {
            if (timeoutSeconds <= 0)
                return false;
            timeoutSeconds -= RunFrame();
            ThrowIfFailed();
        }
        return true;
    }

    private bool IsConditionMet(string conditionName) =>
        _stateChecks.Exists(holds => holds(conditionName)) || App.Scenes.IsLoaded(conditionName) || Screen.Find(conditionName) is not null;

    public void Resize(Vector2 sizeInPixels)
    {
        SetWindowSize(App, sizeInPixels);
        RunFrame();
    }

    private static void SetWindowSize(App app, Vector2 sizeInPixels)
    {
        if (app.Window is { } window)
            window.Resize(sizeInPixels);
        else
            app.Camera.ScreenSize = sizeInPixels;
    }

    /// <summary>Sets the seed of the program's random numbers, now and after a restart.</summary>
    public void SetSeed(int seed)
    {
        _options = _options with { Seed = seed };
        App.Random.Seed(seed);
    }

    public SKImage TakeScreenshot() => App.Window?.TakeScreenshot() ?? App.RenderToImage();

    /// <summary>Ends the program and starts it again with the same home folder. The program's clock continues from the same time.</summary>
    public void Restart()
    {
        var screenSize = App.Camera.ScreenSize;
        var now = App.Clock.UtcNow;
        App.Dispose();
        App = StartApp(screenSize, now);
    }

    private App StartApp(Vector2? screenSize, DateTime? now = null)
    {
        var app = new App(_options);
        app.Failed += _reportedErrors.Add;
        if (now is { } utc)
            app.Clock.SetUtcNow(utc);
        if (_usesWindow)
            DesktopHost.OpenWindow(app);
        else
            app.Clock.LocalTimeZone = TimeZoneInfo.Utc;
        if (screenSize is { } size)
            SetWindowSize(app, size);
        _startApp(app);
        return app;
    }

    /// <summary>Throws if the program has reported an error, even if the error didn't end the program.</summary>
    private void ThrowIfFailed()
    {
        if (_reportedErrors.Count == 0)
            return;
        var first = _reportedErrors[0];
        var more = _reportedErrors.Count > 1 ? $" (and {_reportedErrors.Count - 1} more)" : "";
        _reportedErrors.Clear();
        throw new PilotException($"The program failed: {first.Message}{more}", first);
    }

    /// <summary>Splits a line into its first word and the rest.</summary>
    internal static (string FirstWord, string Remainder) SplitCommand(string line)
    {
        var parts = line.Trim().Split(' ', 2, StringSplitOptions.TrimEntries);
        return (parts[0], parts.Length > 1 ? parts[1] : "");
    }

    /// <summary>Ends the program. Throws if it has reported an error since the last command.</summary>
    public void Dispose()
    {
        App.Dispose();
        DeleteTemporaryHomeFolder();
        ThrowIfFailed();
    }

    /// <summary>Deletes the temporary home folder. Retries for a second, because the system may still be using the last files.</summary>
    private void DeleteTemporaryHomeFolder()
    {
        for (var attempts = 0; _temporaryHomeFolder is { } home && Directory.Exists(home.FullName); attempts++)
            try
            {
                home.Delete(true);
            }
            catch (IOException) when (attempts < 20)
            {
                Thread.Sleep(50);
            }
    }
}
