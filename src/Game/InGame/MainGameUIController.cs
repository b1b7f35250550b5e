using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Interface around the board of a level. It also determines the positions of the board and the queue bar.</summary>
public sealed partial class MainGameUIController : Behaviour
{
    /// <summary>Aspect ratio 9:16. Broader windows count as tablets.</summary>
    private const float BroadestPhone = 0.5625f;

    /// <summary>Width for the title between the buttons and the coins in upright windows, minus a margin.</summary>
    private const float BetweenCorners = 456;

    private MainGameLayoutResult _layout;
    private UIRect _bottom = null!, _head = null!, _goldenTiles = null!, _thundersPlace = null!;
    private Label _credit = null!;
    private bool _shown;

    /// <summary>Null outside of a level.</summary>
    public static MainGameUIController? Instance { get; private set; }

    public MainGameTopDisplayer topDisplayer { get; private set; } = null!;
    public StarsPanelUI starsPanel { get; private set; } = null!;
    public LevelTimer levelTimer { get; private set; } = null!;
    public RibbonAnimationsController ribbonsController { get; private set; } = null!;
    public QueueBarVisualController queueBarVisualController { get; private set; } = null!;
    public MainGameFunctionsManager functionsManager { get; private set; } = null!;

    // Upper and lower end of the space for the board.
    public UIRect boardSpaceTopRefPos { get; private set; } = null!;
    public UIRect boardSpaceBottomRefPos { get; private set; } = null!;

    // Positions for the queue bar, below and above the board.
    private UIRect queueBarRefPos = null!, topQueueBarRefPos = null!;

    /// <summary>Position for words of praise.</summary>
    public UIRect encouragementContainerRT { get; private set; } = null!;

    public bool IsTablet => App.Camera.Aspect > BroadestPhone;

    private static bool CountsStars => LevelLoader.CountsStars(Progress.CurrentlyPlayingLevel);

    protected override void OnCreated()
    {
        Instance = this;
        var top = Rect.AddRect("Top").At(0, 0, 1242, 312).Pin(Side.Top);
        var bottom = _bottom = Rect.AddRect("Bottom").At(0, 2142, 1242, 546).Pin(Side.Bottom);
        boardSpaceTopRefPos = AddPoint(top, "BoardTop", onLowerEdge: true);
        boardSpaceBottomRefPos = AddPoint(bottom, "BoardBottom", onLowerEdge: false);
        topQueueBarRefPos = AddPoint(top, "QueueBarOnTop", onLowerEdge: true);
        queueBarRefPos = AddPoint(bottom, "QueueBarBelow", onLowerEdge: false);

        _head = top.AddRect("Head").Fill();
        topDisplayer = _head.AddRect("Title").At(0, 0, 1242, 230).Add<MainGameTopDisplayer>();
        starsPanel = _head.AddRect("Stars").At(451, 242, StarsPanelUI.FullWidth, 30).Add<StarsPanelUI>();
        levelTimer = _head.AddRect("Time").Centred(621, TimeBelowStars, LevelTimer.Width, LevelTimer.Height).Add<LevelTimer>();
        _goldenTiles = AddCounterPlace(top, "GoldenTiles");
        _goldenTiles.Add<GoldenTileCounter>();
        _thundersPlace = AddCounterPlace(top, "Thunders");
        AddThundersPanel(_thundersPlace);
        _credit = bottom.AddLabel("", Look.Note).With(static label =>
            (label.Align, label.Color, label.Shadow) = (Align.BottomLeft, Color.White, new Shadow(Look.Ink, new(0, -2), 3)));
        functionsManager = bottom.AddRect("Boosters").At(0, 0, 1242, 546).Add<MainGameFunctionsManager>();
        queueBarVisualController = queueBarRefPos.AddRect("QueueBar").Sized(QueueBarVisualController.Width, QueueBarVisualController.Height)
            .Add<QueueBarVisualController>();
        queueBarVisualController.lowOnSpace = queueBarVisualController.Rect.AddRect("LowOnSpace").Add<LowOnSpace>();
        AddWordsOfBar(queueBarVisualController);
        encouragementContainerRT = AddPoint(top, "Praise", onLowerEdge: true);
        encouragementContainerRT.AddRect("Combos").Centred().Add<ComboDisplayer>();
        ribbonsController = Rect.AddRect("Ribbons").Fill().Add<RibbonAnimationsController>();
        Rect.FitBy(SetPlaces);
    }

