using System.Collections;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Particle effects of the special animations that some tile types have when their last triple is removed. Sizes are in design units: see
/// <see cref="UICanvas"/>. Effects without a rate or burst emit as many particles as the caller passes to <see cref="Particles.Emit"/>.
/// </summary>
public static class MatchEmissions
{
    private static readonly Curve LateFadeCurve = new((0, 1), (0.7f, 1), (1, 0));

    public static readonly ParticleSettings RosePetals = new()
    {
        Sprites = new PictureSprites(Picture.petal_rose, Picture.petal_rose_2),
        AreaSize = new(90),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-60, 60),
        Speed = (300, 1500),
        Drag = 3.6f,
        Gravity = new(0, -420),
        Lifetime = (0.9f, 1.6f),
        Size = (58, 100),
        SizeOverLifetime = new Curve((0, 0.5f), (0.15f, 1), (1, 0.9f)),
        Rotation = (0, 360),
        RotationSpeed = (-200, 200),
        AlphaOverLifetime = LateFadeCurve,
    };

    /// <summary>Bananas that jump up and fall down behind the tiles.</summary>
    public static readonly ParticleSettings Bananas = new()
    {
        Sprites = new TileIconSprites(E_TileType.banana),
        AreaSize = new(60),
        Direction = (55, 125),
        Speed = (900, 1700),
        Gravity = new(0, -4300),
        Lifetime = (1.1f, 1.4f),
        Size = (104, 138),
        Rotation = (0, 360),
        RotationSpeed = (-300, 300),
        AlphaOverLifetime = new Curve((0, 1), (0.9f, 1), (1, 0)),
    };

    public static readonly ParticleSettings MusicNotes = new()
    {
        Sprites = new PictureSprites(Picture.note_1, Picture.note_2, Picture.note_3),
        AreaSize = new(80),
        HasRoundArea = true,
        UsesRadialDirection = true,
        Direction = (-30, 30),
        Speed = (700, 1300),
        Drag = 2.2f,
        Lifetime = (0.8f, 1.1f),
        Size = (92, 128),
        SizeOverLifetime = new Curve((0, 0.5f), (0.3f, 1), (1, 1)),
        Rotation = (-18, 18),
        RotationSpeed = (-40, 40),
        AlphaOverLifetime = LateFadeCurve,
    };

    /// <summary>Creates a short shower of rain behind the tiles.</summary>
    /// <param name="windowWidth">Width of the window. Wider windows get more drops.</param>
    /// <param name="cloudHeight">Height of the area in which the drops appear.</param>
    public static ParticleSettings CreateRain(float windowWidth, float cloudHeight)
    {
        // The drops fall at an angle, so some must start beside the window.
        var areaWidth = windowWidth + 258;
        return new ParticleSettings
        {
            Sprites = new PictureSprites(Picture.rain_drop),
            ParticlesPerSecond = 0.05f * areaWidth,
            PlaySeconds = 0.9f,
            AreaSize = new(areaWidth, cloudHeight),
            Direction = (-96, -90),
            Speed = (1500, 2300),
            Lifetime = (1.1f, 1.5f),
            Size = (44, 74),
            AlphaOverLifetime = new Curve((0, 0), (0.1f, 1), (1, 1)),
        };
    }

    /// <summary>Splashes of raindrops that hit the upper edge of the queue bar.</summary>
    public static readonly ParticleSettings Splashes = new()
    {
        Sprites = new PictureSprites(Picture.splash),
        ParticlesPerSecond = 14,
        PlaySeconds = 1.1f,
        AreaSize = new(1100, 4),
        Lifetime = 0.3f,
        Size = (30, 46),
        SizeOverLifetime = new Curve((0, 0.4f), (0.5f, 1), (1, 1.1f)),
        AlphaOverLifetime = LateFadeCurve,
    };

    public static readonly ParticleSettings Embers = new()
    {
        Sprites = new PictureSprites(Picture.ember),
        AreaSize = new(110, 60),
        Direction = (60, 120),
        Speed = (200, 700),
        Drag = 1.2f,
        Lifetime = (0.6f, 1.2f),
        Size = (18, 34),
        AlphaOverLifetime = LateFadeCurve,
    };

    /// <summary>Ash and embers of a burnt tile that crumbles.</summary>
    public static readonly ParticleSettings Ash = new()
    {
        Sprites = new PictureSprites(Picture.ash, Picture.ember),
        AreaSize = new(110),
        UsesRadialDirection = true,
        Direction = (-20, 20),
        Speed = (60, 320),
        Gravity = new(0, -900),
        Lifetime = (0.35f, 0.7f),
        Size = (18, 38),
        Rotation = (0, 360),
        RotationSpeed = (-160, 160),
        AlphaOverLifetime = LateFadeCurve,
    };

    public static readonly ParticleSettings WinningStars = Emissions.Explosion with
    {
        Sprites = new PictureSprites(Picture.praise_star, Picture.praise_star, Picture.spark),
        Size = (44, 84),
    };

    /// <summary>Icons from the current tileset. They are looked up whenever they are drawn.</summary>
    private sealed class TileIconSprites(params E_TileType[] types) : IReadOnlyList<Sprite?>
    {
        public int Count => types.Length;
        public Sprite? this[int index] => StonesLocaldatabase.GetTileIcon(types[index]);
        public IEnumerator<Sprite?> GetEnumerator() => types.Select(StonesLocaldatabase.GetTileIcon).GetEnumerator();
        IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    }
}
