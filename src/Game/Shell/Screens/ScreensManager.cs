namespace Morvane.Game;

/// <summary>
/// Opens screens by their names and keeps those that are open, one on top of the other. What lies directly below the top gives
/// way or stays by the rules of <see cref="Neighbours"/>.
/// </summary>
public sealed class ScreensManager : Behaviour
{
    public delegate void ScreenAction(E_ScreenName screen);

    private readonly Dictionary<E_ScreenName, ScreenBase?> _screens = [];

    /// <summary>Finds the row of a screen by its name, none where no screen has it. The game sets it when it begins.</summary>
    public static Func<E_ScreenName, ScreenRow?> RowOf { get; set; } = static _ => null;

    /// <summary>None while no scene has screens.</summary>
    public static ScreensManager? Instance { get; private set; }

    /// <summary>A screen was asked for and is open now.</summary>
    public static Signal<E_ScreenName> OnScreenOpened { get; } = new();

    /// <summary>The screen on top was closed; the name is that of the closed one.</summary>
    public static Signal<E_ScreenName> OnCurrentScreenClosed { get; } = new();

    /// <summary>The open screens, the top one last. Those that had to give way are among them.</summary>
    public List<ScreenBase> queuedScreensList { get; } = [];

    public E_ScreenName currentScreenName { get; private set; }

    /// <summary>The top one; when none is open, the one that closed last.</summary>
    public ScreenBase? CurrentScreen { get; private set; }

    public bool AreAllScreensClosed => queuedScreensList.Count == 0;

    public LoadingOverlayScreenController loadingOverlayScreen { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        loadingOverlayScreen = Object.AddScreen(new LoadingOverlayScreenController(), height: Heights.Overlay);
    }

    protected override void OnEnabled() => Hear(GameManager.GameRestarting, CloseAllScreens);

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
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

    /// <summary>Opens it on top of all others. If it is open further down, those above it are closed.</summary>
    public void ShowScreen(E_ScreenName p_screenName)
    {
        if (p_screenName == currentScreenName)
            return;
        Log.Breadcrumb($"[ScreenManager][ShowScreen] {Places.Of(p_screenName)?.Name ?? $"{p_screenName}"}");
        // It explains what lies below it, and never waits under another screen.
        if (currentScreenName == E_ScreenName.Tutorial)
            RemoveCurrentScreen();
        currentScreenName = p_screenName;
        if (Find(p_screenName) is { } screen)
        {
            Push(screen);
            HideBelow(screen);
            if (p_screenName is E_ScreenName.PiggyBank or E_ScreenName.DailyReward)
                AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_special_dialog_open);
        }
        OnScreenOpened.Raise(p_screenName);
    }

    private void Push(ScreenBase screen)
    {
        CurrentScreen = screen;
        var at = queuedScreensList.IndexOf(screen);
        if (at < 0)
        {
            ((UICanvas)screen.Object).Group.Order = Heights.Of(screen.screenType) + queuedScreensList.Count;
            queuedScreensList.Add(screen);
        }
        else
        {
            var above = queuedScreensList[(at + 1)..];
            queuedScreensList.RemoveRange(at + 1, above.Count);
            App.Tasks.Run(C_CloseScreens(above), Object);
        }
        screen.ShowScreen(true);
    }

    private IEnumerator<Wait> C_CloseScreens(List<ScreenBase> p_screensToClose)
    {
        foreach (var screen in p_screensToClose)
        {
            // It may have been opened again meanwhile.
            if (!queuedScreensList.Contains(screen))
                screen.ShowScreen(false);
            yield return Wait.Frame;
        }
    }

    private ScreenBase? Below(ScreenBase screen) =>
        queuedScreensList.IndexOf(screen) is > 0 and var at ? queuedScreensList[at - 1] : null;

    private void HideBelow(ScreenBase opened)
    {
        if (Below(opened) is not { } below || !Neighbours.Hides(below.screenType, opened.screenType))
            return;
        if (opened.screenType != E_ScreenType.FullScreen)
            below.ShowScreen(false);
        else
            App.Tasks.Call(1, () =>
            {
                // Only what still lies under that very screen: by then another may be on top.
                if (Below(opened) == below)
                    below.ShowScreen(false);
            }, Object);
    }

    /// <summary>Closes the top one and shows again what gave way to it.</summary>
    public void CloseCurrentScreen()
    {
        if (AreAllScreensClosed)
        {
            currentScreenName = E_ScreenName.None;
            return;
        }
        var closed = currentScreenName;
        Log.Breadcrumb($"[ScreenManager][CloseCurrentScreen] {closed}");
        var top = queuedScreensList[^1];
        if (Below(top) is { } below && Neighbours.ShowsAgain(below.screenType, top.screenType))
            below.ShowScreen(true);
        RemoveCurrentScreen();
        OnCurrentScreenClosed.Raise(closed);
    }

    /// <summary>Closes the top one and leaves all others as they are. Nobody is told.</summary>
    public void RemoveCurrentScreen()
    {
        if (!AreAllScreensClosed)
        {
            queuedScreensList[^1].ShowScreen(false);
            queuedScreensList.RemoveAt(queuedScreensList.Count - 1);
        }
        if (AreAllScreensClosed)
            currentScreenName = E_ScreenName.None;
        else
            (CurrentScreen, currentScreenName) = (queuedScreensList[^1], queuedScreensList[^1].cachedScreenName);
    }

    public void CloseAllScreens()
    {
        Log.Breadcrumb($"[ScreenManager][CloseAllScreens] From: {currentScreenName}");
        currentScreenName = E_ScreenName.None;
        foreach (var screen in queuedScreensList)
            screen.ShowScreen(false);
        queuedScreensList.Clear();
    }

    /// <summary>Covers everything with a sign that something is on its way. The screens below stay as they are.</summary>
    public void ShowLoadingOverlay(bool p_state) => loadingOverlayScreen.ShowScreen(p_state);

    public void SetLoadingOverlayToSolidBlack() => loadingOverlayScreen.SetToSolidBlack();
}
