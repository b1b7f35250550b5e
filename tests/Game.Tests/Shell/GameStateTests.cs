namespace Morvane.Game.Tests.Shell;

/// <summary>
/// Tests that the game state is that of the topmost open place. If no place is open, it is the root state: the dashboard, a level or its results.
/// </summary>
public sealed class GameStateTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>());

    private static ScreensManager Screens => ScreensManager.Instance!;

    public void Dispose() => _pilot.Dispose();

    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) { }
    }

    /// <summary>
    /// In <paramref name="moves"/>, "game" switches to that root state, "+shop" enters and "-shop" leaves a place, "-" leaves the current place,
    /// "*MoreGames" opens and "xMoreGames" closes a window, and "/" closes all screens.
    /// </summary>
    [Theory]
    [InlineData("dashboard +profile +clubProfile +profile -", "dashboard profile clubProfile profile dashboard")]
    [InlineData("dashboard +profile +profile", "dashboard profile")]
    [InlineData("dashboard +profile +clubOverview +clubEdit - - - -", "dashboard profile clubOverview clubEdit clubOverview profile dashboard")]
    [InlineData("dashboard +profile +clubOverview /", "dashboard profile clubOverview dashboard")]
    [InlineData("dashboard +profile +clubOverview -profile", "dashboard profile clubOverview dashboard")]
    [InlineData("dashboard +profile -shop -settings", "dashboard profile")]
    [InlineData("dashboard *MoreGames +shop *AfterShop -shop", "dashboard shop dashboard")]
    [InlineData("dashboard +settings *ChangeLanguage xChangeLanguage -", "dashboard settings dashboard")]
    [InlineData("dashboard +golden_tile_tournament game", "dashboard golden_tile_tournament game")]
    [InlineData("dashboard game +settings dashboard", "dashboard game settings dashboard")]
    // The level ends while the player is in the shop: its result appears when they leave.
    [InlineData("game +shop game_result -", "game shop game_result")]
    [InlineData("game game_result +daily_challenge_calendar game_result_final -", "game game_result daily_challenge_calendar game_result_final")]
    // The player has returned to the dashboard before the result.
    [InlineData("game dashboard game_result +shop game_result_final -", "game dashboard shop dashboard")]
    public void The_game_state_is_that_of_the_topmost_place(string moves, string states)
    {
        foreach (var place in Enum.GetValues<E_CurrentGameState>().Select(Places.Find))
            if (place is { Screen: not E_ScreenName.None })
                Screens.Add(place.Screen, E_ScreenType.BehindUI, new Place());
        var reportedStates = new List<string> { "none" };
        GameManager.GameStateChanged.Add((from, to) =>
        {
            Assert.Equal((reportedStates[^1], $"{GameManager.CurrentGameState}"), ($"{from}", $"{to}"));
            reportedStates.Add($"{to}");
        });
        foreach (var move in moves.Split(' '))
        {
            Move(move);
            Assert.Equal(reportedStates[^1], $"{GameManager.CurrentGameState}");
            // The topmost screen of a place must belong to the current state.
            Assert.Equal(Places.Find(GameManager.CurrentGameState)!.Screen,
                Screens.queuedScreensList.Select(screen => Places.Find(screen.cachedScreenName)?.Screen ?? E_ScreenName.None)
                    .LastOrDefault(name => name != E_ScreenName.None));
        }
        Assert.Equal(states, string.Join(' ', reportedStates[1..]));
    }

    private static void Move(string move)
    {
        switch (move[0])
        {
            case '/': Screens.CloseAllScreens(); break;
            case '*': Screens.ShowScreen(Enum.Parse<E_ScreenName>(move[1..])); break;
            case 'x': Screens.Close(Enum.Parse<E_ScreenName>(move[1..])); break;
            case '-' when move.Length == 1: Places.Leave(); break;
            case '-': Places.Leave(Enum.Parse<E_CurrentGameState>(move[1..])); break;
            case '+': Places.Enter(Enum.Parse<E_CurrentGameState>(move[1..])); break;
            default: GameManager.Instance.MoveToGameState(Enum.Parse<E_CurrentGameState>(move)); break;
        }
    }

    [Fact]
    public void The_state_of_a_place_cannot_be_entered_without_its_screen()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Assert.Throws<ArgumentException>(static () => GameManager.Instance.MoveToGameState(E_CurrentGameState.shop));
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, null);
        Places.Enter(E_CurrentGameState.shop);
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, Screens.AreAllScreensClosed));
    }

    /// <summary>When the player enters the shop, a listener immediately makes other moves, for example to another place.</summary>
    /// <param name="moves">Moves of the listener, written as in the test above.</param>
    /// <param name="open">Places whose screens are open afterwards: s for the shop, S for the settings.</param>
    [Theory]
    [InlineData("game +settings", "-S", E_CurrentGameState.settings)]
    [InlineData("+settings", "-S", E_CurrentGameState.settings)]
    [InlineData("-", "--", E_CurrentGameState.dashboard)]
    [InlineData("*MoreGames", "s-", E_CurrentGameState.shop)]
    public void Navigation_by_a_GameStateChanged_listener_is_not_overridden(string moves, string open, E_CurrentGameState finalState)
    {
        foreach (var name in (E_ScreenName[])[E_ScreenName.Shop, E_ScreenName.Settings])
            Screens.Add(name, E_ScreenType.BehindUI, new Place());
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        GameManager.GameStateChanged.Add((_, now) =>
        {
            if (now == E_CurrentGameState.shop)
                Array.ForEach(moves.Split(' '), Move);
        });
        Places.Enter(E_CurrentGameState.shop);
        Assert.Equal(finalState, GameManager.CurrentGameState);
        var isShopOpen = Screens.FindOrCreate(E_ScreenName.Shop)!.isScreenOpen;
        var areSettingsOpen = Screens.FindOrCreate(E_ScreenName.Settings)!.isScreenOpen;
        Assert.Equal(open, $"{(isShopOpen ? 's' : '-')}{(areSettingsOpen ? 'S' : '-')}");
    }
}
