using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Interface around the board of a level. It also determines where the board and the queue bar are.</summary>
public sealed partial class MainGameUIController : Behaviour
{
    /// <summary>Maximum aspect ratio of a phone (9:16). Broader windows count as tablets.</summary>
    private const float MaxPhoneAspect = 0.5625f;

    /// <summary>Width of the title between the buttons and the coins, in a window that is as narrow as a phone.</summary>
    private const float PhoneTitleWidth = 456;

    /// <summary>Heights of the containers at the top and the bottom of the window.</summary>
    private const float TopContainerHeight = 312, BottomContainerHeight = 546;

    /// <summary>Distance from the top of the header down to the centre of the timer. Not used in windows of medium width.</summary>
    private const float TimerYBelowStars = 311;

    /// <summary>Scale of the queue bar in wide windows, where the tiles are larger, too.</summary>
    private const float QueueBarScale = 1.2f;

    private MainGameLayoutResult _layout;

    /// <summary>Container for the elements below the board.</summary>
    private UIRect _bottom = null!;

    /// <summary>Container for the title, the stars and the timer.</summary>
    private UIRect _header = null!;
    private UIRect _goldenTilesContainer = null!, _thunderContainer = null!;
    private Label _copyrightLabel = null!;

    // Positions for the queue bar, below and above the board.
    private UIRect queueBarRefPos = null!, topQueueBarRefPos = null!;

    /// <summary>True while the interface of the level is visible.</summary>
    private bool _shown;

    /// <summary>Null outside of a level.</summary>
    public static MainGameUIController? Instance { get; private set; }

    public MainGameTopDisplayer topDisplayer { get; private set; } = null!;
    public StarsPanelUI starsPanel { get; private set; } = null!;
    public LevelTimer levelTimer { get; private set; } = null!;
    public RibbonAnimationsController ribbonsController { get; private set; } = null!;
    public QueueBarVisualController queueBarVisualController { get; private set; } = null!;
    public MainGameFunctionsManager boosterButtons { get; private set; } = null!;

    // Upper and lower end of the space for the board.
    public UIRect boardSpaceTopRefPos { get; private set; } = null!;
    public UIRect boardSpaceBottomRefPos { get; private set; } = null!;

    /// <summary>Marks where words of praise appear.</summary>
    public UIRect encouragementContainerRT { get; private set; } = null!;

    public bool IsTablet => App.Camera.AspectRatio > MaxPhoneAspect;

    private static bool DoesLevelAwardStars => LevelLoader.AwardsStars(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        Instance = this;
        var top = Rect.AddRect("Top").At(0, 0, 1242, TopContainerHeight).Pin(Side.Top);
        _bottom = Rect.AddRect("Bottom").At(0, 2142, 1242, BottomContainerHeight).Pin(Side.Bottom);
        boardSpaceTopRefPos = AddReferencePoint(top, "BoardTop", isOnLowerEdge: true);
        boardSpaceBottomRefPos = AddReferencePoint(_bottom, "BoardBottom", isOnLowerEdge: false);
        topQueueBarRefPos = AddReferencePoint(top, "QueueBarOnTop", isOnLowerEdge: true);
        queueBarRefPos = AddReferencePoint(_bottom, "QueueBarBelow", isOnLowerEdge: false);
        AddHeader(top);
        AddCounters(top);
        AddCopyrightNotice();
        boosterButtons = _bottom.AddRect("Boosters").At(0, 0, 1242, BottomContainerHeight).Add<MainGameFunctionsManager>();
        AddQueueBar();
        encouragementContainerRT = AddReferencePoint(top, "Praise", isOnLowerEdge: true);
        encouragementContainerRT.AddRect("Combos").Centred().Add<ComboDisplayer>();
        ribbonsController = Rect.AddRect("Ribbons").Fill().Add<RibbonAnimationsController>();
        Rect.AddWindowLayout(ArrangeInterface);
    }

