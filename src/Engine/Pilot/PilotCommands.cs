using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;

namespace Morvane.Engine;

/// <summary>Commands that a <see cref="Pilot"/> supports in every program.</summary>
internal static partial class PilotCommands
{
    public static void AddTo(Pilot pilot)
    {
        pilot.Add("help", "lists the commands", _ => pilot.Help);
        pilot.Add("tap PLACE", "presses and releases. PLACE is a name, a path, a visible text, or a point from the lower left: 621,300", place =>
        {
            pilot.App.Pointer.Press(Spot(pilot, place));
            pilot.Frame();
            pilot.App.Pointer.Release(pilot.App.Pointer.Screen);
            pilot.Frame();
            return null;
        });
        pilot.Add("press PLACE", "presses and holds", place =>
        {
            pilot.App.Pointer.Press(Spot(pilot, place));
            pilot.Frame();
            return null;
        });
        pilot.Add("release [PLACE]", "releases the pointer, at PLACE or where it is", place =>
        {
            if (place.Length > 0)
                pilot.App.Pointer.Move(Spot(pilot, place));
            pilot.App.Pointer.Release(pilot.App.Pointer.Screen);
            pilot.Frame();
            return null;
        });
        pilot.Add("drag PLACE to PLACE", "presses at the first PLACE, and releases at the second a quarter of a second later", rest =>
        {
            var at = rest.LastIndexOf(" to ", StringComparison.Ordinal);
            if (at < 0)
                throw new PilotException("The second place is missing: drag PLACE to PLACE");
            var (from, to) = (Spot(pilot, rest[..at]), Spot(pilot, rest[(at + 4)..]));
            pilot.App.Pointer.Press(from);
            for (var i = 1; i <= 15; i++)
            {
                pilot.Frame();
                pilot.App.Pointer.Move(Vector2.Lerp(from, to, i / 15f));
            }
            pilot.App.Pointer.Release(to);
            pilot.Frame();
            return null;
        });
        pilot.Add("hover PLACE", "moves the mouse there without pressing", place =>
        {
            pilot.App.Pointer.Hovers = true;
            pilot.App.Pointer.Move(Spot(pilot, place));
            pilot.Frame();
            return null;
        });
        pilot.Add("key NAME", "presses a key: escape, enter, pagedown, backspace, left …", name =>
        {
            if (!pilot.App.TextInput.Active && name.ToLowerInvariant() is "enter" or "space")
            {
                pilot.App.PressMain();
                pilot.Frame();
                pilot.App.ReleaseMain();
                pilot.Frame();
                return null;
            }
            if (!pilot.App.TextInput.Active && Enum.TryParse<PageKey>(name.Replace("page", "", StringComparison.OrdinalIgnoreCase), true, out var page))
            {
                pilot.App.Scroller.Turn(page);
                pilot.Frame();
                return null;
            }
            if (!Enum.TryParse<EditKey>(name, true, out var key))
                throw new PilotException($"There is no key {name}. Use one of {string.Join(", ", Enum.GetNames<EditKey>()).ToLowerInvariant()}");
            if (key == EditKey.Escape)
                pilot.App.PressBack();
            else
                pilot.App.TextInput.Press(key);
            pilot.Frame();
            return null;
        });
        pilot.Add("type TEXT", "types into the focused text field", text => Type(pilot, typed: text, composed: ""));
        pilot.Add("compose TEXT", "shows unfinished text of an input method in the focused text field; type then replaces it with the final text",
            text => Type(pilot, typed: "", composed: text));
        pilot.Add("wait SECONDS", "lets the game run; wait for NAME LIMIT waits until an object, screen, state or text appears",
            rest => Wait(pilot, rest));
        pilot.Add("shot FILE", "saves a screenshot as PNG or JPG", file =>
        {
            if (Path.GetDirectoryName(Path.GetFullPath(file)) is { } folder)
                Directory.CreateDirectory(folder);
            using var picture = pilot.Picture();
            picture.Save(file);
            return null;
        });
        pilot.Add("listen SECONDS FILE", "lets the game run, and records its sound to a WAV file", rest =>
        {
            var (seconds, file) = Pilot.Split(rest);
            using var recording = pilot.App.Audio.Record();
            pilot.Wait(Number(seconds));
            recording.Save(file);
            return null;
        });
        pilot.Add("tree [NAME]", "lists the visible objects, or those inside of one, with their texts, centres and sizes on the canvas", name =>
        {
            var sight = pilot.Sight;
            return sight.Describe(name.Length == 0 ? null : sight.Find(name) ?? throw new PilotException($"{name} is not visible"));
        });
        pilot.Add("clock [+1d12h]", "prints the time of day; also shifts it by days, hours, minutes or seconds, or sets it: clock 2026-02-14 09:30",
            rest => SetClock(pilot, rest));
        pilot.Add("seed N", "sets the seed of the game's random numbers", rest =>
        {
            pilot.Seed((int)Number(rest));
            return null;
        });
        pilot.Add("pref get|set|delete NAME", "reads, changes or removes a saved preference: pref set volume 0.5", rest => Preference(pilot, rest));
        pilot.Add("close", "closes the window; restart starts the game again", _ =>
        {
            pilot.App.Close();
            return null;
        });
        pilot.Add("minimise", "minimises the window: the game pauses, but the time of day goes on", _ =>
        {
            pilot.App.Pointer.Cancel();
            pilot.App.SetBackground(true);
            return null;
        });
        pilot.Add("restore", "restores the minimised window", _ =>
        {
            pilot.App.SetBackground(false);
            pilot.Frame();
            return null;
        });
        pilot.Add("restart", "ends the game, and starts it again with its saved data", _ =>
        {
            pilot.Restart();
            return null;
        });
        pilot.Add("size WIDTHxHEIGHT", "changes the window's size, in pixels", rest =>
        {
            pilot.Resize(Size(rest));
            return null;
        });
    }

