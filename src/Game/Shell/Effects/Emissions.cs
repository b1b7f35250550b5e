using System.Collections;
using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// All particle effects of the game. Assign one to <see cref="Particles"/>, or add it to a part of a screen with <see cref="AddEffect"/>. Effects on
/// the board are measured in world units, all others in design units: see <see cref="UICanvas"/>.
/// </summary>
public static partial class Emissions
{
    private static readonly Curve Soft = new((0, 0), (0.2f, 1), (0.6f, 1), (1, 0)), Swell = new((0, 0.2f), (0.35f, 1), (1, 0.3f));
    private static readonly Shown Spark = new(Picture.spark), Stars = new(Picture.confetti_2, Picture.spark, Picture.spark);

    /// <summary>Twinkling sparks all over an element, until the effect is stopped.</summary>
    public static readonly Emission Twinkle = new()
    {
        Sprites = Spark, Rate = 7, Life = (0.6f, 1.1f), Size = (34, 84), Rotation = (-12, 12), Fade = Soft, Growth = Swell,
    };

    /// <summary>Sparks and confetti that burst out of the centre of an element, for example when a reward has arrived there.</summary>
    public static readonly Emission Explosion = new()
    {
        Sprites = Stars, Burst = 22, Area = new(90), Round = true, Outwards = true, Direction = (-14, 14), Speed = (350, 1150),
        Drag = 3.4f, Gravity = new(0, -420), Life = (0.55f, 1), Size = (30, 74), Rotation = (0, 360), Spin = (-160, 160),
        Fade = new Curve((0, 1), (0.6f, 1), (1, 0)), Growth = new Curve((0, 0.4f), (0.2f, 1), (1, 0.5f)),
    };

    /// <summary>A burst of fine sparks around an element.</summary>
    public static readonly Emission SparksExplosion = Explosion with { Sprites = Spark, Burst = 30, Speed = (700, 1700), Size = (18, 40) };

    /// <summary>Sparks that fly out from behind the board while it is shuffled.</summary>
    public static readonly Emission Shuffle = Explosion with { Burst = 30, Area = new(420), Speed = (300, 900), Gravity = Vector2.Zero };

    /// <summary>Sparks that come from all sides and gather in the centre of an element.</summary>
    public static readonly Emission Attractor = new()
    {
        Sprites = Stars, Rate = 55, Duration = 0.55f, Area = new(620), Round = true, FromEdge = true, Outwards = true, Direction = 180,
        Speed = (600, 760), Life = (0.4f, 0.46f), Size = (34, 76), Rotation = (0, 360), Fade = new Curve((0, 0), (0.3f, 1), (1, 1)),
        Growth = new Curve((0, 1), (1, 0.4f)),
    };

    /// <summary>Confetti that rains down from the emitter's area.</summary>
    public static readonly Emission Confetti = new()
    {
        Sprites = new Shown(Picture.confetti_1, Picture.confetti_3, Picture.confetti_4, Picture.confetti_5, Picture.confetti_6,
            Picture.confetti_7, Picture.confetti_8),
        Rate = 45, Life = (4, 6), Direction = (-110, -70), Speed = (250, 520), Gravity = new(0, -90), Drag = 0.25f, Size = (26, 50),
        Rotation = (0, 360), Spin = (-220, 220), Fade = new Curve((0, 1), (0.85f, 1), (1, 0)),
    };

    /// <summary>Petals that drift in the wind, for an emitter just above the visible area.</summary>
    public static readonly Emission Petals = new()
    {
        Sprites = new Shown(Picture.petal_1, Picture.petal_2, Picture.petal_3), Rate = 3, Life = (12, 18), Direction = (-110, -60),
        Speed = (120, 260), Size = (20, 44), Rotation = (0, 360), Spin = (-60, 60), Fade = new Curve((0, 0), (0.05f, 1), (0.9f, 1), (1, 0)),
    };

    /// <summary>Shooting stars that cross the sky now and then.</summary>
    public static readonly Emission ShootingStars = new()
    {
        Sprites = new Shown(Picture.shooting_star), Rate = 0.07f, Life = (0.7f, 1.1f), Direction = (-156, -144), Speed = (700, 1000), Size = (6, 10),
        Heading = true, Fade = new Curve((0, 0), (0.25f, 0.9f), (0.6f, 0.7f), (1, 0)),
    };

    // Effects on the board, measured in world units.

    /// <summary>Sparks around a selected tile.</summary>
    public static readonly Emission SelectedTile = new()
    {
        Sprites = Spark, Rate = 16, Area = new(0.8f, 0.88f), FromEdge = true, Outwards = true, Direction = (-20, 20), Speed = (0.1f, 0.5f),
        Life = (0.35f, 0.7f), Size = (0.1f, 0.26f), Fade = Soft, Growth = Swell,
    };

