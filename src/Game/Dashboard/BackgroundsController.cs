using System.Numerics;
using Morvane.Landscapes;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Kinds of background. MasterDaily is only used behind the list of master levels, and shows the background of the day. Master levels show the same
/// picture, but their kind is Chapter.
/// </summary>
public enum E_Background { None, Dashboard, Chapter, DailyChallenge, MasterDaily }

public enum E_BackgroundAnimation { Fade, FloatingSwitch, Instant }

/// <summary>
/// Shows the garden on the dashboard, and a landscape or the background of the day in levels. Each new background first appears on a second sprite, in
/// front of the previous background. After the transition, the first sprite shows the new background, too, and the second one is cleared. A new request
/// cancels a background that is still loading.
/// </summary>
public sealed class BackgroundsController : Behaviour
{
    /// <summary>Minimum distance between the old and the new background during the sliding transition, in world units.</summary>
    private const float MinSlideDistance = 8.9173f;

    private const float FadeDuration = 0.2f, ScaleDuringSlide = 0.6f;
    private const string SlideTweenId = "background_level_reveal";

    /// <summary>Sort orders of the layers. All are negative, because the garden in front of them has the sort order 0.</summary>
    private const int SkySortOrder = -40, BackgroundSortOrder = -30, NewBackgroundSortOrder = -20, DarkOverlaySortOrder = -10;

    /// <summary>The download of the background for master levels begins this many chapters before the last regular chapter.</summary>
    private const int PreloadChapterCount = 2;

    private SpriteView _chapterBackground = null!, _newChapterBackground = null!;
    private PaperFrame[] _paperFrames = [];
    private SceneObject _chapterTransitionBg = null!;
    private BackgroundLoader _backgroundLoader = null!, _newBackgroundLoader = null!;
    private DashboardBackground _dashboardBackground = null!;
    private DailyBackgroundDownloader dailyBackgroundDownloader = null!;
    private Image _darkOverlay = null!;
    private TaskSlot _transitionTask = null!;
    private E_Background _currentBackground;

    /// <summary>Asset address of the background in the current or last level. Null until a level has started.</summary>
    private string? _levelBackgroundAddress;

    /// <summary>
    /// How often a developer has discarded the background of the day. Part of the random seed, so that another landscape is selected each time.
    /// </summary>
    private int _discardedDailyBackgroundCount;

    /// <summary>Null while the dashboard's scene isn't loaded. The scene stays loaded during levels.</summary>
    public static BackgroundsController? Instance { get; private set; }

    public Sprite? GetChapterBackgroundSprite() => _chapterBackground.Sprite;

    /// <summary>Asset address of the background that is shown or loading, even if the garden covers it. Null if there is none.</summary>
    public string? CurrentBackgroundAddress => _newBackgroundLoader.Address ?? _backgroundLoader.Address;

    /// <summary>Whether the background is so dark that text on it has to be light.</summary>
    public bool IsDark => OverlayOpacity >= 0.5f || (ShowsDailyBackground ? DailyBackgroundDownloader.IsBackgroundDark
        : CurrentBackgroundAddress is { } picture && Scenery.HasDarkSky(Path.GetFileNameWithoutExtension(picture)));

    /// <summary>Copyright notice of the background; empty for landscapes.</summary>
    public string CopyrightNotice => ShowsDailyBackground ? DailyBackgroundDownloader.imageCopyright : "";

    private bool ShowsDailyBackground => CurrentBackgroundAddress is { } picture && DailyBackgroundDownloader.FindBackground(picture) is not null;

    private static float OverlayOpacity => ABTests.DarkenTheBackgroundImageABTestGroup switch { "B" => 0.25f, "C" => 0.5f, "D" => 0.75f, _ => 0 };

    protected override void OnCreated()
    {
        Instance = this;
        _transitionTask = new TaskSlot(App);
        _dashboardBackground = Object.Add<DashboardBackground>();
        dailyBackgroundDownloader = Object.Add<DailyBackgroundDownloader>();
        _chapterTransitionBg = Object.AddCanvas("Sky", "Default", SkySortOrder).Add<TransitionSky>().Object;
        _chapterBackground = AddSpriteView("Chapter", BackgroundSortOrder);
        _newChapterBackground = AddSpriteView("NewChapter", NewBackgroundSortOrder);
        (_backgroundLoader, _newBackgroundLoader) = (AddBackgroundLoader(_chapterBackground), AddBackgroundLoader(_newChapterBackground));
        _paperFrames = [_chapterBackground.Object.Add<PaperFrame>(), _newChapterBackground.Object.Add<PaperFrame>()];
        _darkOverlay = Object.AddCanvas("Darkness", "Default", DarkOverlaySortOrder).AddBox(Color.Clear).Fill();
        SetSkyAndPaperFramesVisible(false);
        _darkOverlay.Object.Active = false;
        // New players start directly in the first level, so load its background now.
        _backgroundLoader.Address = Background.Create(1, 1).Address;
    }

    private SpriteView AddSpriteView(string name, int order) => Object.AddChild(name).Add(new SpriteView { SortingLayer = "Default", SortingOrder = order });

    private BackgroundLoader AddBackgroundLoader(SpriteView spriteView) =>
        spriteView.Object.Add(new BackgroundLoader { BackgroundFillsWindow = true, SpriteChanged = () => ScaleToCoverWindow(spriteView) });

    private void SetSkyAndPaperFramesVisible(bool isVisible)
    {
        _chapterTransitionBg.Active = isVisible;
        Array.ForEach(_paperFrames, frame => frame.SetVisible(isVisible));
    }

    protected override void OnEnabled()
    {
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        App.Camera.Changed += FitBackgrounds;
    }