    private static void AddWordsOfBar(QueueBarVisualController bar)
    {
        bar.specialMatches = bar.Rect.AddRect("SpecialMatches").Centred().Add<UniqueMatchAnimations>();
        bar.clearWord = bar.Rect.AddRect("ClearWord").Centred().Add<ClearQueueBarAnimationController>();
        bar.coolWord = bar.Rect.AddRect("CoolWord").Centred().Add<CoolWordController>();
        bar.Rect.AddRect("Confetti").Centred().Add(new ConfettiController(bar.clearWord));
    }

    private void SetPlaces()
    {
        _bottom.At(0, 2142 - HeightOfAd(App), 1242, 546).Pin(Side.Bottom);
        SetBoardPosition();
        SetQueueBarPosition();
    }

    /// <summary>Adds a place for a counter, which is scaled down to fit beside the stars.</summary>
    private static UIRect AddCounterPlace(UIRect top, string name)
    {
        var place = top.AddRect(name).Sized(290, 92);
        place.LocalScale = new Vector2(0.8f);
        return place;
    }

    /// <summary>Adds an empty rectangle that marks a position for other elements.</summary>
    private static UIRect AddPoint(UIRect room, string name, bool onLowerEdge)
    {
        var point = room.AddRect(name);
        point.AnchorMin = point.AnchorMax = new Vector2(0.5f, onLowerEdge ? 0 : 1);
        point.SizeDelta = Vector2.Zero;
        return point;
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnEnabled()
    {
        Hear(GameSceneManager.MovingToGameScene, SceneChange);
        Hear(PlayerSettingsSO.OnScoreSystemChanged, UpdateScoreSystem);
        Hear(PlayerSettingsSO.QueueBarChangedSides, RoomHasChanged);
        Hear(LevelLoader.ShowThundersPanel, ShowThunderPanel);
        Hear(LevelLoader.CountThunder, ThunderPanelBounceAndRemove);
        Hear(LevelLoader.HideThundersPanel, HideThundersPanel);
        APIManager.ShopApiModule.RemoveAdsPurchased += AdsAreGone;
    }

    protected override void OnDisabled() => APIManager.ShopApiModule.RemoveAdsPurchased -= AdsAreGone;

    /// <summary>Uses the space of the ads below the board after the player has paid to remove them.</summary>
    private void AdsAreGone(E_ShopItemType bought) => RoomHasChanged();

    private void SceneChange(E_GameScenes scene)
    {
        if (scene == E_GameScenes.MainGame)
            return;
        ShowGameUI(false, false);
        queueBarVisualController.CollapseAllTiles();
    }

    /// <summary>Calculates the space for the board, and the positions of everything around it.</summary>
    public void SetBoardPosition()
    {
        _layout = MainGameLayoutResult.ResolveMainGameLayout(
            new(Settings.queueBarOnTop, Progress.IsCurrentLevelTimerChallenge), ABTests.AudioEncouragementIsActive, _layout);
        functionsManager.SetPlaces();
        PutCountersBeside();
        PutCreditIntoCorner();
        queueBarVisualController.Rect.LocalScale = new Vector2(Wide.Is(App) ? BarScale : 1);
        levelTimer.Rect.Centred(621, TimeBelowStars).LocalScale = Vector2.One;
        (topDisplayer.Room, _head.AnchoredPosition) = (BetweenCorners + 2 * MathF.Max(0, Wide.Beside(App)), Vector2.Zero);
        if (IsTablet)
        {
            GiveBoardTheHeight();
            if (Wide.Is(App))
                PutTitleBeside();
            return;
        }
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

    /// <summary>Updates the layout during a level, e.g. if the player has moved the queue bar or removed the ads.</summary>
    private void RoomHasChanged()
    {
        SetPlaces();
        MorvaneBoardManager.Instance?.ResizeAndCenterBoardFromSettings();
    }

    private void UpdateScoreSystem()
    {
        ShowStars();
        RoomHasChanged();
    }

    private void ShowStars() => starsPanel.Show(_shown && CountsStars);

    public void ShowGameUI(bool show, bool hideAfterLevelEnd)
    {
        _shown = show;
        if (show)
            SetLevelTitle();
        topDisplayer.levelDataPanel.Show(show);
        _credit.Text = show && BackgroundsController.Instance is { } backgrounds ? Markup.Escape(backgrounds.Credit) : "";
        ShowStars();
        levelTimer.Show(show && Progress.IsCurrentLevelTimerChallenge);
        functionsManager.ShowButtons(show, delay: 0.2f);
        queueBarVisualController.ShowQueueBar(show, hideAfterLevelEnd);
    }

    private void SetLevelTitle()
    {
        if (Gameplay.selectedLevelType == E_LevelType.Regular)
            topDisplayer.SetLevel(Progress.CurrentlyPlayingLevel);
        else if (DailyChallenges.CurrentDateDailyChallenge is { } day)
            topDisplayer.SetDailyChallengeTitle(day);
    }
}
