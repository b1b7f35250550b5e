using System.Numerics;

namespace Morvane.Engine;

/// <summary>A number drawn anew for each particle, between two ends.</summary>
public readonly record struct Spread(float From, float To)
{
    public static implicit operator Spread(float always) => new(always, always);
    public static implicit operator Spread((float From, float To) ends) => new(ends.From, ends.To);
}

/// <summary>What an effect looks like and how it moves, in units and seconds. One can serve many emitters.</summary>
public sealed record Emission
{
    /// <summary>Each particle shows one of them, and nothing while that one is missing. Without any they are round dots.</summary>
    public IReadOnlyList<Sprite?> Sprites { get; init; } = [];

    // When

    /// <summary>Particles in a second, while it plays.</summary>
    public float Rate { get; init; }

    /// <summary>Particles at once, each time it begins to play.</summary>
    public int Burst { get; init; }

    /// <summary>Stops by itself after so many seconds; 0 plays on.</summary>
    public float Duration { get; init; }
    public Spread Life { get; init; } = 1;

    // Where

    /// <summary>The size of the place they come from, around the emitter. In a rectangle without one, all of the rectangle.</summary>
    public Vector2? Area { get; init; }

    /// <summary>The place is an ellipse, not a box.</summary>
    public bool Round { get; init; }

    /// <summary>Only from the edge of the place.</summary>
    public bool FromEdge { get; init; }

    // How they move

    /// <summary>Degrees, 0 to the right and 90 up.</summary>
    public Spread Direction { get; init; } = (0, 360);

    /// <summary>Directions count from the way out of the middle: 0 flies apart, 180 together.</summary>
    public bool Outwards { get; init; }
    public Spread Speed { get; init; }

    /// <summary>Speed gained in each second.</summary>
    public Vector2 Gravity { get; init; }

    /// <summary>The part of their speed that they lose in a second, roughly.</summary>
    public float Drag { get; init; }

    /// <summary>They stay where they are in the world when the emitter moves on.</summary>
    public bool StaysBehind { get; init; }

    // How they look

    /// <summary>Height.</summary>
    public Spread Size { get; init; } = 1;

    /// <summary>Each particle has one of them.</summary>
    public IReadOnlyList<Color> Colors { get; init; } = [Color.White];

    /// <summary>What its colour turns to until its end.</summary>
    public Color? LastColor { get; init; }

    /// <summary>Size over life, both from 0 to 1.</summary>
    public Curve? Growth { get; init; }

    /// <summary>Alpha over life, both from 0 to 1.</summary>
    public Curve? Fade { get; init; }

    /// <summary>Degrees that they are turned by at first.</summary>
    public Spread Rotation { get; init; }

    /// <summary>Degrees in a second.</summary>
    public Spread Spin { get; init; }

    /// <summary>Turned into the direction of their flight.</summary>
    public bool Heading { get; init; }
}
