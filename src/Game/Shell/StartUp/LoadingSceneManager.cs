namespace Morvane.Game;

/// <summary>The loading screen: logo, progress bar and status of downloads. The start sequence is in LoadingSceneManager.Sequence.cs.</summary>
public sealed partial class LoadingSceneManager : Behaviour
{
    private CanvasGroup _logo = null!;
    private LoadingBar _loadingBar = null!;
    private Image _statusPanel = null!;
    private Label _statusLabel = null!;

    /// <summary>Null outside of the loading scene.</summary>
    public static LoadingSceneManager? Instance { get; private set; }

    /// <summary>Task that runs the start sequence. Paused while the player is asked whether to update the game.</summary>
    public TaskSlot LoadingFlowHandle { get; private set; } = null!;

    public static void Build(Scene scene)
    {
        Garden.ShowImmediately(scene.App, Garden.LoadingZoom);
        scene.AddCanvas("LoadingScreen", "UI").AddPage().Add<LoadingSceneManager>();
    }

    protected override void OnCreated()
    {
        Instance = this;
        ContentPacksManager.SkipDownloadsOnLoading = false;
        LoadingFlowHandle = new TaskSlot(App);
        _logo = Rect.AddLogo().Rect.Add(new CanvasGroup { Alpha = 0 });
        AddLoadingBar();
        AddStatusPanel();
    }

    private void AddLoadingBar()
    {
        var groove = Rect.AddPicture(Picture.loading_groove).At(91, 2024).Pin(Side.Bottom);
        var bar = groove.Rect.AddRect("Bar").At(30, 26, 1000, 52);
        var filledPart = bar.AddPicture(Picture.filling_jade).Rect;
        var progressBar = bar.Add(new ProgressBar(filledPart));
        _loadingBar = bar.Add(new LoadingBar(progressBar));
    }

    private void AddStatusPanel()
    {
        _statusPanel = Rect.AddBox(Theme.Paper.WithAlpha(0.88f), 38).Centred(621, 2194, 0, 76).Pin(Side.Bottom).Named("Process");
        _statusLabel = _statusPanel.AddLabel("", Theme.StyleText);
        _statusPanel.SizeToContent(new Edges(40, 12));
        _statusPanel.Object.Active = false;
    }

    protected override void OnEnabled()
    {
        Listen(PlayerProgressSO.LevelDownloadProgressed, SetProcessInProgressLabel);
        Listen(ContentPacksManager.ChapterDownloadMessageChanged, SetProcessInProgressLabel);
    }

    protected override void OnDisabled() => App.Tweens.Kill("LogoFadeIn");

    protected override void OnStart()
    {
        GameSceneManager.Instance.currentScene = E_GameScenes.Loading;
        LoadingFlowHandle.Run(C_LoadGameData);
    }

    protected override void OnDestroyed()
    {
        LoadingFlowHandle.Kill();
        if (Instance == this)
            Instance = null;
    }

    /// <summary>
    /// Shows what the game is waiting for. An empty text hides the label. The label appears after half a second, so that it doesn't flash for short
    /// steps.
    /// </summary>
    public void SetProcessInProgressLabel(string text)
    {
        _statusLabel.Text = text;
        if (text.Length == 0)
            _statusPanel.Object.Active = false;
        else if (!_statusPanel.Object.Active)
            App.Tasks.RunDelayed(0.5f, () => _statusPanel.Object.Active = _statusLabel.Text.Length > 0, Object);
    }

    /// <param name="onClosed">Called when the player closes the window.</param>
    public void ShowUpdateAvailablePopUp(E_UpdateType type, Action? onClosed) =>
        AddWindow(new UpdateAvailable()).ShowScreen(true, type, onClosed);

    /// <summary>Adds a window to the loading scene, which has no <see cref="ScreensManager"/>.</summary>
    private T AddWindow<T>(T window, int sortOrder = SortOrders.Dialog) where T : ScreenBase =>
        App.Scenes[SceneNames.Loading]!.Root.AddScreen(window, sortOrder: sortOrder);

    public void LocalizeAndFadeInLogo() => _logo.FadeTo(1, 0.5f).SetId("LogoFadeIn");
}
