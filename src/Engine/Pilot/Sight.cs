using System.Numerics;
using System.Text;

namespace Morvane.Engine;

/// <summary>The screen at one moment as a person sees it: what shows, what is written on it, and what a finger would reach.</summary>
public sealed class Sight
{
    private readonly App _app;
    private readonly Dictionary<SceneObject, Box> _boxes = [];
    private readonly List<SceneObject> _order = [];

    internal Sight(App app)
    {
        _app = app;
        app.Drawing.Collect();
        foreach (var (visual, box) in app.Drawing.Seen())
            for (var at = visual.Object; at is not null; at = at.Parent)
                if (_boxes.TryGetValue(at, out var known))
                    _boxes[at] = known.Join(box);
                else
                {
                    _boxes[at] = box;
                    _order.Add(at);
                }
    }

    /// <summary>The foremost thing in sight that has this name, ends with this path, or bears this text.</summary>
    public SceneObject? Find(string name) => All(name).FirstOrDefault();

    /// <summary>All in sight that answer to it, foremost first, and those that bear the name before those that bear the text.</summary>
    public IEnumerable<SceneObject> All(string name) =>
        Enumerable.Reverse(_order).Where(thing => IsNamed(thing, name))
            .Concat(Enumerable.Reverse(_order).Where(thing => Same(TextOf(thing), name)));

    private static bool IsNamed(SceneObject thing, string name) => Same(thing.Name, name)
        || (name.Contains('/') && ("/" + thing.Path).EndsWith("/" + name.TrimStart('/'), StringComparison.OrdinalIgnoreCase));

    private static bool Same(string? a, string b) => string.Equals(a, b, StringComparison.OrdinalIgnoreCase);

    /// <summary>What is written on it, as a person reads it.</summary>
    public static string? TextOf(SceneObject thing) => thing.Get<Label>()?.PlainText;

    public Box BoxOf(SceneObject thing) => _boxes[thing];

    /// <summary>Nothing of this name is there to wait for, or something can be used.</summary>
    internal bool CanUse(string name) => !All(name).Any() || All(name).Any(static thing => thing.GetInParents<Control>() is not { Usable: false });

    /// <summary>Where to put a finger on something of this name, in pixels; says why if it can't be reached or used.</summary>
    public Vector2 Reach(string name)
    {
        string? why = null;
        foreach (var thing in All(name))
        {
            if (thing.GetInParents<Control>() is { Usable: false })
            {
                why ??= $"{name} is disabled";
                continue;
            }
            if (Spots(_boxes[thing]).Cast<Vector2?>().FirstOrDefault(spot => Touches(spot!.Value, thing)) is { } reached)
                return _app.Camera.WorldToScreen(reached);
            why ??= _app.Drawing.At(_boxes[thing].Centre) is { } above ? $"{name} is covered by {above.Object.Path}" : $"{name} takes no taps";
        }
        throw new PilotException(why ?? $"{name} is not in sight");
    }

    /// <summary>Whether a press there goes to the thing, to a part of it, or to what it is a part of.</summary>
    private bool Touches(Vector2 spot, SceneObject thing)
    {
        if (_app.Drawing.At(spot)?.Object is not { } hit || Taker(hit) is not { } taker)
            return false;
        for (var at = hit; at is not null; at = at.Parent)
            if (at == thing)
                return true;
        return taker == Taker(thing);
    }

    private static IPointerTarget? Taker(SceneObject thing) => thing.GetInParents<IPointerTarget>();

    /// <summary>The middle first, then all over the box: of a half covered thing a person touches the half that shows.</summary>
    private static IEnumerable<Vector2> Spots(Box box)
    {
        yield return box.Centre;
        for (var y = 9; y > 0; y--)
            for (var x = 1; x < 10; x++)
                yield return box.Min + box.Size * new Vector2(x, y) / 10;
    }

    /// <summary>A line for each thing in sight: its name, its text, its middle and its size on the canvas.</summary>
    public string Describe(SceneObject? from = null)
    {
        var text = new StringBuilder();
        foreach (var scene in from is null ? _app.Scenes.All.Select(scene => scene.Root) : [from])
            Describe(scene, 0, text);
        return text.ToString().TrimEnd();
    }

    private void Describe(SceneObject thing, int depth, StringBuilder text)
    {
        if (!_boxes.TryGetValue(thing, out var box))
            return;
        var middle = _app.Camera.WorldToCanvas(box.Centre);
        var size = box.Size / _app.Camera.ViewSize * _app.Camera.CanvasSize;
        text.Append(' ', 2 * depth).Append(thing.Name);
        if (TextOf(thing) is { } written)
            text.Append(" \"").Append(written.ReplaceLineEndings("\\n")).Append('"');
        text.Append($"  {middle.X:0},{middle.Y:0}  {size.X:0}x{size.Y:0}");
        if (thing.Get<Control>() is { Usable: false })
            text.Append("  disabled");
        text.AppendLine();
        foreach (var child in thing.Children)
            Describe(child, depth + 1, text);
    }
}