    /// <summary>Adds an empty rectangle that marks a position for other elements.</summary>
    private static UIRect AddReferencePoint(UIRect parent, string name, bool isOnLowerEdge)
    {
        var point = parent.AddRect(name);
        var anchor = new Vector2(0.5f, isOnLowerEdge ? 0 : 1);
        point.AnchorMin = anchor;
        point.AnchorMax = anchor;
        point.SizeDelta = Vector2.Zero;
        return point;
    }

    private void AddHeader(UIRect top)
    {
        _header = top.AddRect("Head").Fill();
        topDisplayer = _header.AddRect("Title").At(0, 0, 1242, 230).Add<MainGameTopDisplayer>();
        starsPanel = _header.AddRect("Stars").At(451, 242, StarsPanelUI.FullWidth, 30).Add<StarsPanelUI>();
        levelTimer = _header.AddRect("Time").Centred(621, TimerYBelowStars, LevelTimer.Width, LevelTimer.Height).Add<LevelTimer>();
    }

    private void AddCounters(UIRect top)
    {
        _goldenTilesContainer = AddCounterContainer(top, "GoldenTiles");
        _goldenTilesContainer.Add<GoldenTileCounter>();
        _thunderContainer = AddCounterContainer(top, "Thunders");
        AddThunderPanel(_thunderContainer);
    }

    /// <summary>Adds a container for a counter, and scales it down to fit beside the stars.</summary>
    private static UIRect AddCounterContainer(UIRect top, string name)
    {
        var place = top.AddRect(name).Sized(290, 92);
        place.LocalScale = new Vector2(0.8f);
        return place;
    }

    private void AddCopyrightNotice()
    {
        _copyrightLabel = _bottom.AddLabel("", Theme.StyleFootnote);
        _copyrightLabel.Align = Align.BottomLeft;
        _copyrightLabel.Color = Color.White;
        _copyrightLabel.Shadow = new Shadow(Theme.Ink, new Vector2(0, -2), 3);
    }

