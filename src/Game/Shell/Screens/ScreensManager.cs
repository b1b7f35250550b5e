namespace Morvane.Game;

/// <summary>
/// Opens screens by name, and keeps a stack of the open ones: places such as the shop, and windows on top of them. The topmost place determines <see
/// cref="GameManager.CurrentGameState"/>. <see cref="Neighbours"/> decides whether a screen is hidden by the one above it.
/// </summary>
public sealed class ScreensManager : Behaviour, IOpenScreens
{
    private readonly Dictionary<E_ScreenName, ScreenBase?> _screens = [];
    private readonly List<ScreenBase> _open = [];

    /// <summary>Finds the type and factory of a screen; null if no screen has the name. Set when the game starts.</summary>
    public static Func<E_ScreenName, ScreenRow?> RowOf { get; set; } = static _ => null;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static ScreensManager? Instance { get; private set; }

    /// <summary>Raised after a screen was opened by name.</summary>
    public static Signal<E_ScreenName> OnScreenOpened { get; } = new();

    /// <summary>Raised by <see cref="Close"/>, with the name of the closed screen.</summary>
    public static Signal<E_ScreenName> OnCurrentScreenClosed { get; } = new();

    /// <summary>The open screens, from bottom to top, including those that are hidden by others.</summary>
    public IReadOnlyList<ScreenBase> queuedScreensList => _open;

    /// <summary>Name of the top screen. None if no screen is open.</summary>
    public E_ScreenName currentScreenName => _open is [.., var top] ? top.cachedScreenName : E_ScreenName.None;

    /// <summary>The top screen. If none is open, the one that was closed last.</summary>
    public ScreenBase? CurrentScreen { get; private set; }

    public bool AreAllScreensClosed => _open.Count == 0;

    /// <summary>True if neither a screen nor a dialog is open.</summary>
    public static bool IsFree => IsOnTop(null);

    /// <summary>
    /// Whether a screen is on top and not covered by a dialog. With null, whether nothing covers the dashboard, the level or its results.
    /// </summary>
    public static bool IsOnTop(ScreenBase? screen) =>
        Instance is { } screens && screens._open.LastOrDefault() == screen && ScreenBase.AllOpen.All(screens._open.Contains);

    E_CurrentGameState IOpenScreens.Place => _open.FindLast(IsPlace) is { } top ? Places.Of(top.cachedScreenName)!.State : E_CurrentGameState.none;

    public LoadingOverlayScreenController loadingOverlayScreen { get; private set; } = null!;

    protected override void OnCreated()
    {
        GameManager.Screens = Instance = this;
        loadingOverlayScreen = Object.AddScreen(new LoadingOverlayScreenController(), height: Heights.Overlay);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            GameManager.Screens = Instance = null;
    }

    /// <summary>Finds a screen, whether it is open or not, and creates it if necessary. Null if no screen has the name.</summary>
    public ScreenBase? Find(E_ScreenName name)
    {
        if (!_screens.ContainsKey(name) && RowOf(name) is { } row)
            Add(name, row.Type, row.Make());
        return _screens.GetValueOrDefault(name);
    }

    /// <summary>Whether a screen with this name exists. If not, hide the buttons that would open it.</summary>
    public bool Has(E_ScreenName name) => _screens.TryGetValue(name, out var screen) ? screen is not null : RowOf(name) is not null;

    internal void Add(E_ScreenName name, E_ScreenType type, ScreenBase? screen) =>
        _screens[name] = screen is null ? null : Object.AddScreen(screen, type, name);

    private static bool IsPlace(ScreenBase screen) => Places.Of(screen.cachedScreenName) is not null;

