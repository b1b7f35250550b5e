using System.Numerics;

namespace Morvane.Game;

/// <summary>Parallax effect: moves the layers of a picture slightly with the mouse, near layers more than distant ones.</summary>
public sealed class ParallaxManager : Behaviour, IUpdate
{
    /// <summary>Distance from the target position below which a layer stops moving. The picture then doesn't have to be redrawn.</summary>
    private const float StopDistance = 0.05f;

    private readonly List<(SceneObject Layer, Vector2 Home, float MaxOffset)> _layers = [];

    /// <param name="maxOffset">Distance by which the layer has moved when the mouse is at the edge of the window.</param>
    public void AddLayer(SceneObject layer, float maxOffset) => _layers.Add((layer, layer.LocalPosition, maxOffset));

    public void Update(float seconds)
    {
        var direction = GetPointerDirection();
        foreach (var (layer, home, maxOffset) in _layers)
        {
            var target = home + direction * maxOffset;
            if (Vector2.Distance(layer.LocalPosition, target) > StopDistance)
                layer.LocalPosition = Vector2.Lerp(layer.LocalPosition, target, Math.Min(seconds, 1));
        }
    }

    /// <summary>
    /// Direction from the centre of the window to the mouse, with a length of 1 at most. Zero until the mouse has moved for the first time.
    /// </summary>
    private Vector2 GetPointerDirection()
    {
        if (App.Pointer.ScreenPosition == Vector2.Zero)
            return Vector2.Zero;
        var direction = 2 * App.Camera.WorldToView(App.Pointer.WorldPosition) - Vector2.One;
        return direction.Length() > 1 ? Vector2.Normalize(direction) : direction;
    }
}
