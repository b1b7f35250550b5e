using Morvane.Engine;
using LevelStructure = Morvane.Rules.LevelStructure;

namespace Morvane.Game;

/// <summary>What stands around the board of a level. Board and queue bar ask it for their places.</summary>
public sealed class MainGameUIController : Behaviour
{
    /// <summary>From the upper edge, and from the lower one: above the board comes the title, below it the boosters.</summary>
    private const float BarOnTop = 395, BarBelow = 487;

    /// <summary>None outside of a level.</summary>
    public static MainGameUIController? Instance { get; private set; }

    public QueueBarVisualController queueBarVisualController { get; private set; } = null!;
    public MainGameFunctionsManager functionsManager { get; private set; } = null!;

    // Between these two the board has room.
    public UIRect boardSpaceTopRefPos { get; private set; } = null!;
    public UIRect boardSpaceBottomRefPos { get; private set; } = null!;

    private static bool BarIsOnTop => DataManager.Instance.Settings.queueBarOnTop;

    protected override void OnCreated()
    {
        Instance = this;
        boardSpaceTopRefPos = Rect.AddRect("BoardTop");
        boardSpaceBottomRefPos = Rect.AddRect("BoardBottom");
        queueBarVisualController = Rect.AddRect("QueueBar").Sized(QueueBarVisualController.Width, QueueBarVisualController.Height)
            .Add<QueueBarVisualController>();
        functionsManager = Rect.AddRect("Boosters").Add<MainGameFunctionsManager>();
        SetBoardPosition();
        SetQueueBarPosition();
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnEnabled() => GameSceneManager.MovingToGameScene += SceneChange;
    protected override void OnDisabled() => GameSceneManager.MovingToGameScene -= SceneChange;

    private void SceneChange(E_GameScenes scene)
    {
        if (scene == E_GameScenes.MainGame)
            return;
        ShowGameUI(false, false);
        queueBarVisualController.CollapseAllTiles();
    }

    /// <summary>Says where the board has its room.</summary>
    public void SetBoardPosition()
    {
        boardSpaceTopRefPos.Centred(621, BarIsOnTop ? 510 : 300).Pin(Side.Top);
        boardSpaceBottomRefPos.Centred(621, BarIsOnTop ? 2310 : 2090).Pin(Side.Bottom);
    }

    public void SetQueueBarPosition() =>
        queueBarVisualController.Rect.Centred(621, BarIsOnTop ? BarOnTop : 2688 - BarBelow).Pin(BarIsOnTop ? Side.Top : Side.Bottom);

    public void SetLevelTimerPosition() { }

    public void SetStarsBar(LevelStructure level) { }
    public float GetBarProgress() => DataManager.Instance.GameplaySO.currentLevel.barProgress;

    public void EnableCanvasInteractionByTime(float seconds) { }

    /// <summary>The level is won.</summary>
    public void ShowPraise() { }

    public void ShowGameUI(bool show, bool hideAfterLevelEnd) => queueBarVisualController.ShowQueueBar(show, hideAfterLevelEnd);
}
