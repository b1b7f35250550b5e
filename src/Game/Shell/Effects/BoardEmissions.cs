using System.Numerics;

namespace Morvane.Game;

/// <summary>Particle effects on the tiles of the board and on the slots of the queue bar. Sizes are in world units.</summary>
public static class BoardEmissions
{
    /// <summary>Sparks around a selected tile.</summary>
    public static readonly ParticleSettings SelectedTileSparks = new()
    {
        Sprites = Emissions.SparkSprites,
        ParticlesPerSecond = 16,
        AreaSize = new(0.8f, 0.88f),
        EmitsFromEdge = true,
        UsesRadialDirection = true,
        Direction = (-20, 20),
        Speed = (0.1f, 0.5f),
        Lifetime = (0.35f, 0.7f),
        Size = (0.1f, 0.26f),
        SizeOverLifetime = Emissions.GrowShrinkCurve,
        AlphaOverLifetime = Emissions.FadeInOutCurve,
    };

    /// <summary>Trail of a sparkle that flies from an art tile to another tile, and ends there.</summary>
    public static readonly ParticleSettings FlyingSparkle = SelectedTileSparks with
    {
        ParticlesPerSecond = 45,
        PlaySeconds = 0.5f,
        AreaSize = new(0.25f),
        Speed = (0.1f, 0.8f),
        Size = (0.18f, 0.4f),
        SizeOverLifetime = new Curve((0, 1), (1, 0.3f)),
        AlphaOverLifetime = new Curve((0, 1), (0.6f, 1), (1, 0)),
        UsesWorldSpace = true,
    };

    /// <summary>Sparks of a question mark that bursts when its hidden tile is revealed.</summary>
    public static readonly ParticleSettings QuestionMarkBurst = new()
    {
        Sprites = Emissions.StarSprites,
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
        Sprites = Emissions.StarSprites,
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

    /// <summary>Sparks at the point where lightning has struck. The caller passes their number to <see cref="Particles.Emit"/>.</summary>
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
}
