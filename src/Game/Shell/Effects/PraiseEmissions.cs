namespace Morvane.Game;

/// <summary>Particle effects that praise the player. Sizes are in design units: see <see cref="UICanvas"/>.</summary>
public static class PraiseEmissions
{
    public static readonly ParticleSettings FallingPetals = new()
    {
        Sprites = new PictureSprites(Picture.petal_1, Picture.petal_2, Picture.petal_3, Picture.petal_4),
        AreaSize = new(1240, 1500),
        Direction = (-115, -65),
        Speed = (160, 380),
        Lifetime = (0.9f, 1.3f),
        Size = (34, 62),
        Rotation = (0, 360),
        RotationSpeed = (-120, 120),
        AlphaOverLifetime = Emissions.FadeInOutCurve,
    };

    public static readonly ParticleSettings FallingSparks = FallingPetals with
    {
        Sprites = new PictureSprites(Picture.petal_1, Picture.petal_2, Picture.petal_3, Picture.petal_4, Picture.spark),
    };

    public static readonly ParticleSettings FallingStars = FallingPetals with
    {
        Sprites = new PictureSprites(Picture.petal_1, Picture.petal_2, Picture.petal_3, Picture.spark, Picture.praise_star),
    };

    /// <summary>Sparks where two flying stars meet, before a word of praise appears there.</summary>
    public static readonly ParticleSettings CollidingStarSparks = Emissions.SparkExplosion with
    {
        BurstCount = 16,
        AreaSize = new(120),
        Speed = (250, 900),
        Size = (30, 60),
    };

    /// <summary>Confetti that shoots up from behind the left end of the queue bar, towards the centre.</summary>
    public static readonly ParticleSettings ConfettiFromLeft = Emissions.Confetti with
    {
        ParticlesPerSecond = 0,
        AreaSize = new(60, 60),
        Direction = (28, 82),
        Speed = (700, 2100),
        Drag = 1.4f,
        Gravity = new(0, -2300),
        Lifetime = (1.1f, 1.5f),
        Size = (40, 66),
        AlphaOverLifetime = new Curve((0, 1), (0.7f, 1), (1, 0)),
    };

    public static readonly ParticleSettings ConfettiFromRight = ConfettiFromLeft with { Direction = (98, 152) };

    // Confetti that shoots from behind the ends of the queue bar into the space beside it. Used if there is no space above the bar.
    public static readonly ParticleSettings ConfettiToLeft = ConfettiFromLeft with { Direction = (160, 225) };
    public static readonly ParticleSettings ConfettiToRight = ConfettiFromLeft with { Direction = (-45, 20) };
}