    /// <summary>Sparks of a question mark that bursts when the hidden tile below it is revealed.</summary>
    public static readonly Emission QuestionMarkBurst = new()
    {
        Sprites = Stars, Burst = 16, Area = new(0.3f), Round = true, Outwards = true, Direction = (-14, 14), Speed = (1, 3.2f), Drag = 3.2f,
        Gravity = new(0, -1.5f), Life = (0.4f, 0.8f), Size = (0.1f, 0.26f), Rotation = (0, 360), Spin = (-200, 200),
        Fade = new Curve((0, 1), (0.5f, 1), (1, 0)),
    };

    /// <summary>Golden stars that burst out of a slot of the queue bar when its tile is removed.</summary>
    public static readonly Emission GoldenExplosion = new()
    {
        Sprites = Stars, Burst = 9, Area = new(0.35f), Round = true, Outwards = true, Direction = (-12, 12), Speed = (1.2f, 3.4f), Drag = 4,
        Gravity = new(0, -1.6f), Life = (0.35f, 0.7f), Size = (0.1f, 0.3f), Rotation = (0, 360), Spin = (-180, 180),
        Fade = new Curve((0, 1), (0.5f, 1), (1, 0)), Growth = new Curve((0, 0.5f), (0.25f, 1), (1, 0.4f)),
    };

    /// <summary>Dust that rises from the lower edge of a slot in the queue bar.</summary>
    public static readonly Emission SlotDust = new()
    {
        Colors = [Color.White, Color.Hex("#FFE9B0"), Color.Hex("#FFD56B")], Burst = 8, Area = new(0.55f, 0.04f), Direction = (70, 110),
        Speed = (0.5f, 1.6f), Drag = 2, Life = (0.3f, 0.6f), Size = (0.03f, 0.07f), Fade = new Curve((0, 0.9f), (1, 0)),
    };

    /// <summary>Fragments of a breaking tile.</summary>
    public static readonly Emission BreakingStone = new()
    {
        Colors = [Color.Hex("#FFF8EA"), Color.Hex("#FAECD2"), Color.Hex("#E9C793"), Color.Hex("#D6A56B")], Burst = 14, Area = new(0.5f),
        Outwards = true, Direction = (-20, 20), Speed = (1.4f, 3.6f), Drag = 1.6f, Gravity = new(0, -9), Life = (0.35f, 0.65f),
        Size = (0.05f, 0.13f), Growth = new Curve((0, 1), (0.6f, 0.9f), (1, 0)),
    };

    /// <summary>Large burst of stars for the last three tiles of a level.</summary>
    public static readonly Emission FinalTriple = GoldenExplosion with { Burst = 46, Speed = (1.5f, 7), Size = (0.14f, 0.42f), Life = (0.5f, 1.1f) };

    /// <summary>Small sparkle for a slot of the queue bar that disappears.</summary>
    public static readonly Emission MinorSparkle = GoldenExplosion with { Burst = 5, Speed = (0.5f, 1.4f), Gravity = Vector2.Zero };

    /// <summary>Sparks at the point where lightning has struck.</summary>
    public static readonly Emission ThunderSparks = new()
    {
        Colors = [Color.White, Color.Hex("#9BE2FF"), Color.Hex("#4FC3FF"), Color.Hex("#FFE27A")], Area = new(0.3f), Round = true,
        Outwards = true, Direction = (-25, 25), Speed = (1.5f, 5.5f), Drag = 3, Gravity = new(0, -6), Life = (0.3f, 0.6f),
        Size = (0.05f, 0.12f), Growth = new Curve((0, 1), (0.5f, 0.9f), (1, 0)), StaysBehind = true,
    };

    /// <summary>Adds an effect that covers a part of a screen. Call <see cref="Particles.Play"/> to start it.</summary>
    public static Particles AddEffect(this IRect part, Emission emission) =>
        part.Rect.AddRect("Effect").Fill().Add(new Particles { Emission = emission });

    /// <summary>Pictures that are looked up when they are drawn, so that an effect can start before they are loaded.</summary>
    private sealed class Shown(params Picture[] pictures) : IReadOnlyList<Sprite?>
    {
        public int Count => pictures.Length;
        public Sprite? this[int index] => Art.Sprite(pictures[index]);
        public IEnumerator<Sprite?> GetEnumerator() => pictures.Select(Art.Sprite).GetEnumerator();
        IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    }
}
