using System.Numerics;

namespace Morvane.Game;

// Replaces one background by another. Each new background first appears on a second sprite, in front of the previous background. After the transition,
// the first sprite shows the new background, too, and the second one is cleared. A new request cancels a background that is still loading.
public sealed partial class BackgroundsController
{
    /// <summary>Minimum distance between the old and the new background during the sliding transition, in world units.</summary>
    private const float MinSlideDistance = 8.9173f;

    private const float ScaleDuringSlide = 0.6f;
    private const string SlideTweenId = "background_level_reveal";

    /// <summary>Sort orders of the layers. All are negative, because the garden in front of them has the sort order 0.</summary>
    private const int SkySortOrder = -40, BackgroundSortOrder = -30, NewBackgroundSortOrder = -20;

    // The current background.
    private SpriteView _chapterBackground = null!;
    private BackgroundLoader _backgroundLoader = null!;

    // The background that replaces it. Without an address, except during a transition.
    private SpriteView _newChapterBackground = null!;
    private BackgroundLoader _newBackgroundLoader = null!;

    // Only visible during the sliding transition.
    private SceneObject _chapterTransitionBg = null!;
    private PaperFrame[] _paperFrames = [];

    private TaskSlot _transitionTask = null!;

    /// <summary>Asset address of the background that is shown or loading, even if the garden covers it. Null if there is none.</summary>
    public string? CurrentBackgroundAddress => _newBackgroundLoader.Address ?? _backgroundLoader.Address;

    private void AddBackgrounds()
    {
        _transitionTask = new TaskSlot(App);
        _chapterTransitionBg = Object.AddCanvas("Sky", "Default", SkySortOrder).Add<TransitionSky>().Object;
        _chapterBackground = AddSpriteView("Chapter", BackgroundSortOrder);
        _newChapterBackground = AddSpriteView("NewChapter", NewBackgroundSortOrder);
        _backgroundLoader = AddBackgroundLoader(_chapterBackground);
        _newBackgroundLoader = AddBackgroundLoader(_newChapterBackground);
        _paperFrames = [_chapterBackground.Object.Add<PaperFrame>(), _newChapterBackground.Object.Add<PaperFrame>()];
        SetSkyAndPaperFramesVisible(false);
    }

    private SpriteView AddSpriteView(string name, int order) => Object.AddChild(name).Add(new SpriteView { SortingLayer = "Default", SortingOrder = order });

    private BackgroundLoader AddBackgroundLoader(SpriteView spriteView) =>
        spriteView.Object.Add(new BackgroundLoader { BackgroundFillsWindow = true, SpriteChanged = () => ScaleToCoverWindow(spriteView) });

    public Sprite? GetChapterBackgroundSprite() => _chapterBackground.Sprite;

    private void Show(string address, E_BackgroundAnimation animation)
    {
        var isAlreadyAppearing = address == CurrentBackgroundAddress && _transitionTask.IsRunning;
        if (!isAlreadyAppearing)
            _transitionTask.Run(() => C_ChangeBackground(address, animation), owner: Object);
    }

    private IEnumerator<Wait> C_ChangeBackground(string address, E_BackgroundAnimation animation)
    {
        ResetTransition();
        if (_backgroundLoader.Address != address)
        {
            _newChapterBackground.Color = Color.Clear;
            _newBackgroundLoader.Address = address;
            yield return Wait.Until(() => _newBackgroundLoader.Ready);
            FitBackgrounds();
            _newChapterBackground.Color = Color.White;
            if (animation == E_BackgroundAnimation.FloatingSwitch)
                yield return Wait.For(CreateSlideTransition());
            // Behind the garden, nobody would see the new background fade in.
            else if (animation == E_BackgroundAnimation.Fade && !_dashboardBackground.IsBackgroundActive)
                yield return Wait.For(_newChapterBackground.FadeTo(1, FadeDuration).From(0));
            _backgroundLoader.Address = address;
        }
        // Keep the second sprite until the first one has loaded the same background.
        yield return Wait.Until(() => _backgroundLoader.Ready);
        ResetTransition();
        _dashboardBackground.Activate(false, FadeDuration, delay: 0);
    }

    /// <summary>Cancels the current transition, and resets both sprites.</summary>
    private void ResetTransition()
    {
        App.Tweens.Kill(SlideTweenId);
        App.Tweens.Kill(_newChapterBackground);
        _newBackgroundLoader.Address = null;
        SetSkyAndPaperFramesVisible(false);
        _chapterBackground.Color = Color.White;
        _newChapterBackground.Color = Color.White;
        _chapterBackground.Object.LocalPosition = Vector2.Zero;
        _newChapterBackground.Object.LocalPosition = Vector2.Zero;
        FitBackgrounds();
    }

    private void SetSkyAndPaperFramesVisible(bool isVisible)
    {
        _chapterTransitionBg.Active = isVisible;
        foreach (var frame in _paperFrames)
            frame.SetVisible(isVisible);
    }

    /// <summary>
    /// Creates the sliding transition. The old background shrinks, and then leaves to the left while the new one enters from the right. Finally, the
    /// new one grows to full size.
    /// </summary>
    private Sequence CreateSlideTransition()
    {
        var oldBackground = _chapterBackground.Object;
        var newBackground = _newChapterBackground.Object;
        var fullScale = oldBackground.LocalScale;
        var smallScale = oldBackground.LocalScale * ScaleDuringSlide;
        var slideDistance = MathF.Max(MinSlideDistance, App.Camera.ViewSize.X);
        newBackground.LocalPosition = new Vector2(slideDistance, 0);
        newBackground.LocalScale = smallScale;
        SetSkyAndPaperFramesVisible(true);
        return App.Tweens.CreateSequence().SetId(SlideTweenId)
            .Insert(0, oldBackground.ScaleTo(smallScale, 1).SetEase(Ease.InOutCubic))
            .Insert(1, oldBackground.MoveTo(new Vector2(-slideDistance, 0), 1).SetEase(Ease.InOutCubic))
            .Insert(1, newBackground.MoveTo(Vector2.Zero, 1).SetEase(Ease.InOutCubic))
            .Insert(1, _chapterBackground.FadeTo(0, 0.8f).SetEase(Ease.InOutCubic))
            .Insert(2, newBackground.ScaleTo(fullScale, 1).SetEase(Ease.InOutCubic));
    }

    /// <summary>Skips the rest of the sliding transition.</summary>
    public void SkipTransition() => App.Tweens.Kill(SlideTweenId, complete: true);

    private void FitBackgrounds()
    {
        ScaleToCoverWindow(_chapterBackground);
        ScaleToCoverWindow(_newChapterBackground);
    }

    private void ScaleToCoverWindow(SpriteView spriteView)
    {
        if (spriteView.Sprite is not null)
            spriteView.Object.LocalScale = new Vector2(DashboardBackground.GetScaleMultiplier(spriteView, App.Camera, coversView: true));
    }
}
