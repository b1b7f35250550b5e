using System.Numerics;

namespace Morvane.Engine;

/// <summary>Range from which each particle gets its own random value.</summary>
public readonly record struct Spread(float From, float To)
{
    public static implicit operator Spread(float always) => new(always, always);
    public static implicit operator Spread((float From, float To) ends) => new(ends.From, ends.To);
}

/// <summary>Look and motion of a particle effect, in units and seconds. Several emitters can share an instance.</summary>
public sealed record Emission
{
    /// <summary>Each particle gets one of these sprites at random. Null (not loaded yet) shows nothing. An empty list shows dots.</summary>
    public IReadOnlyList<Sprite?> Sprites { get; init; } = [];

    // Timing

    /// <summary>New particles per second while playing.</summary>
    public float Rate { get; init; }

    /// <summary>Particles emitted at once when playing starts.</summary>
    public int Burst { get; init; }

    /// <summary>Seconds until the emitter stops by itself. 0 means never.</summary>
    public float Duration { get; init; }
    public Spread Life { get; init; } = 1;

    // Place

    /// <summary>Size of the area in which particles appear. Null means a single point, or the whole rectangle of a <see cref="UIRect"/>.</summary>
    public Vector2? Area { get; init; }

    /// <summary>Whether the area is an ellipse instead of a rectangle.</summary>
    public bool Round { get; init; }

    /// <summary>Whether particles appear only on the edge of the area.</summary>
    public bool FromEdge { get; init; }

    // Motion

    /// <summary>Direction of movement in degrees: 0 is right, 90 is up.</summary>
    public Spread Direction { get; init; } = (0, 360);

    /// <summary>Whether <see cref="Direction"/> is relative to the direction away from the centre: 0 flies outwards, 180 inwards.</summary>
    public bool Outwards { get; init; }
    public Spread Speed { get; init; }

    /// <summary>Acceleration in units per second squared.</summary>
    public Vector2 Gravity { get; init; }

    /// <summary>Air resistance. After a second, a particle has e^-Drag of its speed left.</summary>
    public float Drag { get; init; }

    /// <summary>Whether particles stay where they are in the world when the emitter moves.</summary>
    public bool StaysBehind { get; init; }

    // Look

    /// <summary>Height of a particle in units.</summary>
    public Spread Size { get; init; } = 1;

    /// <summary>Colours from which each particle gets one at random.</summary>
    public IReadOnlyList<Color> Colors { get; init; } = [Color.White];

    /// <summary>Colour at the end of a particle's life. Null keeps the initial colour.</summary>
    public Color? LastColor { get; init; }

    /// <summary>Factor for a particle's size, depending on its age from 0 (new) to 1 (end of its life).</summary>
    public Curve? Growth { get; init; }

    /// <summary>Factor for a particle's alpha, depending on its age from 0 (new) to 1 (end of its life).</summary>
    public Curve? Fade { get; init; }

    /// <summary>Initial rotation in degrees.</summary>
    public Spread Rotation { get; init; }

    /// <summary>Speed of rotation in degrees per second.</summary>
    public Spread Spin { get; init; }

    /// <summary>Whether particles are rotated to face their direction of flight.</summary>
    public bool Heading { get; init; }
}