    /// <summary>Parses a size such as 540x1170.</summary>
    public static Vector2 Size(string text)
    {
        var parts = text.Split('x');
        if (parts.Length != 2)
            throw new PilotException($"\"{text}\" is not a size, such as 540x1170");
        return new Vector2(Number(parts[0]), Number(parts[1]));
    }

    private static float Number(string text) =>
        float.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw new PilotException($"\"{text}\" is not a number");

    private static Vector2 Spot(Pilot pilot, string place)
    {
        if (PointPattern().Match(place) is not { Success: true } point)
        {
            // An object that has just appeared may not react yet. Wait a moment, like a person would.
            pilot.WaitFor(() => pilot.Sight.CanUse(place), 1);
            Vector2 spot = default;
            pilot.WaitFor(() => !pilot.App.Pointer.Ignores(spot = pilot.Sight.Reach(place)), Pointer.DoubleClick);
            return spot;
        }
        var camera = pilot.App.Camera;
        return camera.WorldToScreen(camera.CanvasToWorld(new Vector2(Number(point.Groups[1].Value), Number(point.Groups[2].Value))));
    }

    private static string? Type(Pilot pilot, string typed, string composed)
    {
        if (!pilot.App.TextInput.Active)
            throw new PilotException("No text field is focused. Tap one first");
        pilot.App.TextInput.Type(typed);
        pilot.App.TextInput.Compose(composed);
        pilot.Frame();
        return null;
    }

    private static string? Wait(Pilot pilot, string rest)
    {
        if (!rest.StartsWith("for ", StringComparison.Ordinal))
        {
            pilot.Wait(Number(rest));
            return null;
        }
        var limitAt = rest.LastIndexOf(' ');
        if (limitAt < 4)
            throw new PilotException("The time limit is missing: wait for NAME SECONDS");
        var name = rest[4..limitAt];
        return pilot.WaitFor(name, Number(rest[limitAt..])) ? null : throw new PilotException($"{name} did not appear within{rest[limitAt..]} s");
    }

    private static string SetClock(Pilot pilot, string rest)
    {
        var clock = pilot.App.Clock;
        if (StepPattern().Match(rest) is { Success: true } step)
        {
            var by = TimeSpan.Zero;
            foreach (Capture part in step.Groups[2].Captures)
                by += Number(part.Value[..^1]) * part.Value[^1] switch
                {
                    'd' => TimeSpan.FromDays(1),
                    'h' => TimeSpan.FromHours(1),
                    'm' => TimeSpan.FromMinutes(1),
                    _ => TimeSpan.FromSeconds(1),
                };
            clock.Shift(rest[0] == '-' ? -by : by);
        }
        else if (DateTime.TryParse(rest, CultureInfo.InvariantCulture, out var local))
            clock.Shift(local - clock.Now);
        else if (rest.Length > 0)
            throw new PilotException($"\"{rest}\" is not a time, such as +1d, -2h30m or 2026-02-14 09:30");
        pilot.Frame();
        return clock.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
    }

    private static string? Preference(Pilot pilot, string rest)
    {
        var (what, following) = Pilot.Split(rest);
        var (name, value) = Pilot.Split(following);
        var preferences = pilot.App.Preferences;
        switch (what)
        {
            case "get":
                return preferences.Has(name) ? preferences.GetText(name) : throw new PilotException($"There is no preference {name}");
            case "set":
                preferences.Set(name, value);
                break;
            case "delete":
                preferences.Delete(name);
                break;
            default:
                throw new PilotException("Enter pref get NAME, pref set NAME VALUE or pref delete NAME");
        }
        pilot.Frame();
        return null;
    }

    [GeneratedRegex(@"^(-?[\d.]+),(-?[\d.]+)$")]
    private static partial Regex PointPattern();

    [GeneratedRegex(@"^([+-])([\d.]+[dhms])+$")]
    private static partial Regex StepPattern();
}
