using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Interface around the board of a level. It also determines where the board and the queue bar are.</summary>
public sealed class MainGameUIController : Behaviour
{
    /// <summary>Heights of the containers at the top and the bottom of the window.</summary>
    internal const float TopContainerHeight = 312, BottomContainerHeight = 546;

    /// <summary>The last layout for a window that is shaped like a phone.</summary>
    private MainGameLayoutResult _phoneLayout;

    /// <summary>Container for the elements below the board.</summary>
    private UIRect _bottom = null!;
    private LevelHeader _header = null!;
    private ThunderCounter _thunderCounter = null!;
    private UIRect _goldenTilesContainer = null!, _thunderContainer = null!;
    private Label _copyrightLabel = null!;

    // Positions for the queue bar, below and above the board.
    private UIRect queueBarRefPos = null!, topQueueBarRefPos = null!;

    /// <summary>True while the interface of the level is visible.</summary>
    private bool _shown;

    /// <summary>Null outside of a level.</summary>
    public static MainGameUIController? Instance { get; private set; }

    public MainGameTopDisplayer topDisplayer => _header.Title;
    public StarsPanelUI starsPanel => _header.Stars;
    public LevelTimer levelTimer => _header.Timer;
    public RibbonAnimationsController ribbonsController { get; private set; } = null!;
    public QueueBarVisualController queueBarVisualController { get; private set; } = null!;
    public MainGameFunctionsManager boosterButtons { get; private set; } = null!;

    // Upper and lower end of the space for the board.
    public UIRect boardSpaceTopRefPos { get; private set; } = null!;
    public UIRect boardSpaceBottomRefPos { get; private set; } = null!;

    /// <summary>Marks where words of praise appear.</summary>
    public UIRect encouragementContainerRT { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        var top = Rect.AddRect("Top").At(0, 0, 1242, TopContainerHeight).Pin(Side.Top);
        _bottom = Rect.AddRect("Bottom").At(0, 2142, 1242, BottomContainerHeight).Pin(Side.Bottom);
        boardSpaceTopRefPos = AddReferencePoint(top, "BoardTop", isOnLowerEdge: true);
        boardSpaceBottomRefPos = AddReferencePoint(_bottom, "BoardBottom", isOnLowerEdge: false);
        topQueueBarRefPos = AddReferencePoint(top, "QueueBarOnTop", isOnLowerEdge: true);
        queueBarRefPos = AddReferencePoint(_bottom, "QueueBarBelow", isOnLowerEdge: false);
        _header = new LevelHeader(top);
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

    private void AddCounters(UIRect top)
    {
        _goldenTilesContainer = AddCounterContainer(top, "GoldenTiles");
        _goldenTilesContainer.Add<GoldenTileCounter>();
        _thunderContainer = AddCounterContainer(top, "Thunders");
        _thunderCounter = new ThunderCounter(_thunderContainer);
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
        Listen(LevelLoader.ShowThundersPanel, _thunderCounter.ShowThunderPanel);
        Listen(LevelLoader.CountThunder, _thunderCounter.ThunderPanelBounceAndRemove);
        Listen(LevelLoader.HideThundersPanel, _thunderCounter.HideThundersPanel);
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
        _bottom.At(0, 2142 - TabletLayout.GetAdHeight(App), 1242, BottomContainerHeight).Pin(Side.Bottom);
        SetBoardPosition();
        SetQueueBarPosition();
    }

    /// <summary>Calculates the space for the board, and the positions of everything around it.</summary>
    public void SetBoardPosition()
    {
        boosterButtons.ArrangeButtons();
        PlaceCounters();
        PlaceCopyrightNotice();
        _header.Arrange();
        queueBarVisualController.Rect.LocalScale = new Vector2(TabletLayout.GetQueueBarScale(App));
        var layout = TabletLayout.IsActive(App) ? TabletLayout.Resolve(App) : ResolvePhoneLayout();
        boardSpaceTopRefPos.AnchoredPosition = layout.BoardTopRefPos;
        boardSpaceBottomRefPos.AnchoredPosition = layout.BoardBottomRefPos;
        topQueueBarRefPos.AnchoredPosition = layout.TopQueueBarRefPos;
        queueBarRefPos.AnchoredPosition = layout.BottomQueueBarRefPos;
        encouragementContainerRT.AnchoredPosition = layout.EncouragementContainerPos;
    }

    private MainGameLayoutResult ResolvePhoneLayout()
    {
        var context = new MainGameLayoutContext(Settings.queueBarOnTop, Progress.IsCurrentLevelTimerChallenge);
        _phoneLayout = MainGameLayoutResult.ResolveMainGameLayout(context, ABTests.AudioEncouragementIsActive, _phoneLayout);
        return _phoneLayout;
    }

    /// <summary>Places the two counters below the buttons and the coins in the upper corners, or one below the other in the column beside the board.</summary>
    private void PlaceCounters()
    {
        if (!SideColumnLayout.HasSideColumn(App))
        {
            // In broader windows, the counters move outward with the buttons and the coins above them.
            var outward = MathF.Max(0, WideLayout.GetSideMargin(App));
            _goldenTilesContainer.Centred(189 - outward, 246);
            _thunderContainer.Centred(1053 + outward, 246);
            return;
        }
        var x = SideColumnLayout.GetColumnCentreX(App);
        var y = 420f;
        // In windows of medium width, a queue bar at the top reaches into the column. Place the counters below the bar.
        if (Settings.queueBarOnTop && !WideLayout.IsActive(App))
            y = TabletLayout.GetTitleHeight(hasSideColumn: true) + QueueBarVisualController.Height + 55;
        _goldenTilesContainer.Centred(x, y);
        _thunderContainer.Centred(x, y + 120);
    }

    /// <summary>Places the copyright notice of the background picture in the lower left corner, below the boosters or beside the board.</summary>
    private void PlaceCopyrightNotice()
    {
        const float Margin = 24;
        var canvasWidth = App.Camera.CanvasSize.X;
        var availableWidth = SideColumnLayout.HasSideColumn(App) ? (canvasWidth - SideColumnLayout.GetBoardWidth(App)) / 2 : canvasWidth;
        var isAboveAd = WideLayout.IsActive(App) && BannersController.ShouldReserveSpace;
        var adHeight = isAboveAd ? AdBanner.GetReservedHeight(App) : 0;
        var x = 621 - canvasWidth / 2 + Margin;
        var y = BottomContainerHeight - 130 - adHeight;
        _copyrightLabel.At(x, y, availableWidth - 2 * Margin, 110).AutoFit(20, 28);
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

    /// <summary>Returns what a purchased booster flies to: its button, or the counter of thunderbolts, which this method shows for a moment.</summary>
    public SceneObject? ShowBoosterDestination(E_BoosterName booster) =>
        booster == E_BoosterName.thunder ? _thunderCounter.ShowPurchase() : boosterButtons.FindButton(booster);

    private void ShowStars() => starsPanel.Show(_shown && LevelLoader.AwardsStars(Progress.CurrentlyPlayingLevel));

    private void SetLevelTitle()
    {
        if (Gameplay.selectedLevelType == E_LevelType.Regular)
            topDisplayer.SetLevel(Progress.CurrentlyPlayingLevel);
        else if (DailyChallenges.CurrentDateDailyChallenge is { } day)
            topDisplayer.SetDailyChallengeTitle(day);
    }
}
