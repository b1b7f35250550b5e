namespace Morvane.Game;

/// <summary>
/// Opens screens by name. The open screens form a stack: places, such as the shop, and windows on top of them. The topmost place determines <see
/// cref="GameManager.CurrentGameState"/>. <see cref="ScreenStackRules"/> decides whether a screen is hidden by the one above it.
/// </summary>
public sealed class ScreensManager : Behaviour, IOpenScreens
{
    private readonly Dictionary<E_ScreenName, ScreenBase?> _screens = [];
    private readonly List<ScreenBase> _openScreens = [];

    /// <summary>Function that returns the type and factory of a screen, or null if there is no screen with this name. Set when the game starts.</summary>
    public static Func<E_ScreenName, ScreenRow?> FindScreenRow { get; set; } = static _ => null;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static ScreensManager? Instance { get; private set; }

    /// <summary>Raised by <see cref="ShowScreen"/> with the requested name, even if there is no such screen.</summary>
    public static Signal<E_ScreenName> OnScreenOpened { get; } = new();

    /// <summary>Raised by <see cref="Close"/>, with the name of the closed screen.</summary>
    public static Signal<E_ScreenName> OnCurrentScreenClosed { get; } = new();

    /// <summary>The open screens, from bottom to top, including those that are hidden by others.</summary>
    public IReadOnlyList<ScreenBase> queuedScreensList => _openScreens;

    /// <summary>Name of the top screen. None if no screen is open.</summary>
    public E_ScreenName currentScreenName => _openScreens is [.., var top] ? top.cachedScreenName : E_ScreenName.None;

    /// <summary>The top screen. While no screen is open, the screen that was closed last.</summary>
    public ScreenBase? CurrentScreen { get; private set; }

    public bool AreAllScreensClosed => _openScreens.Count == 0;

    /// <summary>True if neither a screen nor a dialog is open.</summary>
    public static bool IsNothingOpen => IsOnTop(null);

    /// <summary>Whether a screen is on top and not covered by a dialog. Pass null to check that no screen or dialog is open.</summary>
    public static bool IsOnTop(ScreenBase? screen) =>
        Instance is { } screens && screens._openScreens.LastOrDefault() == screen && ScreenBase.OpenScreens.All(screens._openScreens.Contains);

    E_CurrentGameState IOpenScreens.TopState => _openScreens.FindLast(IsPlace) is { } top ? Places.Find(top.cachedScreenName)!.State : E_CurrentGameState.none;

    public LoadingOverlayScreenController loadingOverlayScreen { get; private set; } = null!;

    protected override void OnCreated()
    {
        GameManager.Screens = Instance = this;
        loadingOverlayScreen = Object.AddScreen(new LoadingOverlayScreenController(), sortOrder: SortOrders.Overlay);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            GameManager.Screens = Instance = null;
    }

    /// <summary>Returns a screen, whether it is open or not. Creates the screen if necessary. Null if there is no screen with this name.</summary>
    public ScreenBase? FindOrCreate(E_ScreenName name)
    {
        if (!_screens.ContainsKey(name) && FindScreenRow(name) is { } row)
            Add(name, row.Type, row.Factory());
        return _screens.GetValueOrDefault(name);
    }

    /// <summary>Whether there is a screen with this name. Use this to hide buttons that would open a missing screen.</summary>
    public bool Exists(E_ScreenName name) => _screens.TryGetValue(name, out var screen) ? screen is not null : FindScreenRow(name) is not null;

    internal void Add(E_ScreenName name, E_ScreenType type, ScreenBase? screen) =>
        _screens[name] = screen is null ? null : Object.AddScreen(screen, type, name);

    private static bool IsPlace(ScreenBase screen) => Places.Find(screen.cachedScreenName) is not null;

