using System.Numerics;
using System.Text;

namespace Morvane.Engine;

/// <summary>Snapshot of the screen as a person sees it: the visible objects, their texts, and where they can be tapped.</summary>
public sealed class ScreenSnapshot
{
    private readonly App _app;
    private readonly Dictionary<SceneObject, Box> _bounds = [];
    private readonly List<SceneObject> _visibleObjects = [];

    internal ScreenSnapshot(App app)
    {
        _app = app;
        app.DrawList.Update();
        foreach (var (visual, box) in app.DrawList.GetVisibleVisuals())
            for (var current = visual.Object; current is not null; current = current.Parent)
                if (_bounds.TryGetValue(current, out var known))
                    _bounds[current] = known.Union(box);
                else
                {
                    _bounds[current] = box;
                    _visibleObjects.Add(current);
                }
    }

    /// <summary>Finds the frontmost visible object by its name, its text, or the end of its path.</summary>
    public SceneObject? Find(string name) => FindAll(name).FirstOrDefault();

    /// <summary>
    /// All visible objects that <see cref="Find"/> would accept, frontmost first. Objects with a matching name or path come before those with a
    /// matching text.
    /// </summary>
    public IEnumerable<SceneObject> FindAll(string name) =>
        Enumerable.Reverse(_visibleObjects).Where(sceneObject => IsNamed(sceneObject, name))
            .Concat(Enumerable.Reverse(_visibleObjects).Where(sceneObject => EqualsIgnoringCase(GetText(sceneObject), name)));

    private static bool IsNamed(SceneObject sceneObject, string name) => EqualsIgnoringCase(sceneObject.Name, name)
        || (name.Contains('/') && ("/" + sceneObject.Path).EndsWith("/" + name.TrimStart('/'), StringComparison.OrdinalIgnoreCase));

    private static bool EqualsIgnoringCase(string? a, string b) => string.Equals(a, b, StringComparison.OrdinalIgnoreCase);

    /// <summary>Text of the object's label, without markup. Null if the object has no label.</summary>
    public static string? GetText(SceneObject sceneObject) => sceneObject.GetBehaviour<Label>()?.PlainText;

    public Box GetBounds(SceneObject sceneObject) => _bounds[sceneObject];

    /// <summary>
    /// True if objects with this name are visible, but all of them are disabled. It is then worth waiting, as one of them may soon be enabled.
    /// </summary>
    internal bool AreAllObjectsDisabled(string name) =>
        FindAll(name).Any() && FindAll(name).All(static sceneObject => sceneObject.GetBehaviourInParents<Control>() is { IsUsable: false });

    /// <summary>
    /// Returns a point in pixels at which an object with this name can be tapped. If there is none, throws an exception that says why.
    /// </summary>
    public Vector2 GetTapPoint(string name)
    {
        string? reason = null;
        foreach (var sceneObject in FindAll(name))
        {
            if (sceneObject.GetBehaviourInParents<Control>() is { IsUsable: false })
            {
                reason ??= $"{name} is disabled";
                continue;
            }
            if (GetPossibleTapPoints(_bounds[sceneObject]).Cast<Vector2?>().FirstOrDefault(point => ReceivesTap(point!.Value, sceneObject)) is { } reached)
                return _app.Camera.WorldToScreen(reached);
            reason ??= _app.DrawList.HitTest(_bounds[sceneObject].Centre) is { } above
                ? $"{name} is covered by {above.Object.Path}"
                : $"{name} can't be tapped";
        }
        throw new PilotException(reason ?? $"{name} is not visible");
    }

    /// <summary>Whether a tap at this point is received by the object, by a part of it, or by the control that contains the object.</summary>
    private bool ReceivesTap(Vector2 point, SceneObject sceneObject)
    {
        if (_app.DrawList.HitTest(point)?.Object is not { } hit || FindPointerTarget(hit) is not { } target)
            return false;
        for (var current = hit; current is not null; current = current.Parent)
            if (current == sceneObject)
                return true;
        return target == FindPointerTarget(sceneObject);
    }

    private static IPointerTarget? FindPointerTarget(SceneObject sceneObject) => sceneObject.GetBehaviourInParents<IPointerTarget>();

    /// <summary>Points at which to try a tap: first the centre of the box, then a grid over the whole box, in case its centre is covered.</summary>
    private static IEnumerable<Vector2> GetPossibleTapPoints(Box box)
    {
        yield return box.Centre;
        for (var y = 9; y > 0; y--)
            for (var x = 1; x < 10; x++)
                yield return box.Min + box.Size * new Vector2(x, y) / 10;
    }

    /// <summary>Lists the visible objects, one per line, with their name, text, centre and size in design units.</summary>
    public string Describe(SceneObject? root = null)
    {
        var text = new StringBuilder();
        foreach (var scene in root is null ? _app.Scenes.All.Select(scene => scene.Root) : [root])
            Describe(scene, 0, text);
        return text.ToString().TrimEnd();
    }

    private void Describe(SceneObject sceneObject, int depth, StringBuilder text)
    {
        if (!_bounds.TryGetValue(sceneObject, out var box))
            return;
        var centre = _app.Camera.WorldToCanvas(box.Centre);
        var size = box.Size / _app.Camera.ViewSize * _app.Camera.CanvasSize;
        text.Append(' ', 2 * depth).Append(sceneObject.Name);
        if (GetText(sceneObject) is { } labelText)
            text.Append(" \"").Append(labelText.ReplaceLineEndings("\\n")).Append('"');
        text.Append($"  {centre.X:0},{centre.Y:0}  {size.X:0}x{size.Y:0}");
        if (sceneObject.GetBehaviour<Control>() is { IsUsable: false })
            text.Append("  disabled");
        text.AppendLine();
        foreach (var child in sceneObject.Children)
            Describe(child, depth + 1, text);
    }
}
