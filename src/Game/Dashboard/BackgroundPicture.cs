using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// The background of levels, below the garden. Replaces one picture by another: the new one appears on a second sprite, in front of the previous
/// one. After the transition, the first sprite shows the new picture, too, and the second one is cleared.
/// </summary>
public sealed class BackgroundPicture
{
    /// <summary>Minimum distance between the old and the new picture during the sliding transition, in world units.</summary>
    private const float MinSlideDistance = 8.9173f;

    private const float ScaleDuringSlide = 0.6f;
    private const string SlideTweenId = "background_level_reveal";

    /// <summary>Sort orders of the layers. All are negative, because the garden in front of them has the sort order 0.</summary>
    private const int SkySortOrder = -40, PictureSortOrder = -30, NewPictureSortOrder = -20;

    private readonly SceneObject _parent;
    private readonly DashboardBackground _garden;
    private readonly TaskSlot _transitionTask;

    private readonly SpriteView _picture;
    private readonly BackgroundLoader _loader;

    // Second sprite, which shows the new picture during a transition. At other times, its loader has no address.
    private readonly SpriteView _newPicture;
    private readonly BackgroundLoader _newLoader;

    // Only visible during the sliding transition. The first frame belongs to _picture, the second to _newPicture.
    private readonly SceneObject _sky;
    private readonly PaperFrame[] _paperFrames;

    /// <summary>Size of the camera's view when it last changed, in world units.</summary>
    private Vector2 _viewSize;

    /// <summary>Asset address of the picture that is shown or loading, even if the garden covers it. Null if there is none.</summary>
    public string? Address => _newLoader.Address ?? _loader.Address;

    public Sprite? Sprite => _picture.Sprite;

    /// <param name="parent">Object to which the layers are added.</param>
    /// <param name="garden">The garden, which covers this background until a picture is shown.</param>
    public BackgroundPicture(SceneObject parent, DashboardBackground garden)
    {
        _parent = parent;
        _garden = garden;
        _transitionTask = new TaskSlot(parent.App);
        _viewSize = parent.App.Camera.ViewSize;
        _sky = parent.AddCanvas("Sky", "Default", SkySortOrder).Add<TransitionSky>().Object;
        _picture = AddSpriteView("Chapter", PictureSortOrder);
        _newPicture = AddSpriteView("NewChapter", NewPictureSortOrder);
        _loader = AddLoader(_picture);
        _newLoader = AddLoader(_newPicture);
        _paperFrames = [_picture.Object.Add<PaperFrame>(), _newPicture.Object.Add<PaperFrame>()];
        SetSkyAndPaperFramesVisible(false);
    }

    private SpriteView AddSpriteView(string name, int order) => _parent.AddChild(name).Add(new SpriteView { SortingLayer = "Default", SortingOrder = order });

    private BackgroundLoader AddLoader(SpriteView picture) =>
        picture.Object.Add(new BackgroundLoader { BackgroundFillsWindow = true, SpriteChanged = () => ScaleToCoverWindow(picture) });

    /// <summary>Loads a picture without a transition, while the garden covers it. Null releases the current one.</summary>
    public void Preload(string? address) => _loader.Address = address;

    /// <summary>Replaces the current picture, and then hides the garden. Cancels an earlier call whose picture is still loading or appearing.</summary>
    /// <param name="fadeSeconds">Duration of all fades.</param>
    public void Show(string address, E_BackgroundAnimation animation, float fadeSeconds)
    {
        var isAlreadyAppearing = address == Address && _transitionTask.IsRunning;
        if (!isAlreadyAppearing)
            _transitionTask.Run(() => C_Show(address, animation, fadeSeconds), owner: _parent);
    }

