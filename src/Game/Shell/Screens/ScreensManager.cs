namespace Morvane.Game;

/// <summary>
/// Opens screens by name. The open screens form a stack: places, such as the shop, and windows on top of them. The topmost place determines <see
/// cref="GameManager.CurrentGameState"/>. <see cref="ScreenStackRules"/> decides whether a screen is hidden by the one above it.
/// </summary>
public sealed class ScreensManager : Behaviour, IOpenScreens
{
    /// <summary>Seconds until a full-screen window hides the page below.</summary>
    private const float HideDelayBelowFullScreen = 1;

    /// <summary>All screens created so far, by name, whether they are open or not. Null if a test has removed the screen with this name.</summary>
    private readonly Dictionary<E_ScreenName, ScreenBase?> _screens = [];

    private readonly List<ScreenBase> _openScreens = [];

    /// <summary>Function that returns the type and factory of a screen, or null if there is no screen with this name. Set when the game starts.</summary>
    public static Func<E_ScreenName, ScreenRow?> FindScreenRow { get; set; } = static _ => null;

    /// <summary>Null in scenes without this manager, such as the loading scene.</summary>
    public static ScreensManager? Instance { get; private set; }

    /// <summary>True if neither a screen nor a dialog is open.</summary>
    public static bool IsNothingOpen => IsOnTop(null);

    /// <summary>The open screens, from bottom to top, including those that are hidden by others.</summary>
    public IReadOnlyList<ScreenBase> queuedScreensList => _openScreens;

    public bool AreAllScreensClosed => _openScreens.Count == 0;

    /// <summary>The top screen. While no screen is open, the screen that was closed last.</summary>
    public ScreenBase? CurrentScreen { get; private set; }

    /// <summary>Name of the top screen. None if no screen is open.</summary>
    public E_ScreenName currentScreenName => AreAllScreensClosed ? E_ScreenName.None : _openScreens[^1].cachedScreenName;

    public LoadingOverlayScreenController loadingOverlayScreen { get; private set; } = null!;

    E_CurrentGameState IOpenScreens.TopState
    {
        get
        {
            var topPlace = _openScreens.FindLast(IsPlace);
            return topPlace is null ? E_CurrentGameState.none : Places.Find(topPlace.cachedScreenName)!.State;
        }
    }

    /// <summary>Raised by <see cref="ShowScreen"/> with the requested name, even if there is no such screen.</summary>
    public static Signal<E_ScreenName> OnScreenOpened { get; } = new();

    /// <summary>Raised by <see cref="Close"/>, with the name of the closed screen.</summary>
    public static Signal<E_ScreenName> OnCurrentScreenClosed { get; } = new();

    protected override void OnCreated()
    {
        Instance = this;
        GameManager.Screens = this;
        loadingOverlayScreen = Object.AddScreen(new LoadingOverlayScreenController(), sortOrder: SortOrders.Overlay);
    }

    protected override void OnDestroyed()
    {
        if (Instance != this)
            return;
        Instance = null;
        GameManager.Screens = null;
    }

    /// <summary>Whether a screen is on top and not covered by a dialog. Pass null to check that no screen or dialog is open.</summary>
    public static bool IsOnTop(ScreenBase? screen)
    {
        if (Instance is null)
            return false;
        var stack = Instance._openScreens;
        // Dialogs aren't in the stack.
        return stack.LastOrDefault() == screen && ScreenBase.OpenScreens.All(stack.Contains);
    }

    /// <summary>Whether there is a screen with this name. Use this to hide buttons that would open a missing screen.</summary>
    public bool Exists(E_ScreenName name) => _screens.TryGetValue(name, out var screen) ? screen is not null : FindScreenRow(name) is not null;

