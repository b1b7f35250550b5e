using System.Numerics;
using System.Text;

namespace Morvane.Engine;

/// <summary>Snapshot of the screen as a person sees it: the visible objects, their texts, and where they can be tapped.</summary>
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

    /// <summary>Finds the frontmost visible object by its name, its text, or the end of its path.</summary>
    public SceneObject? Find(string name) => All(name).FirstOrDefault();

    /// <summary>
    /// All visible objects that <see cref="Find"/> would accept, frontmost first. Objects with a matching name or path come before those with a
    /// matching text.
    /// </summary>
    public IEnumerable<SceneObject> All(string name) =>
        Enumerable.Reverse(_order).Where(thing => IsNamed(thing, name))
            .Concat(Enumerable.Reverse(_order).Where(thing => Same(TextOf(thing), name)));

    private static bool IsNamed(SceneObject thing, string name) => Same(thing.Name, name)
        || (name.Contains('/') && ("/" + thing.Path).EndsWith("/" + name.TrimStart('/'), StringComparison.OrdinalIgnoreCase));

    private static bool Same(string? a, string b) => string.Equals(a, b, StringComparison.OrdinalIgnoreCase);

    /// <summary>Text of the object's label, without markup. Null if the object has no label.</summary>
    public static string? TextOf(SceneObject thing) => thing.Get<Label>()?.PlainText;

    public Box BoxOf(SceneObject thing) => _boxes[thing];

    /// <summary>False if all objects with this name are disabled, so that it may help to wait.</summary>
    internal bool CanUse(string name) => !All(name).Any() || All(name).Any(static thing => thing.GetInParents<Control>() is not { Usable: false });

    /// <summary>
    /// Returns a point in pixels at which an object with this name can be tapped. If there is none, throws an exception that says why.
    /// </summary>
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
            why ??= _app.Drawing.At(_boxes[thing].Centre) is { } above ? $"{name} is covered by {above.Object.Path}" : $"{name} can't be tapped";
        }
        throw new PilotException(why ?? $"{name} is not visible");
    }

    /// <summary>Whether a tap at this point is received by the object, by a part of it, or by the control that contains the object.</summary>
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

    /// <summary>Points at which to try a tap: first the centre of the box, then a grid over the whole box, in case its centre is covered.</summary>
    private static IEnumerable<Vector2> Spots(Box box)
    {
        yield return box.Centre;
        for (var y = 9; y > 0; y--)
            for (var x = 1; x < 10; x++)
                yield return box.Min + box.Size * new Vector2(x, y) / 10;
    }

    /// <summary>Lists the visible objects, one per line, with their name, text, centre and size in design units.</summary>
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
