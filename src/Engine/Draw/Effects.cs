using System.Numerics;

namespace Morvane.Engine;

/// <summary>From one colour above to another below.</summary>
public readonly record struct Gradient(Color Top, Color Bottom);

/// <summary>A darker copy behind a thing.</summary>
/// <param name="Offset">In units, y upwards: (0, -3) lies 3 units below.</param>
/// <param name="Blur">How soft its edge is, in units; 0 is sharp.</param>
public readonly record struct Shadow(Color Color, Vector2 Offset, float Blur = 0);
