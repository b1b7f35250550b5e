namespace Morvane.Game;

/// <summary>Displays the number of golden tiles that were collected in this level, if they count for a tournament.</summary>
public sealed class GoldenTileCounter : Behaviour
{
    private const string CountdownTweenId = "GoldenTileCounter";

    private Counter _counter = null!;
    private Image _offlineIcon = null!;
    private UIElementAnimation _mainContainerAnimations = null!;
    private bool _isOnlineMode;

    /// <summary>Null outside of a level.</summary>
    public static GoldenTileCounter? Instance { get; private set; }

    /// <summary>The counter's icon. Collected golden tiles fly to it.</summary>
    public UIRect goldenTileIconRT { get; private set; } = null!;

    /// <summary>True if the level counts for a tournament, and the game is connected to the server.</summary>
    public bool IsActive => Tournaments.IsTournamentActiveAndCurrentLevelParticipates && _isOnlineMode;

    protected override void OnCreated()
    {
        _counter = Rect.AddCounter(Picture.golden_tile, "0").Fill();
        goldenTileIconRT = (UIRect)_counter.Object.Find(Picture.golden_tile.Name)!;
        _offlineIcon = _counter.AddPicture(Picture.wifi_off).Centred(252, 40, 60, 60);
        _mainContainerAnimations = _counter.AddAnimation(E_ElementAppearAnimationType.popUp);
        Instance = this;
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    protected override void OnEnabled()
    {
        Listen(GameManager.GameStateChanged, GamestateChanged);
        Listen(LevelLoader.HasFinishedInitialization, GameHasStarted);
        Listen(APIManager.OnGameGotConnected, SetOnlineMode);
        Listen(APIManager.OnGameGotDisconnected, SetOfflineMode);
        Listen(MorvaneBoardManager.GoldenTilesUpdated, UpdateGoldenTileCounter);
        Listen(NoMoreMovesScreen.LevelRestart, UpdateGoldenTileCounter);
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);

    private void GameHasStarted()
    {
        SetOnline(APIManager.IsConnected);
        UpdateGoldenTileCounter();
        UpdateVisibility();
    }

    private void UpdateVisibility() => _mainContainerAnimations.Show(Tournaments.IsTournamentActiveAndCurrentLevelParticipates);

    private void SetOnlineMode() => SetOnline(true);
    private void SetOfflineMode() => SetOnline(false);

    private void SetOnline(bool isOnline)
    {
        _isOnlineMode = isOnline;
        _offlineIcon.Object.Active = !isOnline;
        _counter.Label.Color = isOnline ? Theme.Ink : Theme.SoftInk;
        goldenTileIconRT.GetBehaviour<Image>()!.IsGrey = !isOnline;
    }

    private void UpdateGoldenTileCounter() => DisplayCount(Gameplay.GoldenTilesCounter);
    private void DisplayCount(int tileCount) => _counter.Amount = tileCount;

    private void GamestateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        switch (current)
        {
            case E_CurrentGameState.game:
                if (previous is E_CurrentGameState.shop or E_CurrentGameState.settings)
                    UpdateVisibility();
                break;
            case E_CurrentGameState.game_result:
                // In narrow windows, make room for the tournament's panel, to which the golden tiles fly.
                if (!SideColumnLayout.HasSideColumn(App))
                    _counter.Rect.MoveAnchoredYTo(136, 0.3f).SetRelative().SetTarget(this);
                break;
            default:
                HideGoldenTileCounter();
                break;
        }
    }

    public void HideGoldenTileCounter() => _mainContainerAnimations.Show(false);

    /// <summary>Counts the displayed number down to 0 while the golden tiles fly to the tournament's panel. The player doesn't lose them.</summary>
    public void AnimateCounter(float seconds) =>
        App.Tweens.AnimateNumber(Gameplay.GoldenTilesCounter, 0, seconds, DisplayCount).SetTarget(this).SetId(CountdownTweenId);

    public void InstantlySetCounterToZero()
    {
        App.Tweens.Kill(CountdownTweenId);
        DisplayCount(0);
    }
}
