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

    /// <summary>
    /// All decorations. <c>Index</c> counts the decorations of the same kind at the same end of the word. <c>Side</c> is
    /// -1 at the left end, and 1 at the right. <c>Offset</c> is relative to that end.
    /// </summary>
    private readonly List<(Kind Kind, int Index, float Side, Image Image, Vector2 Offset)> _decorations = [];
    private UIRect _frontLayer = null!, _backLayer = null!;
    private CanvasGroup _backLayerGroup = null!;
    private Image _glow = null!, _rays = null!;
    private Particles _fallingParticles = null!;

    protected override void OnCreated()
    {
        _backLayer = Rect.AddRect("Behind").Centred();
        _backLayer.Add(Layers.BehindAllTiles);
        _backLayerGroup = _backLayer.Add(new CanvasGroup { ReceivesInput = false });
        _glow = _backLayer.AddPicture(Picture.glow).Centred();
        _glow.Color = Color.FromHex("#FFF3C4");
        // Use only one picture of rays, and don't rotate it. Without a graphics card,
        // drawing two rotating pictures would take as long as the rest of the level.
        _rays = _backLayer.AddPicture(Picture.praise_rays).Centred();
        _fallingParticles = _backLayer.AddRect("Falling").Centred().Add(new Particles());
        _fallingParticles.Rect.AnchoredPosition = new Vector2(0, -700);
        _frontLayer = Rect.AddRect("Front").Centred();
        foreach (var side in (float[])[-1, 1])
            foreach (var (i, place) in _placements.Index())
            {
                var image = _frontLayer.AddPicture(place.Picture).Sized(place.Size * place.Picture.Width / place.Picture.Height, place.Size).Centred();
                image.Rect.LocalRotation = side * place.Rotation;
                _decorations.Add((place.Kind, _placements[..i].Count(before => before.Kind == place.Kind), side, image, new Vector2(side * place.X, place.Y)));
            }
        Object.Active = false;
    }

    /// <summary>Returns how far the decorations extend beyond each end of a word.</summary>
    public static float GetOverhang(ComboStyle style) => style.StarCount switch { 0 => 70, 1 => 116, 2 => 180, _ => 230 };

    /// <param name="width">Width of the word.</param>
    /// <param name="delay">Seconds until the decorations appear. The word must have its final size by then.</param>
    /// <param name="hasSideSpace">Whether there is space for decorations at the ends of the word.</param>
    public void Show(ComboStyle style, float width, float delay = 0, bool hasSideSpace = true)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        _backLayerGroup.Alpha = 1;
        foreach (var (kind, index, side, image, offset) in _decorations)
        {
            var count = kind switch { Kind.Star => style.StarCount, Kind.Spark => style.SparkCount, _ => style.PetalCount };
            image.Object.Active = hasSideSpace && index < count;
            if (!image.Object.Active)
                continue;
            var end = new Vector2(side * width / 2, 0);
            image.Rect.LocalPosition = end;
            image.Object.LocalScale = Vector2.Zero;
            image.Object.MoveLocalTo(end + offset, SpreadSeconds).SetEase(Ease.OutBack).SetDelay(delay).SetTarget(this);
            image.Object.ScaleTo(1, SpreadSeconds).SetEase(Ease.OutBack).SetDelay(delay).SetTarget(this);
        }
        ShowGlowAndRays(style, width);
        _fallingParticles.Clear();
        _fallingParticles.Settings = style.StarCount > 2 ? Emissions.FallingStars : style.SparkCount > 0 ? Emissions.FallingSparks : Emissions.FallingPetals;
        _fallingParticles.Emit(style.FallingParticleCount);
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
        foreach (var (_, _, _, image, _) in _decorations)
            image.Object.ScaleTo(0, seconds).SetTarget(this);
    }

    private void Deactivate()
    {
        App.Tweens.Kill(this);
        Object.Active = false;
    }
}
