using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Thrown if a command fails. The message is written for the person who entered the command.</summary>
public sealed class PilotException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>
/// Plays a program like a person would, controlled by text commands. <see cref="PilotCommands"/> work in every program, and <see cref="Add"/>
/// defines further ones. Without a window, time only passes while a command runs, and the same seed and commands always lead to the same picture.
/// </summary>
public sealed class Pilot : IDisposable
{
    private readonly SortedDictionary<string, Command> _commands = new(StringComparer.Ordinal);
    private readonly List<Func<string, bool>> _states = [];
    private readonly List<Exception> _failures = [];
    private readonly Action<App> _start;
    private readonly DirectoryInfo? _ownHome;
    private readonly bool _inWindow;
    private AppOptions _options;

    private sealed record Command(string Usage, string Help, Func<string, string?> Do);

    /// <param name="inWindow">True to play in a real window, in real time.</param>
    public Pilot(AppOptions options, Action<App> start, bool inWindow = false)
    {
        (_start, _inWindow) = (start, inWindow);
        if (options.Home is null)
            _ownHome = Directory.CreateTempSubdirectory("pilot-");
        _options = options with
        {
            Home = options.Home ?? _ownHome!.FullName,
            Seed = options.Seed ?? 1,
            Language = options.Language ?? (inWindow ? null : CultureInfo.GetCultureInfo("en-US")),
            SteadyClock = inWindow ? null : options.SteadyClock ?? new DateTime(2026, 1, 1, 8, 0, 0, DateTimeKind.Utc),
        };
        PilotCommands.AddTo(this);
        App = Open(inWindow ? null : new Vector2(540, 1170));
    }

    public App App { get; private set; }

    /// <summary>The objects that are visible now, and where they can be tapped.</summary>
    public Sight Sight => new(App);

    /// <param name="usage">Name of the command and its arguments, e.g. "level N".</param>
    /// <param name="action">Called with the arguments. Returns the text to print, or null.</param>
    public void Add(string usage, string help, Func<string, string?> action) =>
        _commands.Add(usage.Split(' ')[0], new Command(usage, help, action));

    /// <summary>
    /// Defines states that the command "wait for" accepts. The function receives a name, and returns whether the program is in the state of this
    /// name.
    /// </summary>
    public void AddState(Func<string, bool> holds) => _states.Add(holds);

    public string Help => string.Join('\n', _commands.Values.Select(command => $"{command.Usage,-30}{command.Help}"));

    /// <summary>Executes one command per line, and returns the output of the last one.</summary>
    public string? Do(params ReadOnlySpan<string> lines)
    {
        string? answer = null;
        foreach (var line in lines)
        {
            var (word, rest) = Split(line);
            if (!_commands.TryGetValue(word, out var command))
                throw new PilotException($"There is no command {word}. Enter help for a list");
            answer = command.Do(rest);
            ThrowFailures();
        }
        return answer;
    }

    /// <summary>Executes commands until the input ends or a command fails, and writes their output. Returns false after a failure.</summary>
    public bool Run(TextReader lines, TextWriter answers)
    {
        for (var number = 1; Read(lines)?.Trim() is { } line; number++)
        {
            if (line.Length == 0 || line[0] == '#')
                continue;
            try
            {
                if (Do(line) is { } answer)
                    answers.WriteLine(answer);
            }
            catch (Exception error)
            {
                // Write the reason last, where people look for it.
                if (error is not PilotException || error.InnerException is not null)
                    answers.WriteLine(error.InnerException ?? error);
                answers.WriteLine($"Line {number}, {line}: {error.Message.ReplaceLineEndings(" ")}");
                return false;
            }
        }
        return true;
    }

    private string? Read(TextReader lines)
    {
        if (!_inWindow)
            return lines.ReadLine();
        // Keep the game running in its window until the next line is entered.
        var next = Task.Run(lines.ReadLine);
        while (!next.IsCompleted && !App.QuitAsked)
            Frame();
        return App.QuitAsked ? null : next.Result;
    }

    /// <summary>Raised before and after each frame, for measurements that exclude the pilot's own work.</summary>
    public event Action? FrameBegins, FrameEnded;

    /// <summary>Runs one frame, and returns its length in seconds of game time.</summary>
    public float Frame()
    {
        FrameBegins?.Invoke();
        var length = FrameUnwatched();
        FrameEnded?.Invoke();
        return length;
    }

