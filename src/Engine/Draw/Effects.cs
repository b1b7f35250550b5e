using System.Numerics;

namespace Morvane.Engine;

/// <summary>Vertical colour gradient.</summary>
public readonly record struct Gradient(Color Top, Color Bottom)
{
    /// <summary>Multiplies both colours by a tint.</summary>
    public static Gradient operator *(in Gradient gradient, Color tint) => new(gradient.Top * tint, gradient.Bottom * tint);
}

/// <summary>Drop shadow behind a visual.</summary>
/// <param name="Offset">Offset in the visual's local space, with y pointing up: (0, -3) is 3 units below.</param>
/// <param name="Blur">Approximate width of the soft edge in local space. 0 is sharp.</param>
public readonly record struct Shadow(Color Color, Vector2 Offset, float Blur = 0);
