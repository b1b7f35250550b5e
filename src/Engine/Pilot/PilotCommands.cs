using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Morvane.Engine;

/// <summary>Commands that a <see cref="Pilot"/> supports in every program.</summary>
internal static partial class PilotCommands
{
    public static void AddTo(Pilot pilot)
    {
        AddPointerCommands(pilot);
        AddKeyboardCommands(pilot);
        AddTimeCommands(pilot);
        AddOutputCommands(pilot);
        AddProgramCommands(pilot);
    }

    private static void AddPointerCommands(Pilot pilot)
    {
        pilot.AddCommand("tap PLACE", "presses and releases. PLACE is a name, a path, a whole text, or a point from the lower left: 621,300", place =>
        {
            pilot.App.Pointer.Press(FindPoint(pilot, place));
            pilot.RunFrame();
            pilot.App.Pointer.Release(pilot.App.Pointer.ScreenPosition);
            pilot.RunFrame();
        });
        pilot.AddCommand("press PLACE", "presses and holds", place =>
        {
            pilot.App.Pointer.Press(FindPoint(pilot, place));
            pilot.RunFrame();
        });
        pilot.AddCommand("release [PLACE]", "releases the pointer, at PLACE or where it is", place =>
        {
            if (place.Length > 0)
                pilot.App.Pointer.Move(FindPoint(pilot, place));
            pilot.App.Pointer.Release(pilot.App.Pointer.ScreenPosition);
            pilot.RunFrame();
        });
        pilot.AddCommand("drag PLACE to PLACE", "presses at the first PLACE, and releases at the second a quarter of a second later", arguments =>
        {
            var separatorIndex = arguments.LastIndexOf(" to ", StringComparison.Ordinal);
            if (separatorIndex < 0)
                throw new PilotException("The second place is missing: drag PLACE to PLACE");
            var from = FindPoint(pilot, arguments[..separatorIndex]);
            var to = FindPoint(pilot, arguments[(separatorIndex + 4)..]);
            pilot.App.Pointer.Press(from);
            for (var i = 1; i <= 15; i++)
            {
                pilot.RunFrame();
                pilot.App.Pointer.Move(Vector2.Lerp(from, to, i / 15f));
            }
            pilot.App.Pointer.Release(to);
            pilot.RunFrame();
        });
        pilot.AddCommand("hover PLACE", "moves the mouse there without pressing", place =>
        {
            pilot.App.Pointer.IsMouseOverWindow = true;
            pilot.App.Pointer.Move(FindPoint(pilot, place));
            pilot.RunFrame();
        });
    }

    private static void AddKeyboardCommands(Pilot pilot)
    {
        pilot.AddCommand("key NAME", "presses a key: escape, enter, pagedown, backspace, left …", name => PressKey(pilot, name));
        pilot.AddCommand("type TEXT", "types into the focused text field", text => TypeText(pilot, committedText: text, compositionText: ""));
        pilot.AddCommand("compose TEXT", "shows unfinished text of an input method in the focused text field; type then replaces it with the final text",
            text => TypeText(pilot, committedText: "", compositionText: text));
    }

    private static void AddTimeCommands(Pilot pilot)
    {
        pilot.AddCommand("wait SECONDS", "lets the game run; wait for NAME LIMIT waits until an object, screen, state or whole text appears",
            arguments => Wait(pilot, arguments));
        pilot.AddCommand("clock [+1d12h]", "prints the time of day; also shifts it by days, hours, minutes or seconds, or sets it: clock 2026-02-14 09:30",
            arguments => SetClock(pilot, arguments));
        pilot.AddCommand("seed N", "sets the seed of the game's random numbers", arguments => pilot.SetSeed((int)ParseNumber(arguments)));
    }

    private static void AddOutputCommands(Pilot pilot)
    {
        pilot.AddCommand("help", "lists the commands", _ => pilot.Help);
        pilot.AddCommand("shot FILE", "saves a screenshot as PNG or JPG", file =>
        {
            if (Path.GetDirectoryName(Path.GetFullPath(file)) is { } folder)
                Directory.CreateDirectory(folder);
            using var picture = pilot.TakeScreenshot();
            picture.Save(file);
        });
        pilot.AddCommand("listen SECONDS FILE", "lets the game run, and records its sound to a WAV file", arguments =>
        {
            var (seconds, file) = Pilot.SplitCommand(arguments);
            using var recording = pilot.App.Audio.StartRecording();
            pilot.Wait(ParseNumber(seconds));
            recording.SaveWav(file);
        });
        pilot.AddCommand("tree [NAME]", "lists the visible objects, or those inside of one, with their texts, centres and sizes on the canvas", name =>
        {
            var screen = pilot.Screen;
            return screen.Describe(name.Length == 0 ? null : screen.Find(name) ?? throw new PilotException($"{name} is not visible"));
        });
    }

    private static void AddProgramCommands(Pilot pilot)
    {
        pilot.AddCommand("pref get|set|delete NAME", "reads, changes or removes a saved preference: pref set volume 0.5",
            arguments => ChangePreference(pilot, arguments));
        pilot.AddCommand("close", "closes the window; restart starts the game again", _ => pilot.App.Close());
        pilot.AddCommand("minimise", "minimises the window: the game pauses, but the time of day goes on", _ =>
        {
            pilot.App.Pointer.Cancel();
            pilot.App.SetBackground(true);
        });
        pilot.AddCommand("restore", "restores the minimised window", _ =>
        {
            pilot.App.SetBackground(false);
            pilot.RunFrame();
        });
        pilot.AddCommand("restart", "ends the game, and starts it again with its saved data", _ => pilot.Restart());
        pilot.AddCommand("size WIDTHxHEIGHT", "changes the window's size, in pixels", arguments => pilot.Resize(ParseSize(arguments)));
    }

