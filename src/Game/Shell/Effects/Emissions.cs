using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Particle effects for any screen. Assign one to <see cref="Particles"/>, or add it to an element with <see cref="AddEffect"/>. Sizes are in design units: see
/// <see cref="UICanvas"/>.
/// </summary>
public static class Emissions
{
    internal static readonly Curve FadeInOutCurve = new((0, 0), (0.2f, 1), (0.6f, 1), (1, 0));
    internal static readonly Curve GrowShrinkCurve = new((0, 0.2f), (0.35f, 1), (1, 0.3f));
    internal static readonly PictureSprites SparkSprites = new(Picture.spark);
    internal static readonly PictureSprites StarSprites = new(Picture.confetti_2, Picture.spark, Picture.spark);

    /// <summary>Twinkling sparks all over an element, until the effect is stopped.</summary>
    public static readonly ParticleSettings Twinkle = new()
    {
        Sprites = SparkSprites,
        ParticlesPerSecond = 7,
        ContinuesWhenShownAgain = true,
        Lifetime = (0.6f, 1.1f),
        Size = (34, 84),
        SizeOverLifetime = GrowShrinkCurve,
        Rotation = (-12, 12),
        AlphaOverLifetime = FadeInOutCurve,
    };

    /// <summary>Sparks and confetti that burst out of the centre of an element, for example when a reward has arrived there.</summary>
    public static readonly ParticleSettings Explosion = new()
    {
        Sprites = StarSprites,
        BurstCount = 22,
        AreaSize = new(90),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-14, 14),
        Speed = (350, 1150),
        Drag = 3.4f,
        Gravity = new(0, -420),
        Lifetime = (0.55f, 1),
        Size = (30, 74),
        SizeOverLifetime = new Curve((0, 0.4f), (0.2f, 1), (1, 0.5f)),
        Rotation = (0, 360),
        RotationSpeed = (-160, 160),
        AlphaOverLifetime = new Curve((0, 1), (0.6f, 1), (1, 0)),
    };

    /// <summary>A burst of fine sparks around an element.</summary>
    public static readonly ParticleSettings SparkExplosion = Explosion with
    {
        Sprites = SparkSprites,
        BurstCount = 30,
        Speed = (700, 1700),
        Size = (18, 40),
    };

    /// <summary>Sparks that fly outward in front of the tiles while the board is shuffled.</summary>
    public static readonly ParticleSettings Shuffle = Explosion with
    {
        BurstCount = 30,
        AreaSize = new(420),
        Speed = (300, 900),
        Gravity = Vector2.Zero,
    };

    /// <summary>Sparks that come from all sides and gather in the centre of an element.</summary>
    public static readonly ParticleSettings GatheringSparks = new()
    {
        Sprites = StarSprites,
        ParticlesPerSecond = 55,
        PlaySeconds = 0.55f,
        AreaSize = new(620),
        HasRoundArea = true,
        EmitsFromEdge = true,
        UsesRadialDirection = true,
        Direction = 180,
        Speed = (600, 760),
        Lifetime = (0.4f, 0.46f),
        Size = (34, 76),
        SizeOverLifetime = new Curve((0, 1), (1, 0.4f)),
        Rotation = (0, 360),
        AlphaOverLifetime = new Curve((0, 0), (0.3f, 1), (1, 1)),
    };

    /// <summary>Confetti that rains down from the emitter's area.</summary>
    public static readonly ParticleSettings Confetti = new()
    {
        Sprites = new PictureSprites(Picture.confetti_1, Picture.confetti_3, Picture.confetti_4, Picture.confetti_5, Picture.confetti_6,
            Picture.confetti_7, Picture.confetti_8),
        ParticlesPerSecond = 45,
        Direction = (-110, -70),
        Speed = (250, 520),
        Drag = 0.25f,
        Gravity = new(0, -90),
        Lifetime = (4, 6),
        Size = (26, 50),
        Rotation = (0, 360),
        RotationSpeed = (-220, 220),
        AlphaOverLifetime = new Curve((0, 1), (0.85f, 1), (1, 0)),
    };

    /// <summary>Creates <see cref="Confetti"/> for an area of any width. Wider areas get more pieces.</summary>
    public static ParticleSettings CreateConfetti(float areaWidth) =>
        Confetti with { ParticlesPerSecond = Confetti.ParticlesPerSecond * areaWidth / 1642 };

    /// <summary>Petals that drift in the wind. Place the emitter just above the visible area.</summary>
    public static readonly ParticleSettings Petals = new()
    {
        Sprites = new PictureSprites(Picture.petal_1, Picture.petal_2, Picture.petal_3),
        ParticlesPerSecond = 3,
        ContinuesWhenShownAgain = true,
        Direction = (-110, -60),
        Speed = (120, 260),
        Lifetime = (12, 18),
        Size = (20, 44),
        Rotation = (0, 360),
        RotationSpeed = (-60, 60),
        AlphaOverLifetime = new Curve((0, 0), (0.05f, 1), (0.9f, 1), (1, 0)),
    };

    /// <summary>Shooting stars that cross the sky now and then.</summary>
    public static readonly ParticleSettings ShootingStars = new()
    {
        Sprites = new PictureSprites(Picture.shooting_star),
        ParticlesPerSecond = 0.07f,
        ContinuesWhenShownAgain = true,
        Direction = (-156, -144),
        Speed = (700, 1000),
        Lifetime = (0.7f, 1.1f),
        Size = (6, 10),
        PointsForward = true,
        AlphaOverLifetime = new Curve((0, 0), (0.25f, 0.9f), (0.6f, 0.7f), (1, 0)),
    };

    /// <summary>Adds an effect that covers an element. Call <see cref="Particles.Play"/> to start it.</summary>
    public static Particles AddEffect(this IRect parent, ParticleSettings settings) =>
        parent.Rect.AddRect("Effect").Fill().Add(new Particles { Settings = settings });
}
