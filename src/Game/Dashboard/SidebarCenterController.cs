using Morvane.Engine;
using E_LevelType = Morvane.Rules.E_LevelType;

namespace Morvane.Game;

/// <summary>The middle of the dashboard: the name of the game, and the way into the next level.</summary>
public sealed class SidebarCenterController : Behaviour
{
    private UIRect _logo = null!;
    private Button _play = null!, _next = null!;
    private TaskSlot _change = null!;

    /// <summary>The player is on the way into a level.</summary>
    public bool LevelButtonAlreadyPressed { get; private set; }

    /// <summary>The result has waited for an ad, and need not wait again.</summary>
    public bool interstitialAdShownAfterWin { get; set; }

    protected override void OnCreated()
    {
        _change = new TaskSlot(App);
        _logo = Rect.AddLogo();
        _logo.MoveAnchoredYTo(_logo.AnchoredPosition.Y + Logo.Rise, 0.6f).Ease(Ease.InOutQuad);
        _play = AddLevelButton("PlayButton");
        _next = AddLevelButton("LevelButton");
    }

    private Button AddLevelButton(string name) => Rect.AddPebble(Look.Jade with { Pebble = Picture.button_play }, "", LoadLevelButton, size: 110)
        .At(230, 1789, 782, 276).Pin(Side.Bottom).Named(name);

    protected override void OnEnabled()
    {
        GameManager.GameStateChanged += Show;
        Show(default, GameManager.CurrentGameState);
    }

    protected override void OnDisabled() => GameManager.GameStateChanged -= Show;

    private void Show(E_CurrentGameState previous, E_CurrentGameState current) => _change.Run(() => C_Show(previous, current), bound: Object);

    private IEnumerator<Wait> C_Show(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current is E_CurrentGameState.dashboard or E_CurrentGameState.game)
            LevelButtonAlreadyPressed = false;
        if (current == E_CurrentGameState.dashboard)
            DataManager.Instance.Progress.UpdateCurrentlyPlayingLevel();
        // The results have nothing to show yet.
        if (current == E_CurrentGameState.game_result)
            App.Tasks.Call(1.5f, () =>
            {
                MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
                GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
            }, Object);
        // The board leaves first.
        if ((previous, current) is (E_CurrentGameState.game, E_CurrentGameState.dashboard))
            yield return Wait.Seconds(0.6f);
        _logo.Active = _play.Object.Active = current == E_CurrentGameState.dashboard;
        _next.Object.Active = current == E_CurrentGameState.game_result_final;
        var level = LocalizationManager.GetKeyValue("level_value_upper")
            .Replace("{level_value}", $"{DataManager.Instance.Progress.CurrentlyPlayingLevel}");
        _play.Label!.Text = _next.Label!.Text = level;
    }

    public void LoadLevelButton()
    {
        LevelButtonAlreadyPressed = true;
        var (packs, progress) = (ContentPacksManager.Instance, DataManager.Instance.Progress);
        if (packs.IsChapterDownloaded(progress.CurrentlyPlayingLevelChapter))
            packs.CheckIfLevelCanBeLoaded(progress.CurrentlyPlayingLevel, StartLevel);
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter);
        packs.AutoDLCDownload();
    }

    /// <summary>Into the level that is next.</summary>
    public void StartLevel()
    {
        var progress = DataManager.Instance.Progress;
        DataManager.Instance.GameplaySO.selectedLevelType = E_LevelType.Regular;
        MasterCanvasManager.Instance?.EnableCanvasInteraction(false);
        BackgroundsController.Instance?.SetChapterBackground(progress.CurrentlyPlayingLevelChapter, progress.CurrentlyPlayingLevelSubchapter,
            E_BackgroundAnimation.Fade);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        App.Tasks.Call(0.2f, () => GameSceneManager.Instance.MoveToScene(E_GameScenes.MainGame), Object);
    }

    /// <summary>From the result of a daily challenge back to where it was chosen.</summary>
    public void ProceedOnDailyChallengeResultButton() => SidebarsManager.Instance!.sidebarTopBarController.BackToDashboardButton();
}