    protected override void OnDisabled() => App.Camera.Changed -= FitBackgrounds;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == E_CurrentGameState.dashboard && Progress.CurrentChapter >= DataManager.MAX_GAME_CHAPTERS - PreloadChapterCount)
            dailyBackgroundDownloader.GetMasterDailyBackground();
        if (GameManager.Instance.enableBackgroundDebugs)
            Log.Debug($"previousState: {previous}, currentState: {current}");
        switch (current)
        {
            case E_CurrentGameState.game_result_final when _levelBackgroundAddress is not null:
                Show(_levelBackgroundAddress, E_BackgroundAnimation.Instant);
                break;
            case E_CurrentGameState.game:
                UpdateDarkOverlay();
                if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge && _currentBackground != E_Background.DailyChallenge)
                {
                    _currentBackground = E_Background.DailyChallenge;
                    Show(Background.DailyChallenge.Address, E_BackgroundAnimation.Fade);
                }
                _levelBackgroundAddress = CurrentBackgroundAddress;
                break;
            case E_CurrentGameState.dashboard when _currentBackground != E_Background.Dashboard || !_dashboardBackground.IsBackgroundActive:
                _currentBackground = E_Background.Dashboard;
                _dashboardBackground.Activate(true, FadeDuration, 0);
                // The game has started on the dashboard instead of the first level. Release the background that was loaded for that level.
                if (previous == E_CurrentGameState.none)
                    _backgroundLoader.Address = _levelBackgroundAddress = null;
                break;
        }
    }

    /// <summary>Shows the background of a subchapter, or the background of the day for master levels.</summary>
    public void SetChapterBackground(int chapter, int subchapter, E_BackgroundAnimation animation)
    {
        _currentBackground = E_Background.Chapter;
        UpdateDarkOverlay();
        var address = chapter <= Scenery.ChapterCount ? Background.Create(chapter, subchapter).Address : GetDailyBackgroundAddress();
        // A level saves the address of its background when it begins. If it has already begun, update that address.
        if (GameManager.CurrentGameState == E_CurrentGameState.game)
            _levelBackgroundAddress = address;
        Show(address, animation);
    }

    /// <summary>Shows the background of the day behind the list of master levels.</summary>
    public void SetMasterDailyBackground()
    {
        if (_currentBackground == E_Background.MasterDaily)
            return;
        _currentBackground = E_Background.MasterDaily;
        UpdateDarkOverlay();
        Show(GetDailyBackgroundAddress(), E_BackgroundAnimation.Instant);
    }

    /// <summary>
    /// For developers: discards the downloaded background of the day, and selects another landscape to show until it is downloaded again.
    /// </summary>
    public void DiscardDailyBackground()
    {
        _discardedDailyBackgroundCount++;
        dailyBackgroundDownloader.ClearBackground();
        if (_currentBackground == E_Background.MasterDaily)
            Show(GetDailyBackgroundAddress(), E_BackgroundAnimation.Instant);
    }

    /// <summary>
    /// Returns the asset address of the server's background of the day. While none is loaded, returns the address of a landscape from an installed
    /// chapter. The random seed is the date, so that the landscape stays the same all day unless another chapter is installed.
    /// </summary>
    private string GetDailyBackgroundAddress() => DailyBackgroundDownloader.BackgroundAddress ?? GetDailyLandscape().Address;

    private Background GetDailyLandscape()
    {
        var random = new Random(DateOnly.FromDateTime(LocalTime.Now).DayNumber + 100_000 * _discardedDailyBackgroundCount);
        var chapters = Enumerable.Range(1, Scenery.ChapterCount).Where(ContentPacksManager.Instance.IsChapterDownloaded).ToArray();
        if (chapters.Length == 0)
            return Background.DailyChallenge;
        var chapter = chapters[random.Next(chapters.Length)];
        return Background.Create(chapter, 1 + random.Next(Scenery.GetSubchapterCount(chapter)));
    }

    /// <summary>Shows the background of the first level, where new players start.</summary>
    public void SetFirstTimeBackground() => SetChapterBackground(1, 1, E_BackgroundAnimation.Fade);

    private void Show(string address, E_BackgroundAnimation animation)
    {
        if (address == CurrentBackgroundAddress && _transitionTask.IsRunning)
            return;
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
            else if (animation == E_BackgroundAnimation.Fade && !_dashboardBackground.IsBackgroundActive)
                yield return Wait.For(_newChapterBackground.FadeTo(1, FadeDuration).From(0));
            _backgroundLoader.Address = address;
        }
        yield return Wait.Until(() => _backgroundLoader.Ready);
        ResetTransition();
        _dashboardBackground.Activate(false, FadeDuration, 0);
    }

    /// <summary>Cancels the current transition, and resets both sprites.</summary>
    private void ResetTransition()
    {
        App.Tweens.Kill(SlideTweenId);
        App.Tweens.Kill(_newChapterBackground);
        _newBackgroundLoader.Address = null;
        SetSkyAndPaperFramesVisible(false);
        _chapterBackground.Color = _newChapterBackground.Color = Color.White;
        _chapterBackground.Object.LocalPosition = _newChapterBackground.Object.LocalPosition = Vector2.Zero;
        FitBackgrounds();
    }

    /// <summary>Skips the rest of the sliding transition.</summary>
    public void SkipTransition() => App.Tweens.Kill(SlideTweenId, complete: true);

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

    private void UpdateDarkOverlay()
    {
        _darkOverlay.Object.Active = ABTests.ShouldDarkenBackround;
        _darkOverlay.Color = Color.Black.WithAlpha(OverlayOpacity);
    }
}