    /// <summary>Parses a size such as 540x1170.</summary>
    public static Vector2 ParseSize(string text)
    {
        var parts = text.Split('x');
        if (parts.Length != 2)
            throw new PilotException($"\"{text}\" is not a size, such as 540x1170");
        return new Vector2(ParseNumber(parts[0]), ParseNumber(parts[1]));
    }

    private static float ParseNumber(string text) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw new PilotException($"\"{text}\" is not a number");

    private static Vector2 FindPoint(Pilot pilot, string place)
    {
        if (PointPattern().Match(place) is not { Success: true } point)
        {
            // An object that has just appeared may not react yet. Wait a moment, like a person would.
            pilot.WaitFor(() => !pilot.Screen.AreAllObjectsDisabled(place), 1);
            Vector2 spot = default;
            pilot.WaitFor(() => !pilot.App.Pointer.IgnoresPressAt(spot = pilot.Screen.GetTapPoint(place)), Pointer.DoubleClickSeconds);
            return spot;
        }
        var camera = pilot.App.Camera;
        return camera.WorldToScreen(camera.CanvasToWorld(new Vector2(ParseNumber(point.Groups[1].Value), ParseNumber(point.Groups[2].Value))));
    }

    private static void PressKey(Pilot pilot, string name)
    {
        var app = pilot.App;
        var isTyping = app.TextInput.Active;
        if (!isTyping && name.ToLowerInvariant() is "enter" or "space")
        {
            app.PressMainButton();
            pilot.RunFrame();
            app.ReleaseMainButton();
        }
        else if (!isTyping && Enum.TryParse<PageKey>(name.Replace("page", "", StringComparison.OrdinalIgnoreCase), true, out var page))
            app.Scroller.Scroll(page);
        else if (!Enum.TryParse<EditKey>(name, true, out var key))
            throw new PilotException($"There is no key {name}. Use one of {string.Join(", ", Enum.GetNames<EditKey>()).ToLowerInvariant()}");
        else if (key == EditKey.Escape)
            app.PressBack();
        else
            app.TextInput.PressKey(key);
        pilot.RunFrame();
    }

    private static void TypeText(Pilot pilot, string committedText, string compositionText)
    {
        if (!pilot.App.TextInput.Active)
            throw new PilotException("No text field is focused. Tap one first");
        pilot.App.TextInput.Type(committedText);
        pilot.App.TextInput.SetComposition(compositionText);
        pilot.RunFrame();
    }

    private static string? Wait(Pilot pilot, string arguments)
    {
        if (!arguments.StartsWith("for ", StringComparison.Ordinal))
        {
            pilot.Wait(ParseNumber(arguments));
            return null;
        }
        var limitIndex = arguments.LastIndexOf(' ');
        if (limitIndex < 4)
            throw new PilotException("The time limit is missing: wait for NAME SECONDS");
        var name = arguments[4..limitIndex];
        return pilot.WaitFor(name, ParseNumber(arguments[limitIndex..]))
            ? null
            : throw new PilotException($"{name} did not appear within{arguments[limitIndex..]} s");
    }

    private static string SetClock(Pilot pilot, string arguments)
    {
        var clock = pilot.App.Clock;
        if (TimeShiftPattern().Match(arguments) is { Success: true } step)
        {
            var shift = TimeSpan.Zero;
            foreach (Capture part in step.Groups[2].Captures)
                shift += ParseNumber(part.Value[..^1]) * part.Value[^1] switch
                {
                    'd' => TimeSpan.FromDays(1),
                    'h' => TimeSpan.FromHours(1),
                    'm' => TimeSpan.FromMinutes(1),
                    _ => TimeSpan.FromSeconds(1),
                };
            clock.Shift(arguments[0] == '-' ? -shift : shift);
        }
        else if (DateTime.TryParse(arguments, CultureInfo.InvariantCulture, out var local))
            clock.Shift(local - clock.Now);
        else if (arguments.Length > 0)
            throw new PilotException($"\"{arguments}\" is not a time, such as +1d, -2h30m or 2026-02-14 09:30");
        pilot.RunFrame();
        return clock.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
    }

    private static string? ChangePreference(Pilot pilot, string arguments)
    {
        var (action, nameAndValue) = Pilot.SplitCommand(arguments);
        var (name, value) = Pilot.SplitCommand(nameAndValue);
        var preferences = pilot.App.Preferences;
        switch (action)
        {
            case "get":
                return preferences.HasKey(name) ? preferences.GetText(name) : throw new PilotException($"There is no preference {name}");
            case "set":
                preferences.Set(name, value);
                break;
            case "delete":
                preferences.Delete(name);
                break;
            default:
                throw new PilotException("Enter pref get NAME, pref set NAME VALUE or pref delete NAME");
        }
        pilot.RunFrame();
        return null;
    }

    [GeneratedRegex(@"^(-?[\d.]+),(-?[\d.]+)$")]
    private static partial Regex PointPattern();

    [GeneratedRegex(@"^([+-])([\d.]+[dhms])+$")]
    private static partial Regex TimeShiftPattern();
}
