using System.Collections;
using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// All particle effects of the game. Assign one to <see cref="Particles"/>, or add it to an element with <see cref="AddEffect"/>. Effects on the
/// board are measured in world units, all others in design units: see <see cref="UICanvas"/>.
/// </summary>
public static partial class Emissions
{
    private static readonly Curve FadeInOutCurve = new((0, 0), (0.2f, 1), (0.6f, 1), (1, 0));
    private static readonly Curve GrowShrinkCurve = new((0, 0.2f), (0.35f, 1), (1, 0.3f));
    private static readonly PictureSprites SparkSprites = new(Picture.spark);
    private static readonly PictureSprites StarSprites = new(Picture.confetti_2, Picture.spark, Picture.spark);

    /// <summary>Twinkling sparks all over an element, until the effect is stopped.</summary>
    public static readonly ParticleSettings Twinkle = new()
    {
        Sprites = SparkSprites,
        ParticlesPerSecond = 7,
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

    /// <summary>Sparks that fly out from behind the board while it is shuffled.</summary>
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

    /// <summary>Petals that drift in the wind. Place the emitter just above the visible area.</summary>
    public static readonly ParticleSettings Petals = new()
    {
        Sprites = new PictureSprites(Picture.petal_1, Picture.petal_2, Picture.petal_3),
        ParticlesPerSecond = 3,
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
        Direction = (-156, -144),
        Speed = (700, 1000),
        Lifetime = (0.7f, 1.1f),
        Size = (6, 10),
        PointsForward = true,
        AlphaOverLifetime = new Curve((0, 0), (0.25f, 0.9f), (0.6f, 0.7f), (1, 0)),
    };

    // Effects on the board, measured in world units.

    /// <summary>Sparks around a selected tile.</summary>
    public static readonly ParticleSettings SelectedTileSparks = new()
    {
        Sprites = SparkSprites,
        ParticlesPerSecond = 16,
        AreaSize = new(0.8f, 0.88f),
        EmitsFromEdge = true,
        UsesRadialDirection = true,
        Direction = (-20, 20),
        Speed = (0.1f, 0.5f),
        Lifetime = (0.35f, 0.7f),
        Size = (0.1f, 0.26f),
        SizeOverLifetime = GrowShrinkCurve,
        AlphaOverLifetime = FadeInOutCurve,
    };

    /// <summary>Sparks of a question mark that bursts when its hidden tile is revealed.</summary>
    public static readonly ParticleSettings QuestionMarkBurst = new()
    {
        Sprites = StarSprites,
        BurstCount = 16,
        AreaSize = new(0.3f),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-14, 14),
        Speed = (1, 3.2f),
        Drag = 3.2f,
        Gravity = new(0, -1.5f),
        Lifetime = (0.4f, 0.8f),
        Size = (0.1f, 0.26f),
        Rotation = (0, 360),
        RotationSpeed = (-200, 200),
        AlphaOverLifetime = new Curve((0, 1), (0.5f, 1), (1, 0)),
    };

    /// <summary>Golden stars that burst out of a slot of the queue bar when its tile is removed.</summary>
    public static readonly ParticleSettings GoldenExplosion = new()
    {
        Sprites = StarSprites,
        BurstCount = 9,
        AreaSize = new(0.35f),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-12, 12),
        Speed = (1.2f, 3.4f),
        Drag = 4,
        Gravity = new(0, -1.6f),
        Lifetime = (0.35f, 0.7f),
        Size = (0.1f, 0.3f),
        SizeOverLifetime = new Curve((0, 0.5f), (0.25f, 1), (1, 0.4f)),
        Rotation = (0, 360),
        RotationSpeed = (-180, 180),
        AlphaOverLifetime = new Curve((0, 1), (0.5f, 1), (1, 0)),
    };

    /// <summary>Dust that rises from the lower edge of a slot in the queue bar.</summary>
    public static readonly ParticleSettings SlotDust = new()
    {
        Colors = [Color.White, Color.FromHex("#FFE9B0"), Color.FromHex("#FFD56B")],
        BurstCount = 8,
        AreaSize = new(0.55f, 0.04f),
        Direction = (70, 110),
        Speed = (0.5f, 1.6f),
        Drag = 2,
        Lifetime = (0.3f, 0.6f),
        Size = (0.03f, 0.07f),
        AlphaOverLifetime = new Curve((0, 0.9f), (1, 0)),
    };

    /// <summary>Fragments of a breaking tile.</summary>
    public static readonly ParticleSettings BreakingTile = new()
    {
        Colors = [Color.FromHex("#FFF8EA"), Color.FromHex("#FAECD2"), Color.FromHex("#E9C793"), Color.FromHex("#D6A56B")],
        BurstCount = 14,
        AreaSize = new(0.5f),
        UsesRadialDirection = true,
        Direction = (-20, 20),
        Speed = (1.4f, 3.6f),
        Drag = 1.6f,
        Gravity = new(0, -9),
        Lifetime = (0.35f, 0.65f),
        Size = (0.05f, 0.13f),
        SizeOverLifetime = new Curve((0, 1), (0.6f, 0.9f), (1, 0)),
    };

    /// <summary>Large burst of stars for the last three tiles of a level.</summary>
    public static readonly ParticleSettings FinalTripleStars = GoldenExplosion with
    {
        BurstCount = 46,
        Speed = (1.5f, 7),
        Lifetime = (0.5f, 1.1f),
        Size = (0.14f, 0.42f),
    };

    /// <summary>Small sparkle in each slot of the queue bar when the bar disappears at the end of a level.</summary>
    public static readonly ParticleSettings MinorSparkle = GoldenExplosion with
    {
        BurstCount = 5,
        Speed = (0.5f, 1.4f),
        Gravity = Vector2.Zero,
    };

    /// <summary>Sparks at the point where lightning has struck.</summary>
    public static readonly ParticleSettings ThunderSparks = new()
    {
        Colors = [Color.White, Color.FromHex("#9BE2FF"), Color.FromHex("#4FC3FF"), Color.FromHex("#FFE27A")],
        AreaSize = new(0.3f),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-25, 25),
        Speed = (1.5f, 5.5f),
        Drag = 3,
        Gravity = new(0, -6),
        Lifetime = (0.3f, 0.6f),
        Size = (0.05f, 0.12f),
        SizeOverLifetime = new Curve((0, 1), (0.5f, 0.9f), (1, 0)),
        UsesWorldSpace = true,
    };

    /// <summary>Adds an effect that covers an element. Call <see cref="Particles.Play"/> to start it.</summary>
    public static Particles AddEffect(this IRect parent, ParticleSettings settings) =>
        parent.Rect.AddRect("Effect").Fill().Add(new Particles { Settings = settings });

    /// <summary>Pictures that are looked up whenever they are drawn. Effects can therefore be created before the pictures are loaded.</summary>
    private sealed class PictureSprites(params Picture[] pictures) : IReadOnlyList<Sprite?>
    {
        public int Count => pictures.Length;
        public Sprite? this[int index] => PictureAtlases.GetSprite(pictures[index]);
        public IEnumerator<Sprite?> GetEnumerator() => pictures.Select(PictureAtlases.GetSprite).GetEnumerator();
        IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    }
}