    /// <summary>Returns a screen, whether it is open or not. Creates the screen if necessary. Null if there is no screen with this name.</summary>
    public ScreenBase? FindOrCreate(E_ScreenName name)
    {
        if (!_screens.ContainsKey(name) && FindScreenRow(name) is { } row)
            Add(name, row.Type, row.Factory());
        return _screens.GetValueOrDefault(name);
    }

    internal void Add(E_ScreenName name, E_ScreenType type, ScreenBase? screen) =>
        _screens[name] = screen is null ? null : Object.AddScreen(screen, type, name);

    /// <summary>Opens a screen on top of all others. If the screen is already open further down, closes the screens above it.</summary>
    public void ShowScreen(E_ScreenName p_screenName)
    {
        if (p_screenName == currentScreenName)
            return;
        Log.Breadcrumb($"[ScreenManager][ShowScreen] {Places.Find(p_screenName)?.Name ?? $"{p_screenName}"}");
        var screen = FindOrCreate(p_screenName);
        if (screen is not null)
        {
            // Close a tutorial before a window opens, because the window would cover the explained element. When a full page such as the shop
            // opens, the tutorial closes by itself.
            if (currentScreenName == E_ScreenName.Tutorial && !IsPlace(screen))
                RemoveCurrentScreen();
            OpenOnTop(screen);
            if (p_screenName is E_ScreenName.PiggyBank or E_ScreenName.DailyReward)
                AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_special_dialog_open);
        }
        OnScreenOpened.Raise(p_screenName);
    }

    private void OpenOnTop(ScreenBase screen)
    {
        var screensAbove = MoveToTopOfStack(screen);
        UpdateSortOrders();
        UpdateGameState();
        if (screensAbove.Count > 0)
            App.Tasks.Run(C_CloseScreens(screensAbove), Object);
        // Listeners of the new game state may have closed the screen, or opened another one that hides it.
        if (!_openScreens.Contains(screen) || IsHiddenByScreenAbove(screen))
            return;
        screen.ShowScreen(true);
        HideScreensBelow(screen);
    }

    /// <summary>Adds a screen to the stack. If it is already there, removes the screens above it instead.</summary>
    /// <returns>The removed screens, which still have to be closed.</returns>
    private List<ScreenBase> MoveToTopOfStack(ScreenBase screen)
    {
        var index = _openScreens.IndexOf(screen);
        if (index >= 0)
            return RemoveFromStack(index + 1, _openScreens.Count - index - 1);
        _openScreens.Add(screen);
        return [];
    }

    private List<ScreenBase> RemoveFromStack(int index, int count)
    {
        var removedScreens = _openScreens.GetRange(index, count);
        _openScreens.RemoveRange(index, count);
        return removedScreens;
    }

    private void UpdateSortOrders()
    {
        for (var i = 0; i < _openScreens.Count; i++)
        {
            var canvas = (UICanvas)_openScreens[i].Object;
            canvas.SortingGroup.SortingOrder = SortOrders.GetSortOrder(_openScreens[i].screenType) + i;
        }
    }

    /// <summary>Updates the game state. Called when the stack of open screens has changed, before the screens themselves open or close.</summary>
    private void UpdateGameState()
    {
        if (!AreAllScreensClosed)
            CurrentScreen = _openScreens[^1];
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

    private bool IsHiddenByScreenAbove(ScreenBase screen)
    {
        var indexAbove = _openScreens.IndexOf(screen) + 1;
        return indexAbove < _openScreens.Count && ScreenStackRules.HidesScreenBelow(_openScreens[indexAbove].screenType, screen.screenType);
    }

    private void HideScreensBelow(ScreenBase opened)
    {
        foreach (var below in GetScreensBelow(opened))
        {
            if (!ScreenStackRules.HidesScreenBelow(opened.screenType, below.screenType))
                continue;
            if (below.IsAboutToClose)
            {
                // Close the screen for good. Otherwise, it would return after the opened one, and e.g. offer a collected gift again.
                _openScreens.Remove(below);
                below.ShowScreen(false);
            }
            else if (opened.screenType == E_ScreenType.FullScreen)
                App.Tasks.RunDelayed(HideDelayBelowFullScreen, () => HideIfStillBelow(below, opened), Object);
            else
                below.ShowScreen(false);
        }
    }

    /// <summary>Hides a screen, unless the stack has changed so that the opened screen no longer hides it.</summary>
    private void HideIfStillBelow(ScreenBase below, ScreenBase opened)
    {
        if (GetScreensBelow(opened).Contains(below))
            below.ShowScreen(false);
    }

    /// <summary>
    /// Returns the screens that the given screen may hide when it opens, and reveal when it closes. For a window, this is only the next screen below.
    /// A full page, such as the shop, also has to hide all windows that were open before, because windows are drawn in front of pages.
    /// </summary>
    private List<ScreenBase> GetScreensBelow(ScreenBase screen)
    {
        var index = _openScreens.IndexOf(screen);
        if (index <= 0)
            return [];
        var first = index - 1;
        var isPageOverWindow = IsPlace(screen) && !IsPlace(_openScreens[first]);
        if (isPageOverWindow)
            while (first > 0 && !IsPlace(_openScreens[first - 1]))
                first--;
        return _openScreens[first..index];
    }

    /// <summary>Closes the top screen. The screens that it had hidden appear again.</summary>
    public void CloseCurrentScreen() => Close(currentScreenName);

    /// <summary>Closes a screen if it is open. If it is a place such as the shop, also closes everything that was opened from there.</summary>
    public void Close(E_ScreenName name)
    {
        var closed = _openScreens.Find(screen => screen.cachedScreenName == name);
        if (closed is null)
            return;
        Log.Breadcrumb($"[ScreenManager][CloseCurrentScreen] {name}");
        var screensBelow = GetScreensBelow(closed);
        Remove(closed);
        // Another screen may still cover them: the closed screen needn't have been on top, and listeners of the new game state can open another one.
        var areNowOnTop = screensBelow.LastOrDefault() == _openScreens.LastOrDefault();
        if (areNowOnTop)
            RevealScreens(screensBelow, closed);
        OnCurrentScreenClosed.Raise(name);
    }

    private static void RevealScreens(List<ScreenBase> screensBelow, ScreenBase closed)
    {
        foreach (var below in screensBelow)
            if (ScreenStackRules.RevealsScreenBelow(closed.screenType, below.screenType))
                below.ShowScreen(true);
    }

    /// <summary>Closes the top screen without showing hidden screens again, and without raising <see cref="OnCurrentScreenClosed"/>.</summary>
    public void RemoveCurrentScreen()
    {
        if (!AreAllScreensClosed)
            Remove(_openScreens[^1]);
    }

    /// <summary>Removes a screen from the stack and closes it. If it is a place, also closes all screens above it.</summary>
    private void Remove(ScreenBase closed)
    {
        var index = _openScreens.IndexOf(closed);
        var count = IsPlace(closed) ? _openScreens.Count - index : 1;
        var removedScreens = RemoveFromStack(index, count);
        UpdateGameState();
        removedScreens.ForEach(CloseUnlessReopened);
    }

    public void CloseAllScreens()
    {
        Log.Breadcrumb($"[ScreenManager][CloseAllScreens] From: {currentScreenName}");
        var removedScreens = RemoveFromStack(0, _openScreens.Count);
        UpdateGameState();
        removedScreens.ForEach(CloseUnlessReopened);
    }

    private static bool IsPlace(ScreenBase screen) => Places.Find(screen.cachedScreenName) is not null;

    /// <summary>Shows or hides a loading animation in front of everything. Open screens stay open behind it.</summary>
    public void ShowLoadingOverlay(bool p_isVisible) => loadingOverlayScreen.ShowScreen(p_isVisible);

    public void SetLoadingOverlayToSolidBlack() => loadingOverlayScreen.SetToSolidBlack();
}
