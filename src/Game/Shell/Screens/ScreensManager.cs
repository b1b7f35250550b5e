namespace Morvane.Game;

/// <summary>
/// Opens screens by their names and keeps those that are open, one on top of the other. Where the player is follows from them: see
/// <see cref="GameManager.CurrentGameState"/>. What lies directly below the top gives way or stays by the rules of <see cref="Neighbours"/>.
/// </summary>
public sealed class ScreensManager : Behaviour, IOpenScreens
{
    private readonly Dictionary<E_ScreenName, ScreenBase?> _screens = [];
    private readonly List<ScreenBase> _open = [];

    /// <summary>Finds the row of a screen by its name, none where no screen has it. The game sets it when it begins.</summary>
    public static Func<E_ScreenName, ScreenRow?> RowOf { get; set; } = static _ => null;

    /// <summary>None while no scene has screens.</summary>
    public static ScreensManager? Instance { get; private set; }

    /// <summary>A screen was asked for and is open now.</summary>
    public static Signal<E_ScreenName> OnScreenOpened { get; } = new();

    /// <summary>The screen on top was closed; the name is that of the closed one.</summary>
    public static Signal<E_ScreenName> OnCurrentScreenClosed { get; } = new();

    /// <summary>The open screens, the top one last. Those that had to give way are among them.</summary>
    public IReadOnlyList<ScreenBase> queuedScreensList => _open;

    /// <summary>Of the top one.</summary>
    public E_ScreenName currentScreenName => _open is [.., var top] ? top.cachedScreenName : E_ScreenName.None;

    /// <summary>The top one; when none is open, the one that closed last.</summary>
    public ScreenBase? CurrentScreen { get; private set; }

    public bool AreAllScreensClosed => _open.Count == 0;

    /// <summary>Nothing lies before the player, not even a question that is none of the open screens.</summary>
    public static bool IsFree => IsOnTop(null);

    /// <summary>The same for who looks at that screen; none for home, the level and its results.</summary>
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

    /// <summary>The screen of that name, open or not; made now if it never was. None if no screen has the name.</summary>
    public ScreenBase? Find(E_ScreenName name)
    {
        if (!_screens.ContainsKey(name) && RowOf(name) is { } row)
            Add(name, row.Type, row.Make());
        return _screens.GetValueOrDefault(name);
    }

    /// <summary>Whether there is such a screen: without it, nothing may lead there.</summary>
    public bool Has(E_ScreenName name) => _screens.TryGetValue(name, out var screen) ? screen is not null : RowOf(name) is not null;

    internal void Add(E_ScreenName name, E_ScreenType type, ScreenBase? screen) =>
        _screens[name] = screen is null ? null : Object.AddScreen(screen, type, name);

    private static bool IsPlace(ScreenBase screen) => Places.Of(screen.cachedScreenName) is not null;

    /// <summary>Opens it on top of all others. If it is open further down, those above it are closed.</summary>
    public void ShowScreen(E_ScreenName p_screenName)
    {
        if (p_screenName == currentScreenName)
            return;
        Log.Breadcrumb($"[ScreenManager][ShowScreen] {Places.Of(p_screenName)?.Name ?? $"{p_screenName}"}");
        if (Find(p_screenName) is { } screen)
        {
            // It explains what lies below it, and never waits under another window. With the player it leaves by itself.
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
        // Whoever has heard of it may have led the player on.
        at = _open.IndexOf(screen);
        if (at < 0 || at + 1 < _open.Count && Neighbours.Hides(screen.screenType, _open[at + 1].screenType))
            return;
        screen.ShowScreen(true);
        HideBelow(screen);
    }

    /// <summary>The list is as it will be. Whoever hears where the player is now does so before the screens move.</summary>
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

    /// <summary>It may have been opened again meanwhile.</summary>
    private void Hide(ScreenBase closed)
    {
        if (!_open.Contains(closed))
            closed.ShowScreen(false);
    }

    /// <summary>What lies directly below it. Below a place that is a whole pile of windows: each of them would stand before it.</summary>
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
                    // Only what still lies under that very screen: by then another may be on top.
                    if (Below(opened).Contains(below))
                        below.ShowScreen(false);
                }, Object);
    }

    /// <summary>Closes the top one and shows again what gave way to it.</summary>
    public void CloseCurrentScreen() => Close(currentScreenName);

    /// <summary>Closes that one, if it is open: a window alone, a place with all that was opened from there.</summary>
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

    /// <summary>Closes the top one and leaves all others as they are. Nobody is told.</summary>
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

    /// <summary>Covers everything with a sign that something is on its way. The screens below stay as they are.</summary>
    public void ShowLoadingOverlay(bool p_state) => loadingOverlayScreen.ShowScreen(p_state);

    public void SetLoadingOverlayToSolidBlack() => loadingOverlayScreen.SetToSolidBlack();
}
