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

    private const float FadeDuration = 0.2f;
    private const float ScaleDuringSlide = 0.6f;
    private const string SlideTweenId = "background_level_reveal";

    /// <summary>Sort orders of the layers. All are negative, because the garden in front of them has the sort order 0.</summary>
    private const int SkySortOrder = -40, BackgroundSortOrder = -30, NewBackgroundSortOrder = -20, DarkOverlaySortOrder = -10;

    /// <summary>The download of the background for master levels begins this many chapters before the last regular chapter.</summary>
    private const int PreloadChapterCount = 2;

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
    private Image _darkOverlay = null!;
    private DashboardBackground _dashboardBackground = null!;
    private DailyBackgroundDownloader dailyBackgroundDownloader = null!;
    private E_Background _currentBackground;

    /// <summary>Asset address of the background in the current or last level. Null until a level has started.</summary>
    private string? _levelBackgroundAddress;

    /// <summary>
    /// How often a developer has discarded the background of the day. Part of the random seed, so that another landscape is selected each time.
    /// </summary>
    private int _discardedDailyBackgroundCount;

    /// <summary>Null while the dashboard's scene isn't loaded. The scene stays loaded during levels.</summary>
    public static BackgroundsController? Instance { get; private set; }

    /// <summary>Asset address of the background that is shown or loading, even if the garden covers it. Null if there is none.</summary>
    public string? CurrentBackgroundAddress => _newBackgroundLoader.Address ?? _backgroundLoader.Address;

    /// <summary>Whether the background is so dark that text on it has to be light.</summary>
    public bool IsDark
    {
        get
        {
            if (OverlayOpacity >= 0.5f)
                return true;
            if (ShowsDailyBackground)
                return DailyBackgroundDownloader.IsBackgroundDark;
            return CurrentBackgroundAddress is not null && Scenery.HasDarkSky(Path.GetFileNameWithoutExtension(CurrentBackgroundAddress));
        }
    }

    /// <summary>Copyright notice of the background; empty for landscapes.</summary>
    public string CopyrightNotice => ShowsDailyBackground ? DailyBackgroundDownloader.imageCopyright : "";

    private bool ShowsDailyBackground =>
        CurrentBackgroundAddress is not null && DailyBackgroundDownloader.FindBackground(CurrentBackgroundAddress) is not null;

    /// <summary>In some A/B test groups, the backgrounds of levels are darker.</summary>
    private static float OverlayOpacity => ABTests.DarkenTheBackgroundImageABTestGroup switch
    {
        "B" => 0.25f,
        "C" => 0.5f,
        "D" => 0.75f,
        _ => 0,
    };

    protected override void OnCreated()
    {
        Instance = this;
        _transitionTask = new TaskSlot(App);
        _dashboardBackground = Object.Add<DashboardBackground>();
        dailyBackgroundDownloader = Object.Add<DailyBackgroundDownloader>();
        AddLayers();
        SetSkyAndPaperFramesVisible(false);
        _darkOverlay.Object.Active = false;
        // New players start directly in the first level, so load its background now.
        _backgroundLoader.Address = Background.Create(1, 1).Address;
    }

    private void AddLayers()
    {
        _chapterTransitionBg = Object.AddCanvas("Sky", "Default", SkySortOrder).Add<TransitionSky>().Object;
        _chapterBackground = AddSpriteView("Chapter", BackgroundSortOrder);
        _newChapterBackground = AddSpriteView("NewChapter", NewBackgroundSortOrder);
        _backgroundLoader = AddBackgroundLoader(_chapterBackground);
        _newBackgroundLoader = AddBackgroundLoader(_newChapterBackground);
        _paperFrames = [_chapterBackground.Object.Add<PaperFrame>(), _newChapterBackground.Object.Add<PaperFrame>()];
        _darkOverlay = Object.AddCanvas("Darkness", "Default", DarkOverlaySortOrder).AddBox(Color.Clear).Fill();
    }

    private SpriteView AddSpriteView(string name, int order) => Object.AddChild(name).Add(new SpriteView { SortingLayer = "Default", SortingOrder = order });

    private BackgroundLoader AddBackgroundLoader(SpriteView spriteView) =>
        spriteView.Object.Add(new BackgroundLoader { BackgroundFillsWindow = true, SpriteChanged = () => ScaleToCoverWindow(spriteView) });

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
        var isNearMasterLevels = Progress.CurrentChapter >= DataManager.MAX_GAME_CHAPTERS - PreloadChapterCount;
        if (current == E_CurrentGameState.dashboard && isNearMasterLevels)
            dailyBackgroundDownloader.GetMasterDailyBackground();
        if (GameManager.Instance.enableBackgroundDebugs)
            Log.Debug($"previousState: {previous}, currentState: {current}");
        switch (current)
        {
            case E_CurrentGameState.dashboard:
                ShowGarden(isStartOfGame: previous == E_CurrentGameState.none);
                break;
            case E_CurrentGameState.game:
                OnLevelStarted();
                break;
            case E_CurrentGameState.game_result_final when _levelBackgroundAddress is not null:
                // The player may return from the map, whose lists of levels show other backgrounds.
                Show(_levelBackgroundAddress, E_BackgroundAnimation.Instant);
                break;
        }
    }

    private void ShowGarden(bool isStartOfGame)
    {
        if (_currentBackground == E_Background.Dashboard && _dashboardBackground.IsBackgroundActive)
            return;
        _currentBackground = E_Background.Dashboard;
        _dashboardBackground.Activate(true, FadeDuration, delay: 0);
        if (isStartOfGame)
        {
            // The game hasn't started in the first level, so release the background that was loaded for that level.
            _backgroundLoader.Address = null;
            _levelBackgroundAddress = null;
        }
    }

    /// <summary>Shows the background of a daily challenge. For other levels, <see cref="SetChapterBackground"/> is called separately.</summary>
    private void OnLevelStarted()
    {
        UpdateDarkOverlay();
        if (Gameplay.selectedLevelType == E_LevelType.DailyChallenge && _currentBackground != E_Background.DailyChallenge)
        {
            _currentBackground = E_Background.DailyChallenge;
            Show(Background.DailyChallenge.Address, E_BackgroundAnimation.Fade);
        }
        _levelBackgroundAddress = CurrentBackgroundAddress;
    }

    /// <summary>Shows the background of the first level, where new players start.</summary>
    public void SetFirstTimeBackground() => SetChapterBackground(1, 1, E_BackgroundAnimation.Fade);

    /// <summary>Shows the background of a subchapter, or the background of the day for master levels.</summary>
    public void SetChapterBackground(int chapter, int subchapter, E_BackgroundAnimation animation)
    {
        _currentBackground = E_Background.Chapter;
        UpdateDarkOverlay();
        var isRegularChapter = chapter <= Scenery.ChapterCount;
        var address = isRegularChapter ? Background.Create(chapter, subchapter).Address : GetDailyBackgroundAddress();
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
    /// chapter.
    /// </summary>
    private string GetDailyBackgroundAddress() => DailyBackgroundDownloader.BackgroundAddress ?? GetDailyLandscape().Address;

    private Background GetDailyLandscape()
    {
        var chapters = Enumerable.Range(1, Scenery.ChapterCount).Where(ContentPacksManager.Instance.IsChapterDownloaded).ToArray();
        if (chapters.Length == 0)
            return Background.DailyChallenge;
        // The random seed is the date, so that the landscape stays the same all day unless another chapter is installed.
        var today = DateOnly.FromDateTime(LocalTime.Now).DayNumber;
        var random = new Random(today + 100_000 * _discardedDailyBackgroundCount);
        var chapter = chapters[random.Next(chapters.Length)];
        var subchapter = 1 + random.Next(Scenery.GetSubchapterCount(chapter));
        return Background.Create(chapter, subchapter);
    }

    private void UpdateDarkOverlay()
    {
        _darkOverlay.Object.Active = ABTests.ShouldDarkenBackround;
        _darkOverlay.Color = Color.Black.WithAlpha(OverlayOpacity);
    }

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

    public Sprite? GetChapterBackgroundSprite() => _chapterBackground.Sprite;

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
