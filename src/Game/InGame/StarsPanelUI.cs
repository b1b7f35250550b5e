using System.Numerics;
using LevelStructure = Morvane.Rules.LevelStructure;

namespace Morvane.Game;

/// <summary>
/// Bar that runs down during a level. Whenever it reaches a star, the player loses that star. Each time the
/// level's clock starts, the speed of the bar is calculated from the elapsed time, so that bar and clock always agree.
/// The panel also stores the number of remaining stars in the level.
/// </summary>
public sealed class StarsPanelUI : Behaviour
{
    public const float FullWidth = 340;

    private const float Height = 30, StarSize = 68;

    /// <summary>Seconds until the bar is empty after the last star is lost.</summary>
    private const float FadeOutDuration = 15;

    /// <summary>Positions of the stars on the bar. The player loses a star when the bar has run down to it.</summary>
    private static readonly float[] _starPositions = [68, 180, 292];

    private static readonly Color _lostStarColor = Color.FromHex("#B9A3D2");

    private readonly Image[] _stars = new Image[3];
    private UIElementAnimation _starsPanelAnimator = null!;
    private UIRect _barFill = null!;
    private LevelStructure _currentLevel = new();

    /// <summary>Width of the filled part of the bar, in design units. Saved with the level.</summary>
    public float BarProgress => _barFill.Width;

    protected override void OnCreated()
    {
        var panel = Rect.AddRect("Panel").Fill();
        panel.AddPicture(Picture.bar).At(-6, -6, FullWidth + 12, Height + 13).BorderScale = 0.8f;
        _barFill = panel.AddPicture(Picture.filling_gold).Rect;
        // Keep the left end in place when the width changes.
        _barFill.Pivot = new Vector2(0, 0.5f);
        _barFill.At(0, 0, FullWidth, Height).Pin(Side.TopLeft);
        for (var i = 0; i < 3; i++)
        {
            var place = panel.AddRect($"Star{i + 1}").Centred(_starPositions[i], Height / 2 - 2, StarSize, StarSize);
            _stars[i] = place.AddPicture(Picture.star_full).Sized(StarSize, StarSize).Centred();
            _stars[i].Shadow = new Shadow(Theme.Gold.EdgeColor, new Vector2(0, -3), 2);
        }
        _starsPanelAnimator = panel.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnDisabled()
    {
        StopBarProgress();
        App.Tweens.Kill("starsPanelDismissStar");
    }

    public void Show(bool show) => _starsPanelAnimator.Show(show);

    /// <summary>Sets the bar and the stars to the state of a level. The bar stays full until the player clears the first triple.</summary>
    public void SetStarsBar(LevelStructure level)
    {
        StopBarProgress();
        _currentLevel = level;
        if (!level.progressStarted)
            level.barProgress = FullWidth;
        _barFill.Width = level.barProgress;
        if (level.progressStarted)
            StartBarProgress();
    }

    public void StopBarProgress() => App.Tweens.Kill(_barFill);

    /// <summary>Calculates from the elapsed time which star the player loses next, and shrinks the bar towards this star.</summary>
    private void StartBarProgress()
    {
        float secondsLeft = -_currentLevel.elapsedTime;
        for (var starCount = 3; starCount > 0; starCount--)
        {
            secondsLeft += GetPeriodSeconds(starCount);
            if (secondsLeft > 0)
            {
                ShowStars(starCount);
                ShrinkBarToNextStar(starCount, secondsLeft);
                return;
            }
        }
        ShowEmptyBar();
    }

    private void ShowStars(int starCount)
    {
        // Leave out the star that the player has lost last. If it isn't grey yet, ShrinkBarToNextStar animates its loss.
        var lastLostStar = starCount + 1;
        for (var starNumber = 1; starNumber <= 3; starNumber++)
            if (starNumber != lastLostStar)
                ActivateStar(starNumber, starNumber <= starCount);
    }

    private void ShowEmptyBar()
    {
        // The player has lost all stars, except in the first levels. These have no time limit, and always count as won with three stars.
        if (_currentLevel.timeLimitFor3Stars > 0)
            _currentLevel.currentStarsWon = 0;
        for (var starNumber = 1; starNumber <= 3; starNumber++)
            ActivateStar(starNumber, false);
        _barFill.Width = 0;
    }

    /// <summary>Returns for how many seconds the player keeps this number of stars. For 0, returns the seconds until the bar is empty.</summary>
    private float GetPeriodSeconds(int starCount) => starCount switch
    {
        3 => _currentLevel.timeLimitFor3Stars,
        2 => MathF.Round(1.5f * _currentLevel.timeLimitFor3Stars),
        1 => 2 * _currentLevel.timeLimitFor3Stars,
        _ => FadeOutDuration,
    };

    /// <summary>Shrinks the bar until it reaches the next star. The player then loses that star, and the bar continues to shrink.</summary>
    /// <param name="starCount">Number of stars that the player still has.</param>
    /// <param name="seconds">Seconds until the player loses the next star, or until the bar is empty if there is none left.</param>
    private void ShrinkBarToNextStar(int starCount, float seconds)
    {
        _currentLevel.currentStarsWon = starCount;
        if (starCount < 3)
            DismissStar(starCount + 1);
        var nextStarPosition = starCount > 0 ? _starPositions[starCount - 1] : 0;
        var shrinking = _barFill.WidthTo(nextStarPosition, seconds).SetEase(Ease.Linear).SetId("starsPanelBarToStar");
        if (starCount > 0)
            shrinking.OnComplete(() => ShrinkBarToNextStar(starCount - 1, GetPeriodSeconds(starCount - 1)));
    }

    /// <summary>Animates a lost star falling off the bar, and then shows a grey star in its place.</summary>
    private void DismissStar(int starNumber)
    {
        if (!IsStarActive(starNumber))
            return;
        var image = _stars[starNumber - 1];
        var place = image.Rect;
        App.Tweens.CreateSequence().SetId("starsPanelDismissStar")
            .Insert(0, place.MoveAnchoredYTo(-50, 0.6f).SetEase(Ease.InBack))
            .Insert(0.3f, image.FadeTo(0, 0.3f))
            .InsertCallback(0.6f, () =>
            {
                ActivateStar(starNumber, false);
                place.AnchoredPosition = Vector2.Zero;
                image.Color = image.Color.WithAlpha(0);
            })
            .Append(image.FadeTo(1, 0.3f));
    }

    private bool IsStarActive(int starNumber) => !_stars[starNumber - 1].IsGrey;

    private void ActivateStar(int starNumber, bool active)
    {
        var star = _stars[starNumber - 1];
        star.IsGrey = !active;
        star.Color = active ? Color.White : _lostStarColor;
    }
}
