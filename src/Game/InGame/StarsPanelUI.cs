using System.Numerics;
using LevelStructure = Morvane.Rules.LevelStructure;

namespace Morvane.Game;

/// <summary>
/// Bar that runs down during a level. Whenever it reaches a star, the player loses that star. Each time the
/// level's clock starts, the speed of the bar is calculated from the elapsed time, so that the two always agree.
/// </summary>
public sealed class StarsPanelUI : Behaviour
{
    public const float FullWidth = 340;

    private const float
        Height = 30, StarSize = 68,
        // Seconds until the bar is empty after the last star is lost.
        FadeOut = 15;

    /// <summary>Positions of the stars on the bar. The player loses a star when the bar has run down to it.</summary>
    private static readonly float[] _starPositions = [68, 180, 292];

    private static readonly Color _lostStarColor = Color.FromHex("#B9A3D2");

    private readonly Image[] _stars = new Image[3];
    private UIElementAnimation _starsPanelAnimator = null!;
    private UIRect _barFill = null!;
    private LevelStructure _currentLevel = new();

    // Seconds for which the player keeps 3 stars, after that 2 stars, and after that 1 star.
    private int _timeFor3Stars, _timeFor2Stars, _timeFor1Star;

    /// <summary>Remaining width of the bar. It is saved with the level.</summary>
    public float BarProgress => _barFill.Width;

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("Panel").Fill();
        panel.AddPicture(Picture.bar).At(-6, -6, FullWidth + 12, Height + 13).BorderScale = 0.8f;
        _barFill = panel.AddPicture(Picture.filling_gold).At(0, 0, FullWidth, Height).Pin(Side.TopLeft).Rect;
        for (var star = 0; star < 3; star++)
        {
            var place = panel.AddRect($"Star{star + 1}").Centred(_starPositions[star], Height / 2 - 2, StarSize, StarSize);
            _stars[star] = place.AddPicture(Picture.star_full).Sized(StarSize, StarSize).Centred();
            _stars[star].Shadow = new Shadow(Theme.Gold.EdgeColor, new Vector2(0, -3), 2);
        }
        _starsPanelAnimator = panel.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    public void Show(bool show) => _starsPanelAnimator.Show(show);

    protected override void OnDisabled()
    {
        StopBarProgress();
        App.Tweens.Kill("starsPanelDismissStar");
    }

    /// <summary>Sets the bar and the stars to the state of a level. Before the first triple, the bar is full and doesn't run.</summary>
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
        float secondsLeft = -level.elapsedTime;
        for (var stars = 3; stars > 0; stars--)
        {
            secondsLeft += GetSecondsWithStars(stars);
            if (secondsLeft <= 0)
                continue;
            for (var star = 1; star <= 3; star++)
                if (star != stars + 1)
                    ActivateStar(star, star <= stars);
            ShrinkBarToNextStar(stars, secondsLeft);
            return;
        }
        // The player has lost all stars. Only the first levels, which have no time limit, still count as three stars.
        if (_timeFor3Stars > 0)
            level.currentStarsWon = 0;
        for (var star = 1; star <= 3; star++)
            ActivateStar(star, false);
        _barFill.Width = 0;
    }

    public void StopBarProgress() => App.Tweens.Kill(_barFill);

    private float GetSecondsWithStars(int starCount) => starCount switch { 3 => _timeFor3Stars, 2 => _timeFor2Stars, 1 => _timeFor1Star, _ => FadeOut };

    /// <summary>Lets the bar shrink until it reaches the last remaining star. The player then loses this star, and the bar continues to shrink.</summary>
    /// <param name="starCount">Number of stars that the player still has.</param>
    /// <param name="seconds">Time until the player loses the next star.</param>
    private void ShrinkBarToNextStar(int starCount, float seconds)
    {
        _currentLevel.currentStarsWon = starCount;
        if (starCount < 3)
            DismissStar(starCount + 1);
        var run = _barFill.WidthTo(starCount > 0 ? _starPositions[starCount - 1] : 0, seconds).SetEase(Ease.Linear).SetId("starsPanelBarToStar");
        if (starCount > 0)
            run.OnComplete(() => ShrinkBarToNextStar(starCount - 1, GetSecondsWithStars(starCount - 1)));
    }

    private bool IsActive(int star) => !_stars[star - 1].IsGrey;

    private void ActivateStar(int star, bool active) => (_stars[star - 1].IsGrey, _stars[star - 1].Color) = (!active, active ? Color.White : _lostStarColor);

    /// <summary>Lets a lost star fall, and shows it in grey in its old place.</summary>
    private void DismissStar(int star)
    {
        if (!IsActive(star))
            return;
        var image = _stars[star - 1];
        var place = image.Rect;
        App.Tweens.CreateSequence().SetId("starsPanelDismissStar")
            .Insert(0, place.MoveAnchoredYTo(-50, 0.6f).SetEase(Ease.InBack))
            .Insert(0.3f, image.FadeTo(0, 0.3f))
            .InsertCallback(0.6f, () =>
            {
                ActivateStar(star, false);
                (place.AnchoredPosition, image.Color) = (Vector2.Zero, image.Color.WithAlpha(0));
            })
            .Append(image.FadeTo(1, 0.3f));
    }
}
