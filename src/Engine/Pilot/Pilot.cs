using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Why a line could not be done, in words for the person who wrote it.</summary>
public sealed class PilotException(string message, Exception? inner = null) : Exception(message, inner);

/// <summary>
/// Plays a program as a person would, by commands of one line each: see <see cref="PilotCommands"/>, and <see cref="Add"/> for
/// more. Without a window time stands still between commands, and the same seed and commands always lead to the same picture.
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

    /// <param name="inWindow">Plays in a real window, in real time.</param>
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

    /// <summary>What can be seen and touched now.</summary>
    public Sight Sight => new(App);

    /// <param name="usage">Its word and what follows it: "level N".</param>
    /// <param name="action">Gets what follows the word, and returns the answer, if there is one.</param>
    public void Add(string usage, string help, Func<string, string?> action) =>
        _commands.Add(usage.Split(' ')[0], new Command(usage, help, action));

    /// <summary>More that can be waited for: tells whether the state of this name holds now.</summary>
    public void AddState(Func<string, bool> holds) => _states.Add(holds);

    public string Help => string.Join('\n', _commands.Values.Select(command => $"{command.Usage,-30}{command.Help}"));

    /// <summary>Does one line after the other and returns the last answer.</summary>
    public string? Do(params ReadOnlySpan<string> lines)
    {
        string? answer = null;
        foreach (var line in lines)
        {
            var (word, rest) = Split(line);
            if (!_commands.TryGetValue(word, out var command))
                throw new PilotException($"There is no command {word}; help lists them all");
            answer = command.Do(rest);
            ThrowFailures();
        }
        return answer;
    }

    /// <summary>Does lines until they end or one fails, which is then the last one answered. False after a failure.</summary>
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
                // The reason comes last, where it is looked for.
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
        // Somebody looks on: the game must live while they think of the next line.
        var next = Task.Run(lines.ReadLine);
        while (!next.IsCompleted && !App.QuitAsked)
            Frame();
        return App.QuitAsked ? null : next.Result;
    }

    /// <summary>Heard before and after each frame, by whoever measures them without what the pilot itself has to do.</summary>
    public event Action? FrameBegins, FrameEnded;

    /// <summary>One frame; returns how long it took in the game.</summary>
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
            throw new PilotException("The program has ended; restart begins it again");
        if (App.InBackground)
        {
            // Minimised it stands still, but the time of day does not.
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
        // Half a frame less: sixty frames are a second, whatever their sum is rounded to.
        for (var left = seconds - 1 / 120f; left > 0;)
            left -= Frame();
    }

    /// <summary>Waits for something to come in sight, for a scene or for a state. False if it did not within so many seconds.</summary>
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

    /// <summary>Makes the program's chances those of this number, now and after a restart.</summary>
    public void Seed(int seed)
    {
        _options = _options with { Seed = seed };
        App.Random.Seed(seed);
    }

    /// <summary>What the player sees now.</summary>
    public SKImage Picture() => App.Window?.Picture() ?? App.Picture();

    /// <summary>Ends the program and starts it again on the same folder, at the same time of day.</summary>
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

    /// <summary>What the program survived must still not go unseen.</summary>
    private void ThrowFailures()
    {
        if (_failures.Count == 0)
            return;
        var first = _failures[0];
        var more = _failures.Count > 1 ? $" (and {_failures.Count - 1} more)" : "";
        _failures.Clear();
        throw new PilotException($"The program failed: {first.Message}{more}", first);
    }

    /// <summary>The first word, and what follows it.</summary>
    internal static (string Word, string Following) Split(string line)
    {
        var parts = line.Trim().Split(' ', 2, StringSplitOptions.TrimEntries);
        return (parts[0], parts.Length > 1 ? parts[1] : "");
    }

    /// <summary>Fails, too, if something has failed since the last line.</summary>
    public void Dispose()
    {
        App.Dispose();
        DeleteOwnHome();
        ThrowFailures();
    }

    /// <summary>The system may still be busy with the last files in it.</summary>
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
