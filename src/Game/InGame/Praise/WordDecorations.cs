using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Decorations of a word of praise: stars, sparks and petals at both ends, light behind the word, and particles that fall behind the tiles.
/// </summary>
public sealed class WordDecorations : Behaviour
{
    private const float SpreadSeconds = 0.25f;

    private enum Kind { Star, Spark, Petal }

    /// <summary>
    /// Positions of the decorations relative to the right end of the word. They are mirrored for
    /// the left end. A word with only some of the decorations uses the first ones of each kind.
    /// </summary>
    private static readonly (Kind Kind, Picture Picture, float X, float Y, float Size, float Rotation)[] _placements =
    [
        (Kind.Star, Picture.praise_star, 74, -4, 84, -10), (Kind.Star, Picture.praise_star, 150, 18, 58, 14),
        (Kind.Star, Picture.praise_star, 208, -26, 42, -8),
        (Kind.Spark, Picture.spark, 106, 54, 54, 0), (Kind.Spark, Picture.spark, 140, -54, 44, 0), (Kind.Spark, Picture.spark, 36, -40, 38, 0),
        (Kind.Petal, Picture.petal_1, 48, 26, 40, 30), (Kind.Petal, Picture.petal_3, 84, -30, 32, -50),
    ];

    /// <summary>Decorations at both ends of the word.</summary>
    private readonly List<Decoration> _decorations = [];
    private UIRect _frontLayer = null!;
    private CanvasGroup _backLayerGroup = null!;
    private Image _glow = null!, _rays = null!;
    private Particles _fallingParticles = null!;

    /// <param name="Index">Index among the decorations of the same kind at the same end of the word.</param>
    /// <param name="Side">-1 at the left end of the word, 1 at the right end.</param>
    /// <param name="Offset">Position relative to that end.</param>
    private sealed record Decoration(Image Image, Kind Kind, int Index, float Side, Vector2 Offset);

    protected override void OnCreated()
    {
        AddBackLayer();
        _frontLayer = Rect.AddRect("Front").Centred();
        AddDecorations(side: -1);
        AddDecorations(side: 1);
        Object.Active = false;
    }

    private void AddBackLayer()
    {
        var backLayer = Rect.AddRect("Behind").Centred();
        backLayer.Add(Layers.BehindAllTiles);
        _backLayerGroup = backLayer.Add(new CanvasGroup { ReceivesInput = false });
        _glow = backLayer.AddPicture(Picture.glow).Centred();
        _glow.Color = Color.FromHex("#FFF3C4");
        // Use only one picture of rays, and don't rotate it. Without a graphics card,
        // drawing two rotating pictures would take as long as the rest of the level.
        _rays = backLayer.AddPicture(Picture.praise_rays).Centred();
        _fallingParticles = backLayer.AddRect("Falling").Centred().Add(new Particles());
        _fallingParticles.Rect.AnchoredPosition = new Vector2(0, -700);
    }

    private void AddDecorations(float side)
    {
        foreach (var (i, place) in _placements.Index())
        {
            var width = place.Size * place.Picture.Width / place.Picture.Height;
            var image = _frontLayer.AddPicture(place.Picture).Sized(width, place.Size).Centred();
            image.Rect.LocalRotation = side * place.Rotation;
            var index = _placements[..i].Count(previous => previous.Kind == place.Kind);
            _decorations.Add(new Decoration(image, place.Kind, index, side, new Vector2(side * place.X, place.Y)));
        }
    }

    /// <summary>Returns how far the decorations extend beyond each end of a word.</summary>
    public static float GetOverhang(ComboStyle style) => style.StarCount switch
    {
        0 => 70,
        1 => 116,
        2 => 180,
        _ => 230,
    };

    /// <param name="width">Width of the word.</param>
    /// <param name="delay">Seconds until the decorations appear. The word must have its final size by then.</param>
    /// <param name="hasSideSpace">Whether there is space for decorations at the ends of the word.</param>
    public void Show(ComboStyle style, float width, float delay = 0, bool hasSideSpace = true)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        _backLayerGroup.Alpha = 1;
        foreach (var decoration in _decorations)
        {
            var image = decoration.Image;
            image.Object.Active = hasSideSpace && decoration.Index < GetDecorationCount(style, decoration.Kind);
            if (!image.Object.Active)
                continue;
            // Let the decoration move out of the end of the word.
            var endOfWord = new Vector2(decoration.Side * width / 2, 0);
            image.Rect.LocalPosition = endOfWord;
            image.Object.LocalScale = Vector2.Zero;
            image.Object.MoveLocalTo(endOfWord + decoration.Offset, SpreadSeconds).SetEase(Ease.OutBack).SetDelay(delay).SetTarget(this);
            image.Object.ScaleTo(1, SpreadSeconds).SetEase(Ease.OutBack).SetDelay(delay).SetTarget(this);
        }
        ShowGlowAndRays(style, width);
        _fallingParticles.Clear();
        _fallingParticles.Settings = GetFallingParticles(style);
        _fallingParticles.Emit(style.FallingParticleCount);
    }

    /// <summary>Returns the number of decorations of a kind at each end of the word.</summary>
    private static int GetDecorationCount(ComboStyle style, Kind kind) => kind switch
    {
        Kind.Star => style.StarCount,
        Kind.Spark => style.SparkCount,
        _ => style.PetalCount,
    };

    private static ParticleSettings GetFallingParticles(ComboStyle style)
    {
        if (style.StarCount > 2)
            return PraiseEmissions.FallingStars;
        return style.SparkCount > 0 ? PraiseEmissions.FallingSparks : PraiseEmissions.FallingPetals;
    }

    private void ShowGlowAndRays(ComboStyle style, float width)
    {
        _glow.Object.Active = style.HasGlow;
        _glow.Sized(1.7f * width, 420).FadeTo(0.9f, 0.2f).From(0).SetTarget(this);
        _rays.Object.Active = style.RaysDiameter > 0;
        _rays.Sized(style.RaysDiameter, style.RaysDiameter).FadeTo(0.8f, 0.15f).From(0).SetTarget(this);
        _rays.Object.ScaleTo(1, 0.4f).From(0.4f).SetEase(Ease.OutCubic).SetTarget(this);
    }

    /// <summary>Fades out the decorations. Call this when the word begins to disappear.</summary>
    /// <param name="seconds">Duration of the animation.</param>
    public void FadeOut(float seconds)
    {
        _backLayerGroup.FadeTo(0, seconds).SetTarget(this).OnComplete(Deactivate);
        foreach (var decoration in _decorations)
            decoration.Image.Object.ScaleTo(0, seconds).SetTarget(this);
    }

    private void Deactivate()
    {
        App.Tweens.Kill(this);
        Object.Active = false;
    }
}