    /// <summary>Opens a screen on top of all others. If the screen is already open further down, closes the screens above it.</summary>
    public void ShowScreen(E_ScreenName p_screenName)
    {
        if (p_screenName == currentScreenName)
            return;
        Log.Breadcrumb($"[ScreenManager][ShowScreen] {Places.Find(p_screenName)?.Name ?? $"{p_screenName}"}");
        if (FindOrCreate(p_screenName) is { } screen)
        {
            // Close a tutorial before a window opens, because the window would cover the explained element. When a full page such as the shop
            // opens, the tutorial closes by itself.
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
        var index = _openScreens.IndexOf(screen);
        var above = index < 0 ? [] : _openScreens[(index + 1)..];
        if (index < 0)
            _openScreens.Add(screen);
        else
            _openScreens.RemoveRange(index + 1, above.Count);
        foreach (var (i, open) in _openScreens.Index())
            ((UICanvas)open.Object).SortingGroup.SortingOrder = SortOrders.GetSortOrder(open.screenType) + i;
        UpdateGameState();
        if (above.Count > 0)
            App.Tasks.Run(C_CloseScreens(above), Object);
        // Listeners of the new game state may have closed the screen, or opened another one.
        index = _openScreens.IndexOf(screen);
        if (index < 0 || index + 1 < _openScreens.Count && ScreenStackRules.HidesScreenBelow(_openScreens[index + 1].screenType, screen.screenType))
            return;
        screen.ShowScreen(true);
        HideScreensBelow(screen);
    }

    /// <summary>Updates the game state. Called when the stack of open screens has changed, before the screens themselves open or close.</summary>
    private void UpdateGameState()
    {
        CurrentScreen = _openScreens is [.., var top] ? top : CurrentScreen;
        GameManager.UpdateGameState();
    }

    private IEnumerator<Wait> C_CloseScreens(List<ScreenBase> p_screensToClose)
    {
        foreach (var screen in p_screensToClose)
        {
            CloseUnlessReopened(screen);
            yield return Wait.NextFrame;
        }
    }

    /// <summary>Closes a screen that was removed from the stack, unless it was opened again in the meantime.</summary>
    private void CloseUnlessReopened(ScreenBase screen)
    {
        if (!_openScreens.Contains(screen))
            screen.ShowScreen(false);
    }

    /// <summary>
    /// Returns the screens that the given screen may hide when it opens, and reveal when it closes. For a window, this is only the next screen below.
    /// A full page, such as the shop, also has to hide all windows that were open before, because windows are drawn in front of pages.
    /// </summary>
    private List<ScreenBase> GetScreensBelow(ScreenBase screen)
    {
        var index = _openScreens.IndexOf(screen);
        var first = index - 1;
        while (first > 0 && IsPlace(screen) && !IsPlace(_openScreens[first]) && !IsPlace(_openScreens[first - 1]))
            first--;
        return first < 0 ? [] : _openScreens[first..index];
    }

    private void HideScreensBelow(ScreenBase opened)
    {
        foreach (var below in GetScreensBelow(opened).Where(below => ScreenStackRules.HidesScreenBelow(opened.screenType, below.screenType)))
            if (opened.screenType != E_ScreenType.FullScreen)
                below.ShowScreen(false);
            else
                App.Tasks.RunDelayed(1, () =>
                {
                    // The stack of screens may have changed in the meantime.
                    if (GetScreensBelow(opened).Contains(below))
                        below.ShowScreen(false);
                }, Object);
    }

    /// <summary>Closes the top screen. The screens that it had hidden appear again.</summary>
    public void CloseCurrentScreen() => Close(currentScreenName);

    /// <summary>Closes a screen if it is open. If it is a place such as the shop, also closes everything that was opened from there.</summary>
    public void Close(E_ScreenName name)
    {
        if (_openScreens.Find(screen => screen.cachedScreenName == name) is not { } closed)
            return;
        Log.Breadcrumb($"[ScreenManager][CloseCurrentScreen] {name}");
        var below = GetScreensBelow(closed);
        Remove(closed);
        if (below.LastOrDefault() == _openScreens.LastOrDefault())
            foreach (var screen in below.Where(screen => ScreenStackRules.RevealsScreenBelow(closed.screenType, screen.screenType)))
                screen.ShowScreen(true);
        OnCurrentScreenClosed.Raise(name);
    }

    /// <summary>Closes the top screen without showing hidden screens again, and without raising <see cref="OnCurrentScreenClosed"/>.</summary>
    public void RemoveCurrentScreen()
    {
        if (!AreAllScreensClosed)
            Remove(_openScreens[^1]);
    }

    private void Remove(ScreenBase closed)
    {
        var index = _openScreens.IndexOf(closed);
        var closedScreens = _openScreens.GetRange(index, IsPlace(closed) ? _openScreens.Count - index : 1);
        _openScreens.RemoveRange(index, closedScreens.Count);
        UpdateGameState();
        closedScreens.ForEach(CloseUnlessReopened);
    }

    public void CloseAllScreens()
    {
        Log.Breadcrumb($"[ScreenManager][CloseAllScreens] From: {currentScreenName}");
        var closedScreens = _openScreens[..];
        _openScreens.Clear();
        UpdateGameState();
        closedScreens.ForEach(CloseUnlessReopened);
    }

    /// <summary>Shows or hides a loading animation in front of everything. Open screens stay open behind it.</summary>
    public void ShowLoadingOverlay(bool p_isVisible) => loadingOverlayScreen.ShowScreen(p_isVisible);

    public void SetLoadingOverlayToSolidBlack() => loadingOverlayScreen.SetToSolidBlack();
}
