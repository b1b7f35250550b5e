using Morvane.Landscapes;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Kinds of background. MasterDaily is only used behind the list of master levels, and shows the background of the day. Master levels show the same
/// picture, but their kind is Chapter.
/// </summary>
public enum E_Background { None, Dashboard, Chapter, DailyChallenge, MasterDaily }

public enum E_BackgroundAnimation { Fade, FloatingSwitch, Instant }

/// <summary>Shows the garden on the dashboard, and a landscape or the background of the day in levels.</summary>
public sealed class BackgroundsController : Behaviour
{
    private const float FadeDuration = 0.2f;

    /// <summary>Sort order of the dark overlay, which is in front of all backgrounds except the garden.</summary>
    private const int DarkOverlaySortOrder = -10;

    /// <summary>The download of the background for master levels begins this many chapters before the last regular chapter.</summary>
    private const int PreloadChapterCount = 2;

    private Image _darkOverlay = null!;
    private DashboardBackground _dashboardBackground = null!;
    private BackgroundPicture _picture = null!;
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
    public string? CurrentBackgroundAddress => _picture.Address;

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
        _dashboardBackground = Object.Add<DashboardBackground>();
        dailyBackgroundDownloader = Object.Add<DailyBackgroundDownloader>();
        _picture = new BackgroundPicture(Object, _dashboardBackground);
        _darkOverlay = Object.AddCanvas("Darkness", "Default", DarkOverlaySortOrder).AddBox(Color.Clear).Fill();
        _darkOverlay.Object.Active = false;
        // New players start directly in the first level, so load its background now.
        _picture.Preload(Background.Create(1, 1).Address);
    }

    protected override void OnEnabled()
    {
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        App.Camera.Changed += _picture.OnCameraChanged;
    }

    protected override void OnDisabled() => App.Camera.Changed -= _picture.OnCameraChanged;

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
                UpdateLevelBackground();
                break;
            case E_CurrentGameState.game_result_final when _levelBackgroundAddress is not null:
                // The player may return from the map, whose lists of levels show other backgrounds.
                _currentBackground = Gameplay.selectedLevelType == E_LevelType.DailyChallenge ? E_Background.DailyChallenge : E_Background.Chapter;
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
            _picture.Preload(null);
            _levelBackgroundAddress = null;
        }
    }

    /// <summary>
    /// Shows the background of a daily challenge. For other levels, <see cref="SetChapterBackground"/> is called separately. Called when a level starts,
    /// and when the player returns to it, for example from the shop.
    /// </summary>
    private void UpdateLevelBackground()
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

    private void Show(string address, E_BackgroundAnimation animation) => _picture.Show(address, animation, FadeDuration);

    public Sprite? GetChapterBackgroundSprite() => _picture.Sprite;

    /// <inheritdoc cref="BackgroundPicture.SkipTransition"/>
    public void SkipTransition() => _picture.SkipTransition();

    private void UpdateDarkOverlay()
    {
        _darkOverlay.Object.Active = ABTests.ShouldDarkenBackround;
        _darkOverlay.Color = Color.Black.WithAlpha(OverlayOpacity);
    }
}
