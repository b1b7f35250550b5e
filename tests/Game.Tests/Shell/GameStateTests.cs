namespace Morvane.Game.Tests.Shell;

/// <summary>Where the player is follows from what is open.</summary>
public sealed class GameStateTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(page => page.App.Scenes.Lasting.Add("Screens").Add<ScreensManager>());

    private static ScreensManager Screens => ScreensManager.Instance!;

    public void Dispose() => _pilot.Dispose();

    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) { }
    }

    /// <summary>
    /// A root is its name, a place that is entered or left has a plus or a minus before it, a window a star or a cross, and a minus alone
    /// leaves wherever the player is. A slash closes all.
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
    // The level ends while the player is in the shop, and its result waits for him.
    [InlineData("game +shop game_result -", "game shop game_result")]
    [InlineData("game game_result +daily_challenge_calendar game_result_final -", "game game_result daily_challenge_calendar game_result_final")]
    // He has gone home before it came.
    [InlineData("game dashboard game_result +shop game_result_final -", "game dashboard shop dashboard")]
    public void The_state_is_that_of_the_topmost_place(string moves, string states)
    {
        foreach (var place in Enum.GetValues<E_CurrentGameState>().Select(Places.Of))
            if (place is { Screen: not E_ScreenName.None })
                Screens.Add(place.Screen, E_ScreenType.BehindUI, new Place());
        var heard = new List<string> { "none" };
        GameManager.GameStateChanged.Add((from, to) =>
        {
            Assert.Equal((heard[^1], $"{GameManager.CurrentGameState}"), ($"{from}", $"{to}"));
            heard.Add($"{to}");
        });
        foreach (var move in moves.Split(' '))
        {
            Move(move);
            Assert.Equal(heard[^1], $"{GameManager.CurrentGameState}");
            // No place without its screen, and no screen of another place.
            Assert.Equal(Places.Of(GameManager.CurrentGameState)!.Screen,
                Screens.queuedScreensList.Select(screen => Places.Of(screen.cachedScreenName)?.Screen ?? E_ScreenName.None)
                    .LastOrDefault(name => name != E_ScreenName.None));
        }
        Assert.Equal(states, string.Join(' ', heard[1..]));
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
    public void No_state_can_be_had_without_its_screen()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Assert.Throws<ArgumentException>(static () => GameManager.Instance.MoveToGameState(E_CurrentGameState.shop));
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, null);
        Places.Enter(E_CurrentGameState.shop);
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, Screens.AreAllScreensClosed));
    }

    /// <summary>Somebody who hears that the player is there leads him on at once, or tells him something.</summary>
    [Theory]
    [InlineData("game +settings", "-S", E_CurrentGameState.settings)]
    [InlineData("+settings", "-S", E_CurrentGameState.settings)]
    [InlineData("-", "--", E_CurrentGameState.dashboard)]
    [InlineData("*MoreGames", "s-", E_CurrentGameState.shop)]
    public void Who_is_led_on_while_he_enters_a_place_ends_where_he_was_led(string moves, string open, E_CurrentGameState ends)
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
        Assert.Equal(ends, GameManager.CurrentGameState);
        Assert.Equal(open, $"{(Screens.Find(E_ScreenName.Shop)!.isScreenOpen ? 's' : '-')}{(Screens.Find(E_ScreenName.Settings)!.isScreenOpen ? 'S' : '-')}");
    }
}
