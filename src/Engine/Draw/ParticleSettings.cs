using System.Numerics;

namespace Morvane.Engine;

/// <summary>Range from which each particle gets its own random value.</summary>
public readonly record struct FloatRange(float Min, float Max)
{
    public static implicit operator FloatRange(float value) => new(value, value);
    public static implicit operator FloatRange((float From, float To) range) => new(range.From, range.To);
}

/// <summary>
/// Appearance and motion of a particle effect. Several emitters can share it. Lengths are in their local space, except for <see cref="Gravity"/>. Times
/// are in seconds.
/// </summary>
public sealed record ParticleSettings
{
    /// <summary>Each particle gets one of these sprites at random. A null sprite (not loaded yet) isn't drawn. Without sprites, particles are dots.</summary>
    public IReadOnlyList<Sprite?> Sprites { get; init; } = [];

    // Timing

    /// <summary>New particles per second while playing.</summary>
    public float ParticlesPerSecond { get; init; }

    /// <summary>Particles emitted at once when playing starts.</summary>
    public int BurstCount { get; init; }

    /// <summary>Seconds until the emitter stops by itself. 0 means never.</summary>
    public float PlaySeconds { get; init; }

    /// <summary>
    /// Whether an effect that is still playing continues where it was after its object was inactive, like petals in a garden. By default, effects mark a
    /// moment, like confetti after a win, and aren't shown again.
    /// </summary>
    public bool ContinuesWhenShownAgain { get; init; }

    public FloatRange Lifetime { get; init; } = 1;

    // Position

    /// <summary>
    /// Size of the area in which particles appear. Null uses the size of the object's rectangle. If the object isn't a <see cref="UIRect"/>, null means
    /// a single point.
    /// </summary>
    public Vector2? AreaSize { get; init; }

    /// <summary>Whether the area is an ellipse instead of a rectangle.</summary>
    public bool HasRoundArea { get; init; }

    /// <summary>Whether particles appear only on the edge of the area.</summary>
    public bool EmitsFromEdge { get; init; }

    // Motion

    /// <summary>Direction of movement in degrees: 0 is right, 90 is up.</summary>
    public FloatRange Direction { get; init; } = (0, 360);

    /// <summary>Whether <see cref="Direction"/> is relative to the direction away from the centre: 0 flies outwards, 180 inwards.</summary>
    public bool UsesRadialDirection { get; init; }
    public FloatRange Speed { get; init; }

    /// <summary>Acceleration in units per second squared: world units with <see cref="UsesWorldSpace"/>, otherwise units of the local space.</summary>
    public Vector2 Gravity { get; init; }

    /// <summary>Air resistance. Every second, the speed of a particle is multiplied by e^-Drag.</summary>
    public float Drag { get; init; }

    /// <summary>Whether particles stay where they are in the world when the emitter moves.</summary>
    public bool UsesWorldSpace { get; init; }

    // Appearance

    /// <summary>Height of a particle.</summary>
    public FloatRange Size { get; init; } = 1;

    /// <summary>Colours from which each particle gets one at random.</summary>
    public IReadOnlyList<Color> Colors { get; init; } = [Color.White];

    /// <summary>Colour at the end of a particle's life. Null keeps the initial colour.</summary>
    public Color? EndColor { get; init; }

    /// <summary>Factor for a particle's size, depending on its age from 0 (new) to 1 (end of its life).</summary>
    public Curve? SizeOverLifetime { get; init; }

    /// <summary>Factor for a particle's alpha, depending on its age from 0 (new) to 1 (end of its life).</summary>
    public Curve? AlphaOverLifetime { get; init; }

    /// <summary>Initial rotation in degrees.</summary>
    public FloatRange Rotation { get; init; }

    /// <summary>Speed of rotation in degrees per second.</summary>
    public FloatRange RotationSpeed { get; init; }

    /// <summary>Whether particles are rotated to face their direction of flight.</summary>
    public bool PointsForward { get; init; }
}
