namespace Morvane.Game.Tests.Shell;

public sealed class GameStateTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(_ => { });

    /// <summary>
    /// A move to a state is its name, one on top of the stack has a plus, a minus goes back, a slash returns to the root.
    /// </summary>
    [Theory]
    [InlineData("dashboard", "none>dashboard")]
    [InlineData("dashboard +profile +clubProfile +profile -", "none>dashboard dashboard>profile profile>clubProfile clubProfile>profile profile>dashboard")]
    [InlineData("dashboard +profile +profile", "none>dashboard dashboard>profile profile>profile")]
    [InlineData("dashboard +profile +clubOverview +clubEdit - - - -", "none>dashboard dashboard>profile profile>clubOverview clubOverview>clubEdit clubEdit>clubOverview clubOverview>profile profile>dashboard")]
    [InlineData("dashboard +profile +clubOverview /", "none>dashboard dashboard>profile profile>clubOverview clubOverview>dashboard")]
    [InlineData("dashboard +profile +clubOverview profile -", "none>dashboard dashboard>profile profile>clubOverview clubOverview>profile profile>dashboard")]
    [InlineData("dashboard +profile shop +settings - -", "none>dashboard dashboard>profile profile>shop profile>settings settings>profile profile>dashboard")]
    [InlineData("dashboard +profile game +shop -", "none>dashboard dashboard>profile profile>game game>shop shop>dashboard")]
    [InlineData("dashboard +settings dashboard -", "none>dashboard dashboard>settings settings>dashboard")]
    [InlineData("dashboard - none settings /", "none>dashboard none>settings settings>settings")]
    public void States_stack_up_and_lead_back(string moves, string changes)
    {
        var heard = new List<string>();
        GameManager.GameStateChanged.Add((from, to) => heard.Add($"{from}>{to}"));
        foreach (var move in moves.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Move(move);
        Assert.Equal(changes, string.Join(' ', heard));
    }

    private static void Move(string move)
    {
        var game = GameManager.Instance;
        if (move == "-")
            game.UndoQueuqueGameState();
        else if (move == "/")
            game.ReturnGameStateToQueueRoot();
        else if (move[0] == '+')
            game.EnqueueGameState(Enum.Parse<E_CurrentGameState>(move[1..]));
        else
            game.MoveToGameState(Enum.Parse<E_CurrentGameState>(move));
    }

    [Fact]
    public void A_club_takes_the_place_of_the_screen_that_made_it()
    {
        var game = GameManager.Instance;
        foreach (var move in "dashboard +profile +clubFindCreate".Split(' '))
            Move(move);
        var heard = 0;
        GameManager.GameStateChanged.Add((_, _) => heard++);
        game.OverrideQueue(E_CurrentGameState.clubOverview);
        Assert.Equal((E_CurrentGameState.dashboard, E_CurrentGameState.clubOverview), (GameManager.PreviousGameState, GameManager.CurrentGameState));
        Assert.Equal(0, heard);
        game.UndoQueuqueGameState();
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
    }

    public void Dispose() => _pilot.Dispose();
}