    private float FrameUnwatched()
    {
        const float length = 1 / 60f;
        if (App.QuitAsked)
            throw new PilotException("The program has ended. Enter restart to start it again");
        if (App.InBackground)
        {
            // While the window is minimised, the game stands still, but the time of day advances.
            if (_inWindow)
                Thread.Sleep(TimeSpan.FromSeconds(length));
            else
                App.Clock.Shift(TimeSpan.FromSeconds(length));
            App.StayAway();
            return length;
        }
        if (App.Window is { } window)
            return window.Frame();
        App.Step(length);
        if (App.Pointer.Hovers)
        {
            App.Drawing.Collect();
            App.Pointer.Hover();
        }
        return length;
    }

    public void Wait(float seconds)
    {
        // Wait half a frame less. Otherwise, rounding errors could add another frame, and a second must always have 60 frames.
        for (var left = seconds - 1 / 120f; left > 0;)
            left -= Frame();
    }

    /// <summary>
    /// Waits until an object or text with this name is visible, a scene is loaded, or a state is reached. Returns false if this takes more than
    /// <paramref name="limit"/> seconds.
    /// </summary>
    public bool WaitFor(string name, float limit) => WaitFor(() => Holds(name), limit);

    public bool WaitFor(Func<bool> condition, float limit)
    {
        while (!condition())
        {
            if (limit <= 0)
                return false;
            limit -= Frame();
            ThrowFailures();
        }
        return true;
    }

    private bool Holds(string name) =>
        _states.Exists(holds => holds(name)) || App.Scenes.IsLoaded(name) || Sight.Find(name) is not null;

    public void Resize(Vector2 pixels)
    {
        SetSize(App, pixels);
        Frame();
    }

    private static void SetSize(App app, Vector2 pixels)
    {
        if (app.Window is { } window)
            window.Resize(pixels);
        else
            app.Camera.Screen = pixels;
    }

    /// <summary>Sets the seed of the program's random numbers, now and after a restart.</summary>
    public void Seed(int seed)
    {
        _options = _options with { Seed = seed };
        App.Random.Seed(seed);
    }

    /// <summary>Takes a screenshot.</summary>
    public SKImage Picture() => App.Window?.Picture() ?? App.Picture();

    /// <summary>Ends the program and starts it again with the same home folder and time of day.</summary>
    public void Restart()
    {
        var (screen, now) = (App.Camera.Screen, App.Clock.UtcNow);
        App.Dispose();
        App = Open(screen, now);
    }

    private App Open(Vector2? screen, DateTime? now = null)
    {
        var app = new App(_options);
        app.Failed += _failures.Add;
        if (now is { } utc)
            app.Clock.SetUtc(utc);
        if (_inWindow)
            DesktopHost.Open(app);
        else
            app.Clock.Zone = TimeZoneInfo.Utc;
        if (screen is { } size)
            SetSize(app, size);
        _start(app);
        return app;
    }

    /// <summary>Throws if the program has reported an error, even if the error didn't end the program.</summary>
    private void ThrowFailures()
    {
        if (_failures.Count == 0)
            return;
        var first = _failures[0];
        var more = _failures.Count > 1 ? $" (and {_failures.Count - 1} more)" : "";
        _failures.Clear();
        throw new PilotException($"The program failed: {first.Message}{more}", first);
    }

    /// <summary>Splits a line into its first word and the rest.</summary>
    internal static (string Word, string Following) Split(string line)
    {
        var parts = line.Trim().Split(' ', 2, StringSplitOptions.TrimEntries);
        return (parts[0], parts.Length > 1 ? parts[1] : "");
    }

    /// <summary>Ends the program. Throws if it has reported an error since the last command.</summary>
    public void Dispose()
    {
        App.Dispose();
        DeleteOwnHome();
        ThrowFailures();
    }

    /// <summary>Deletes the temporary home folder. Retries for a second, because the system may still be using the last files.</summary>
    private void DeleteOwnHome()
    {
        for (var tries = 0; _ownHome is { } home && Directory.Exists(home.FullName); tries++)
            try
            {
                home.Delete(true);
            }
            catch (IOException) when (tries < 20)
            {
                Thread.Sleep(50);
            }
    }
}
