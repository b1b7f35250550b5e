using System.Numerics;
using LevelStructure = Morvane.Rules.LevelStructure;

namespace Morvane.Game;

/// <summary>
/// A bar that runs out while a level is played. Where it reaches a star, that falls, and the level is worth one less. It runs with the
/// level's clock, and begins anew from that whenever the clock does, so that both always agree.
/// </summary>
public sealed class StarsPanelUI : Behaviour
{
    public const float FullWidth = 340;

    private const float Height = 30, StarSize = 68, FadeOut = 15;

    /// <summary>How far the bar still reaches when the first, second and third star is lost.</summary>
    private static readonly float[] _places = [68, 180, 292];

    private static readonly Color _lost = Color.Hex("#B9A3D2");

    private readonly Image[] _stars = new Image[3];
    private UIElementAnimation _starsPanelAnimator = null!;
    private UIRect _barFill = null!;
    private LevelStructure _currentLevel = new();

    // Seconds that each number of stars lasts.
    private int _timeFor3Stars, _timeFor2Stars, _timeFor1Star;

    /// <summary>How much of the bar is left; a saved level goes on with it.</summary>
    public float BarProgress => _barFill.Width;

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("Panel").Fill();
        panel.AddPicture(Picture.bar).At(-6, -6, FullWidth + 12, Height + 13).BorderScale = 0.8f;
        _barFill = panel.AddPicture(Picture.filling_gold).At(0, 0, FullWidth, Height).Pin(Side.TopLeft).Rect;
        for (var star = 0; star < 3; star++)
        {
            var place = panel.AddRect($"Star{star + 1}").Centred(_places[star], Height / 2 - 2, StarSize, StarSize);
            _stars[star] = place.AddPicture(Picture.star_full).Sized(StarSize, StarSize).Centred();
            _stars[star].Shadow = new Shadow(Look.Gold.Edge, new Vector2(0, -3), 2);
        }
        _starsPanelAnimator = panel.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    public void Show(bool show) => _starsPanelAnimator.Show(show);

    protected override void OnDisabled()
    {
        StopBarProgress();
        App.Tweens.Kill("starsPanelDismissStar");
    }

    /// <summary>Takes a level as it is now. Before its first triple the bar is full and rests.</summary>
    public void SetStarsBar(LevelStructure level)
    {
        StopBarProgress();
        _currentLevel = level;
        _timeFor3Stars = level.timeLimitFor3Stars;
        _timeFor2Stars = (int)MathF.Round(1.5f * _timeFor3Stars);
        _timeFor1Star = 2 * _timeFor3Stars;
        if (!level.progressStarted)
            level.barProgress = FullWidth;
        _barFill.Width = level.barProgress;
        if (!level.progressStarted)
            return;
        float left = -level.elapsedTime;
        for (var stars = 3; stars > 0; stars--)
        {
            left += TimeFor(stars);
            if (left <= 0)
                continue;
            for (var star = 1; star <= 3; star++)
                if (star != stars + 1)
                    ActivateStar(star, star <= stars);
            RunDown(stars, left);
            return;
        }
        // The first levels have no limit: they keep their three stars.
        if (_timeFor3Stars > 0)
            level.currentStarsWon = 0;
        for (var star = 1; star <= 3; star++)
            ActivateStar(star, false);
        _barFill.Width = 0;
    }

    public void StopBarProgress() => App.Tweens.Kill(_barFill);

    private float TimeFor(int stars) => stars switch { 3 => _timeFor3Stars, 2 => _timeFor2Stars, 1 => _timeFor1Star, _ => FadeOut };

    /// <summary>The level is worth so many stars until the bar reaches the last of them.</summary>
    private void RunDown(int stars, float seconds)
    {
        _currentLevel.currentStarsWon = stars;
        if (stars < 3)
            DismissStar(stars + 1);
        var run = _barFill.WidthTo(stars > 0 ? _places[stars - 1] : 0, seconds).Ease(Ease.Linear).Id("starsPanelBarToStar");
        if (stars > 0)
            run.OnComplete(() => RunDown(stars - 1, TimeFor(stars - 1)));
    }

    private bool IsActive(int star) => !_stars[star - 1].Grey;

    private void ActivateStar(int star, bool active) => (_stars[star - 1].Grey, _stars[star - 1].Color) = (!active, active ? Color.White : _lost);

    /// <summary>It falls, and comes back without its colour.</summary>
    private void DismissStar(int star)
    {
        if (!IsActive(star))
            return;
        var image = _stars[star - 1];
        var place = image.Rect;
        App.Tweens.Sequence().Id("starsPanelDismissStar")
            .Insert(0, place.MoveAnchoredYTo(-50, 0.6f).Ease(Ease.InBack))
            .Insert(0.3f, image.FadeTo(0, 0.3f))
            .CallAt(0.6f, () =>
            {
                ActivateStar(star, false);
                (place.AnchoredPosition, image.Color) = (Vector2.Zero, image.Color.WithAlpha(0));
            })
            .Append(image.FadeTo(1, 0.3f));
    }
}