    private void AddQueueBar()
    {
        var bar = queueBarRefPos.AddRect("QueueBar").Sized(QueueBarVisualController.Width, QueueBarVisualController.Height).Add<QueueBarVisualController>();
        queueBarVisualController = bar;
        bar.lowOnSpace = bar.Rect.AddRect("LowOnSpace").Add<LowOnSpace>();
        bar.uniqueMatchAnimations = bar.Rect.AddRect("SpecialMatches").Centred().Add<UniqueMatchAnimations>();
        bar.clearQueueBarAnimation = bar.Rect.AddRect("ClearWord").Centred().Add<ClearQueueBarAnimationController>();
        bar.coolWord = bar.Rect.AddRect("CoolWord").Centred().Add<CoolWordController>();
        bar.Rect.AddRect("Confetti").Centred().Add(new ConfettiController(bar.clearQueueBarAnimation));
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnEnabled()
    {
        Listen(GameSceneManager.MovingToGameScene, SceneChange);
        Listen(PlayerSettingsSO.OnScoreSystemChanged, UpdateScoreSystem);
        Listen(PlayerSettingsSO.QueueBarSideChanged, UpdateLayout);
        Listen(LevelLoader.ShowThundersPanel, ShowThunderPanel);
        Listen(LevelLoader.CountThunder, ThunderPanelBounceAndRemove);
        Listen(LevelLoader.HideThundersPanel, HideThundersPanel);
        APIManager.ShopApiModule.RemoveAdsPurchased += OnAdsRemoved;
    }

    protected override void OnDisabled() => APIManager.ShopApiModule.RemoveAdsPurchased -= OnAdsRemoved;

    /// <summary>Uses the space below the board after the player has paid to remove the ads there.</summary>
    private void OnAdsRemoved(E_ShopItemType boughtItem) => UpdateLayout();

    private void SceneChange(E_GameScenes scene)
    {
        if (scene == E_GameScenes.MainGame)
            return;
        ShowGameUI(show: false, hideAfterLevelEnd: false);
        queueBarVisualController.CollapseAllTiles();
    }

    private void UpdateScoreSystem()
    {
        ShowStars();
        UpdateLayout();
    }

    /// <summary>Updates the layout during a level, e.g. if the player has moved the queue bar or removed the ads.</summary>
    private void UpdateLayout()
    {
        ArrangeInterface();
        MorvaneBoardManager.Instance?.ResizeAndCenterBoardFromSettings();
    }

    private void ArrangeInterface()
    {
        _bottom.At(0, 2142 - GetAdHeight(App), 1242, BottomContainerHeight).Pin(Side.Bottom);
        SetBoardPosition();
        SetQueueBarPosition();
    }

    /// <summary>Calculates the space for the board, and the positions of everything around it.</summary>
    public void SetBoardPosition()
    {
        var layoutContext = new MainGameLayoutContext(Settings.queueBarOnTop, Progress.IsCurrentLevelTimerChallenge);
        _layout = MainGameLayoutResult.ResolveMainGameLayout(layoutContext, ABTests.AudioEncouragementIsActive, _layout);
        boosterButtons.ArrangeButtons();
        PlaceCounters();
        PlaceCopyrightNotice();
        var isWide = WideLayout.IsActive(App);
        queueBarVisualController.Rect.LocalScale = new Vector2(isWide ? QueueBarScale : 1);
        levelTimer.Rect.Centred(621, TimerYBelowStars).LocalScale = Vector2.One;
        topDisplayer.AvailableWidth = PhoneTitleWidth + 2 * MathF.Max(0, WideLayout.GetSideMargin(App));
        _header.AnchoredPosition = Vector2.Zero;
        if (IsTablet)
            ApplyTabletLayout();
        else
            ApplyPhoneLayout();
        if (isWide)
            PlaceTitle();
    }

    private void ApplyPhoneLayout()
    {
        boardSpaceTopRefPos.AnchoredPosition = _layout.BoardTopRefPos;
        boardSpaceBottomRefPos.AnchoredPosition = _layout.BoardBottomRefPos;
        topQueueBarRefPos.AnchoredPosition = _layout.TopQueueBarRefPos;
        queueBarRefPos.AnchoredPosition = _layout.BottomQueueBarRefPos;
        encouragementContainerRT.AnchoredPosition = _layout.EncouragementContainerPos;
    }

    /// <summary>Moves the queue bar above or below the board, depending on the settings.</summary>
    public void SetQueueBarPosition()
    {
        var bar = queueBarVisualController.Rect;
        bar.SetParent(Settings.queueBarOnTop ? topQueueBarRefPos : queueBarRefPos, keepWorldPose: false);
        bar.AnchoredPosition = Vector2.Zero;
        queueBarVisualController.lowOnSpace!.SetPosition();
    }

    public void ShowGameUI(bool show, bool hideAfterLevelEnd)
    {
        _shown = show;
        if (show)
            SetLevelTitle();
        topDisplayer.levelDataPanel.Show(show);
        var copyrightNotice = show ? BackgroundsController.Instance?.CopyrightNotice : null;
        _copyrightLabel.Text = Markup.Escape(copyrightNotice);
        ShowStars();
        levelTimer.Show(show && Progress.IsCurrentLevelTimerChallenge);
        boosterButtons.ShowButtons(show, delay: 0.2f);
        queueBarVisualController.ShowQueueBar(show, hideAfterLevelEnd);
    }

    private void ShowStars() => starsPanel.Show(_shown && DoesLevelAwardStars);

    private void SetLevelTitle()
    {
        if (Gameplay.selectedLevelType == E_LevelType.Regular)
            topDisplayer.SetLevel(Progress.CurrentlyPlayingLevel);
        else if (DailyChallenges.CurrentDateDailyChallenge is { } day)
            topDisplayer.SetDailyChallengeTitle(day);
    }
}