    private IEnumerator<Wait> C_Show(string address, E_BackgroundAnimation animation, float fadeSeconds)
    {
        ResetTransition();
        if (_loader.Address != address)
        {
            _newPicture.Color = Color.Clear;
            _newLoader.Address = address;
            yield return Wait.Until(() => _newLoader.Ready);
            FitToWindow();
            _newPicture.Color = Color.White;
            if (animation == E_BackgroundAnimation.FloatingSwitch)
                yield return Wait.For(CreateSlideTransition());
            // Skip the fade while the garden covers the picture, because the player wouldn't see it.
            else if (animation == E_BackgroundAnimation.Fade && !_garden.IsBackgroundActive)
                yield return Wait.For(_newPicture.FadeTo(1, fadeSeconds).From(0));
            _loader.Address = address;
        }
        // Keep the second sprite until the first one has loaded the same picture.
        yield return Wait.Until(() => _loader.Ready);
        ResetTransition();
        _garden.Activate(false, fadeSeconds, delay: 0);
    }

    /// <summary>Cancels the current transition, and resets both sprites.</summary>
    private void ResetTransition()
    {
        _parent.App.Tweens.Kill(SlideTweenId);
        _parent.App.Tweens.Kill(_newPicture);
        _newLoader.Address = null;
        SetSkyAndPaperFramesVisible(false);
        _picture.Color = Color.White;
        _newPicture.Color = Color.White;
        _picture.Object.LocalPosition = Vector2.Zero;
        _newPicture.Object.LocalPosition = Vector2.Zero;
        FitToWindow();
    }

    private void SetSkyAndPaperFramesVisible(bool isVisible)
    {
        _sky.Active = isVisible;
        foreach (var frame in _paperFrames)
            frame.SetVisible(isVisible);
    }

    /// <summary>
    /// Creates the sliding transition. The old picture shrinks, and then leaves to the left while the new one enters from the right. Finally, the new one
    /// grows to full size.
    /// </summary>
    private Sequence CreateSlideTransition()
    {
        var oldObject = _picture.Object;
        var newObject = _newPicture.Object;
        // The background of the day may have another size than a landscape, so each picture has its own scale.
        var oldSmallScale = oldObject.LocalScale * ScaleDuringSlide;
        var newFullScale = newObject.LocalScale;
        var slideDistance = MathF.Max(MinSlideDistance, _parent.App.Camera.ViewSize.X);
        newObject.LocalPosition = new Vector2(slideDistance, 0);
        newObject.LocalScale = newFullScale * ScaleDuringSlide;
        SetSkyAndPaperFramesVisible(true);
        return _parent.App.Tweens.CreateSequence().SetId(SlideTweenId)
            .Insert(0, oldObject.ScaleTo(oldSmallScale, 1).SetEase(Ease.InOutCubic))
            .Insert(1, oldObject.MoveTo(new Vector2(-slideDistance, 0), 1).SetEase(Ease.InOutCubic))
            .Insert(1, newObject.MoveTo(Vector2.Zero, 1).SetEase(Ease.InOutCubic))
            .Insert(1, _picture.FadeTo(0, 0.8f).SetEase(Ease.InOutCubic))
            .Insert(1, _paperFrames[0].FadeOut(0.8f).SetEase(Ease.InOutCubic))
            .Insert(2, newObject.ScaleTo(newFullScale, 1).SetEase(Ease.InOutCubic));
    }

    /// <summary>Skips the rest of the sliding transition.</summary>
    public void SkipTransition() => _parent.App.Tweens.Kill(SlideTweenId, complete: true);

    /// <summary>
    /// Fits both sprites to a resized window. Ends the sliding transition, because its scales and distances only fit the previous size. Must be called
    /// whenever the camera has changed.
    /// </summary>
    public void OnCameraChanged()
    {
        var viewSize = _parent.App.Camera.ViewSize;
        if (_viewSize == viewSize)
            return;
        _viewSize = viewSize;
        SkipTransition();
        FitToWindow();
    }

    /// <summary>Scales both sprites so that they cover the window.</summary>
    private void FitToWindow()
    {
        ScaleToCoverWindow(_picture);
        ScaleToCoverWindow(_newPicture);
    }

    private static void ScaleToCoverWindow(SpriteView picture)
    {
        if (picture.Sprite is not null)
            picture.Object.LocalScale = new Vector2(DashboardBackground.GetScaleMultiplier(picture, picture.App.Camera, coversView: true));
    }
}
