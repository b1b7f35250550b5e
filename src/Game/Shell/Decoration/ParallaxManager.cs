using System.Numerics;

namespace Morvane.Game;

/// <summary>Moves the layers of a picture a little after the mouse, near ones more than far ones.</summary>
public sealed class ParallaxManager : Behaviour, IUpdate
{
    /// <summary>So near to where it goes, a layer stands: a picture at rest need not be drawn.</summary>
    private const float Near = 0.05f;

    private readonly List<(SceneObject Layer, Vector2 Home, float Ratio)> _layers = [];

    /// <param name="ratio">How far it moves, in its own units, while the mouse goes from the middle to the edge.</param>
    public void Add(SceneObject layer, float ratio) => _layers.Add((layer, layer.LocalPosition, ratio));

    public void Update(float seconds)
    {
        var direction = Direction();
        foreach (var (layer, home, ratio) in _layers)
            if (home + direction * ratio is var goal && Vector2.Distance(layer.LocalPosition, goal) > Near)
                layer.LocalPosition = Vector2.Lerp(layer.LocalPosition, goal, Math.Min(seconds, 1));
    }

    /// <summary>From the middle of the window to the mouse; none before it was ever there.</summary>
    private Vector2 Direction()
    {
        if (App.Pointer.Screen == Vector2.Zero)
            return Vector2.Zero;
        var direction = 2 * App.Camera.WorldToView(App.Pointer.World) - Vector2.One;
        return direction.Length() > 1 ? Vector2.Normalize(direction) : direction;
    }
}