    /// <summary>Opens a screen on top of all others. If it is already open further down, closes those above it.</summary>
    public void ShowScreen(E_ScreenName p_screenName)
    {
        if (p_screenName == currentScreenName)
            return;
        Log.Breadcrumb($"[ScreenManager][ShowScreen] {Places.Of(p_screenName)?.Name ?? $"{p_screenName}"}");
        if (Find(p_screenName) is { } screen)
        {
            // Close a tutorial before a window opens, as the window would cover what the tutorial explains. If a place opens, the tutorial closes by
            // itself.
            if (currentScreenName == E_ScreenName.Tutorial && !IsPlace(screen))
                RemoveCurrentScreen();
            Push(screen);
            if (p_screenName is E_ScreenName.PiggyBank or E_ScreenName.DailyReward)
                AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_special_dialog_open);
        }
        OnScreenOpened.Raise(p_screenName);
    }

    private void Push(ScreenBase screen)
    {
        var at = _open.IndexOf(screen);
        var above = at < 0 ? [] : _open[(at + 1)..];
        if (at < 0)
            _open.Add(screen);
        else
            _open.RemoveRange(at + 1, above.Count);
        foreach (var (i, open) in _open.Index())
            ((UICanvas)open.Object).Group.Order = Heights.Of(open.screenType) + i;
        TellPlace();
        if (above.Count > 0)
            App.Tasks.Run(C_CloseScreens(above), Object);
        // Listeners of the new game state may have closed the screen, or opened another one.
        at = _open.IndexOf(screen);
        if (at < 0 || at + 1 < _open.Count && Neighbours.Hides(screen.screenType, _open[at + 1].screenType))
            return;
        screen.ShowScreen(true);
        HideBelow(screen);
    }

    /// <summary>Updates the game state. Called when the stack of open screens has changed, before the screens themselves open or close.</summary>
    private void TellPlace()
    {
        CurrentScreen = _open is [.., var top] ? top : CurrentScreen;
        GameManager.FollowScreens();
    }

    private IEnumerator<Wait> C_CloseScreens(List<ScreenBase> p_screensToClose)
    {
        foreach (var screen in p_screensToClose)
        {
            Hide(screen);
            yield return Wait.Frame;
        }
    }

    /// <summary>Closes a screen, unless it was opened again in the meantime.</summary>
    private void Hide(ScreenBase closed)
    {
        if (!_open.Contains(closed))
            closed.ShowScreen(false);
    }

    /// <summary>
    /// Returns the screens directly below another one. Below a place, these can be several windows: windows are drawn in front of places, so all of
    /// them would cover it.
    /// </summary>
    private List<ScreenBase> Below(ScreenBase screen)
    {
        var at = _open.IndexOf(screen);
        var first = at - 1;
        while (first > 0 && IsPlace(screen) && !IsPlace(_open[first]) && !IsPlace(_open[first - 1]))
            first--;
        return first < 0 ? [] : _open[first..at];
    }

    private void HideBelow(ScreenBase opened)
    {
        foreach (var below in Below(opened).Where(below => Neighbours.Hides(below.screenType, opened.screenType)))
            if (opened.screenType != E_ScreenType.FullScreen)
                below.ShowScreen(false);
            else
                App.Tasks.Call(1, () =>
                {
                    // The stack of screens may have changed in the meantime.
                    if (Below(opened).Contains(below))
                        below.ShowScreen(false);
                }, Object);
    }

    /// <summary>Closes the top screen. The screens that it had hidden appear again.</summary>
    public void CloseCurrentScreen() => Close(currentScreenName);

    /// <summary>Closes a screen if it is open. If it is a place such as the shop, also closes everything that was opened from there.</summary>
    public void Close(E_ScreenName name)
    {
        if (_open.Find(screen => screen.cachedScreenName == name) is not { } closed)
            return;
        Log.Breadcrumb($"[ScreenManager][CloseCurrentScreen] {name}");
        var below = Below(closed);
        Remove(closed);
        if (below.LastOrDefault() == _open.LastOrDefault())
            foreach (var screen in below.Where(screen => Neighbours.ShowsAgain(screen.screenType, closed.screenType)))
                screen.ShowScreen(true);
        OnCurrentScreenClosed.Raise(name);
    }

    /// <summary>Closes the top screen, but neither shows hidden screens again nor raises <see cref="OnCurrentScreenClosed"/>.</summary>
    public void RemoveCurrentScreen()
    {
        if (!AreAllScreensClosed)
            Remove(_open[^1]);
    }

    private void Remove(ScreenBase closed)
    {
        var at = _open.IndexOf(closed);
        var gone = _open.GetRange(at, IsPlace(closed) ? _open.Count - at : 1);
        _open.RemoveRange(at, gone.Count);
        TellPlace();
        gone.ForEach(Hide);
    }

    public void CloseAllScreens()
    {
        Log.Breadcrumb($"[ScreenManager][CloseAllScreens] From: {currentScreenName}");
        var gone = _open[..];
        _open.Clear();
        TellPlace();
        gone.ForEach(Hide);
    }

    /// <summary>Shows or hides a loading animation in front of everything. Open screens stay open behind it.</summary>
    public void ShowLoadingOverlay(bool p_state) => loadingOverlayScreen.ShowScreen(p_state);

    public void SetLoadingOverlayToSolidBlack() => loadingOverlayScreen.SetToSolidBlack();
}
