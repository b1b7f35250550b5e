using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Decorations of a word of praise: stars, sparks and petals at both ends, light behind the word, and particles that fall behind the tiles.
/// </summary>
public sealed class Company : Behaviour
{
    private const float Leaves = 0.25f;

    private enum Kind { Star, Spark, Petal }

    /// <summary>
    /// Positions of the decorations relative to the right end of the word. They are
    /// mirrored at the left end. Words with fewer decorations use the first of each kind.
    /// </summary>
    private static readonly (Kind Kind, Picture Picture, float X, float Y, float Size, float Turn)[] _places =
    [
        (Kind.Star, Picture.praise_star, 74, -4, 84, -10), (Kind.Star, Picture.praise_star, 150, 18, 58, 14),
        (Kind.Star, Picture.praise_star, 208, -26, 42, -8),
        (Kind.Spark, Picture.spark, 106, 54, 54, 0), (Kind.Spark, Picture.spark, 140, -54, 44, 0), (Kind.Spark, Picture.spark, 36, -40, 38, 0),
        (Kind.Petal, Picture.petal_1, 48, 26, 40, 30), (Kind.Petal, Picture.petal_3, 84, -30, 32, -50),
    ];

    private readonly List<(Kind Kind, int Number, float Side, Image Image, Vector2 Place)> _pieces = [];
    private UIRect _front = null!, _behind = null!;
    private CanvasGroup _behindFade = null!;
    private Image _light = null!, _rays = null!;
    private Particles _falling = null!;

    protected override void OnCreated()
    {
        _behind = Rect.AddRect("Behind").Centred();
        _behind.Add(Layers.BehindStones);
        _behindFade = _behind.Add(new CanvasGroup { TakesTouch = false });
        _light = _behind.AddPicture(Picture.glow).Centred();
        _light.Color = Color.Hex("#FFF3C4");
        // Use only one picture of rays, and don't rotate it. Without a graphics card,
        // two rotating pictures would take as long to draw as the rest of the level.
        _rays = _behind.AddPicture(Picture.praise_rays).Centred();
        _falling = _behind.AddRect("Falling").Centred().Add(new Particles());
        _falling.Rect.AnchoredPosition = new Vector2(0, -700);
        _front = Rect.AddRect("Front").Centred();
        foreach (var side in (float[])[-1, 1])
            foreach (var (i, place) in _places.Index())
            {
                var image = _front.AddPicture(place.Picture).Sized(place.Size * place.Picture.Width / place.Picture.Height, place.Size).Centred();
                image.Rect.LocalRotation = side * place.Turn;
                _pieces.Add((place.Kind, _places[..i].Count(before => before.Kind == place.Kind), side, image, new Vector2(side * place.X, place.Y)));
            }
        Object.Active = false;
    }

    /// <summary>How far the decorations extend beyond each end of a word.</summary>
    public static float Reach(ComboStyle style) => style.Stars switch { 0 => 70, 1 => 116, 2 => 180, _ => 230 };

    /// <param name="width">Width of the word.</param>
    /// <param name="delay">Seconds after which the decorations appear. The word needs its final size by then.</param>
    /// <param name="beside">Whether there is space for decorations at the ends of the word.</param>
    public void Come(ComboStyle style, float width, float delay = 0, bool beside = true)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        _behindFade.Alpha = 1;
        foreach (var (kind, number, side, image, place) in _pieces)
        {
            var count = kind switch { Kind.Star => style.Stars, Kind.Spark => style.Sparks, _ => style.Petals };
            image.Object.Active = beside && number < count;
            if (!image.Object.Active)
                continue;
            var end = new Vector2(side * width / 2, 0);
            (image.Rect.LocalPosition, image.Object.LocalScale) = (end, Vector2.Zero);
            image.Object.MoveLocalTo(end + place, Leaves).Ease(Ease.OutBack).Delay(delay).On(this);
            image.Object.ScaleTo(1, Leaves).Ease(Ease.OutBack).Delay(delay).On(this);
        }
        ShowLight(style, width);
        _falling.Clear();
        _falling.Emission = style.Stars > 2 ? Emissions.FallingStars : style.Sparks > 0 ? Emissions.FallingSparks : Emissions.FallingPetals;
        _falling.Emit(style.Falling);
    }

    private void ShowLight(ComboStyle style, float width)
    {
        _light.Object.Active = style.Light;
        _light.Sized(1.7f * width, 420).FadeTo(0.9f, 0.2f).From(0).On(this);
        _rays.Object.Active = style.Rays > 0;
        _rays.Sized(style.Rays, style.Rays).FadeTo(0.8f, 0.15f).From(0).On(this);
        _rays.Object.ScaleTo(1, 0.4f).From(0.4f).Ease(Ease.OutCubic).On(this);
    }

    /// <summary>Hides the decorations together with the word.</summary>
    public void Go(float seconds)
    {
        _behindFade.FadeTo(0, seconds).On(this).OnComplete(Leave);
        foreach (var (_, _, _, image, _) in _pieces)
            image.Object.ScaleTo(0, seconds).On(this);
    }

    private void Leave()
    {
        App.Tweens.Kill(this);
        Object.Active = false;
    }
}
