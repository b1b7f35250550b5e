/*
 * Plays through the objectives screen in the whole game, with a server that is slow, off or back
 * again. Each test starts its own pilot on the dashboard, sends it commands and then looks at the
 * active cells and at the text that asks the player to connect. The waits are part of each test:
 * they place a check before or after a server response or an animation.
 */
namespace Morvane.Game.Tests.PlayerObjectives;

public class ObjectivesScreenTests
{
    /// <summary>
    /// Cells that aren't in use stay in the tree but are inactive, so they must be filtered out.
    /// The query runs anew on each use and sees the current state.
    /// </summary>
    private static IEnumerable<ObjectiveCellview> DisplayedCells => ScreensManager.Instance!.FindOrCreate(E_ScreenName.WeeklyObjectives)!.Object
        .GetBehavioursInTree<ObjectiveCellview>().Where(static cell => cell.Object.Active);

    private static int CountObjectives() => DisplayedCells.Count();

    [Fact]
    public void Objectives_appear_even_if_the_screen_was_closed_when_a_new_week_began()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open WeeklyObjectives", "wait 2");
        var objectiveCount = CountObjectives();
        Assert.True(objectiveCount > 0);
        // Close the screen before the server sends the objectives of the new week.
        WeeklyObjectivesManager.WeekHasEnded.Raise();
        ScreensManager.Instance!.CloseAllScreens();
        pilot.Execute("wait 1", "open WeeklyObjectives", "wait 2");
        Assert.Equal(objectiveCount, CountObjectives());
    }

    [Fact]
    public void The_weekly_tab_does_not_ask_the_player_to_go_online_while_the_objectives_are_loading()
    {
        using var pilot = TestGame.StartOnDashboard();
        // The check comes about 0.7 seconds after the screen was opened, while the response takes
        // 1.5. The objectives are still loading then, which must not look like a missing
        // connection.
        pilot.Execute("reach 60", "server slow 1.5", "open WeeklyObjectives", "wait 0.5", "tap WEEKLY", "wait 0.2");
        Assert.Null(pilot.Screen.Find(Text("connect_to_see_weekly")));
        pilot.Execute("wait 3");
        Assert.True(CountObjectives() > 0);

        // The same must hold for a server that is slow from the start of the game, and for the
        // reload after the window is restored.
        pilot.Execute("restart", "server slow 4", "wait for dashboard 6", "wait 12", "open WeeklyObjectives", "wait 5", "tap WEEKLY", "wait 1");
        // After the game was in the background, the objectives are loaded again.
        pilot.Execute("minimise", "wait 1", "restore", "wait 4");
        Assert.Null(pilot.Screen.Find(Text("connect_to_see_weekly")));
    }

    [Fact]
    public void Weekly_objectives_appear_when_a_slow_server_has_reconnected()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "open WeeklyObjectives", "wait 1", "tap WEEKLY", "wait 1");
        // The game disconnects after some minutes in the background. The login then takes longer than the request for the objectives can wait.
        pilot.Execute("minimise", "wait 1", "clock +6m", "server slow 4", "restore", "wait 5");
        // Five seconds after the return there is nothing to display yet. The objectives must then
        // arrive without any action by the player, within 14 seconds in all.
        Assert.Equal(0, CountObjectives());
        pilot.Execute("wait 9");
        Assert.True(CountObjectives() > 0);
        Assert.Null(pilot.Screen.Find(Text("connect_to_see_weekly")));
    }

    [Fact]
    public void The_objectives_of_a_new_week_appear_soon_after_the_connection_is_restored()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "open WeeklyObjectives", "wait 1", "tap WEEKLY", "wait 1", "server off");
        // The new week begins while the server is off, so its objectives can't be loaded and the
        // text must appear. Once the server is back, the screen has 12 seconds to recover without
        // being reopened.
        WeeklyObjectivesManager.WeekHasEnded.Raise();
        pilot.Execute("wait 30");
        Assert.NotNull(pilot.Screen.Find(Text("connect_to_see_weekly")));
        pilot.Execute("server on", "wait 12");
        Assert.True(CountObjectives() > 0);
        Assert.Null(pilot.Screen.Find(Text("connect_to_see_weekly")));
    }

    [Fact]
    public void The_text_that_replaces_weekly_objectives_does_not_cover_the_last_one_while_it_collapses()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "open WeeklyObjectives", "wait 1", "key escape", "wait 1");
        // Without a connection, only completed objectives are displayed.
        Objectives.WeeklyObjectives[0].SetProgress(Objectives.WeeklyObjectives[0].goal);
        // After 0.2 seconds the claimed cell is still collapsing and counts as displayed, so the
        // text must wait. At 0.8 seconds the cell is gone and the text takes its place.
        pilot.Execute("server off", "open WeeklyObjectives", "wait 4", "tap WEEKLY", "wait 1", "tap CLAIM", "wait 0.2");
        Assert.Equal(1, CountObjectives());
        Assert.Null(pilot.Screen.Find(Text("connect_to_see_weekly")));
        pilot.Execute("wait 0.6");
        Assert.Equal(0, CountObjectives());
        Assert.NotNull(pilot.Screen.Find(Text("connect_to_see_weekly")));
    }

    [Fact]
    public void The_list_starts_with_the_first_objective_if_the_window_was_minimised_while_it_scrolled()
    {
        using var pilot = TestGame.StartOnDashboard();
        // No wait separates the drag from minimising, so the list is still moving when the window
        // disappears. It must not keep an offset from that moment.
        pilot.Execute("reach 60", "open WeeklyObjectives", "wait 2", "drag 600,300 to 600,2000", "minimise", "wait 1", "restore", "wait 4");
        var list = ScreensManager.Instance!.FindOrCreate(E_ScreenName.WeeklyObjectives)!.Object.GetBehavioursInTree<ScrollView>().Single();
        Assert.Equal(0, list.Offset);
    }

    [Fact]
    public void The_objective_that_follows_a_claimed_one_is_still_in_its_place_on_the_next_visit()
    {
        using var pilot = TestGame.StartOnDashboard();
        // The parts of complete_levels start with goals of 5 and 10. When the first is claimed,
        // the one with 10 must take over its place, second in the list, and keep it when the
        // screen is opened again.
        pilot.Execute("career 12", "open WeeklyObjectives", "wait 3", "tap CLAIM", "wait 2");
        var titles = GetTitles();
        Assert.Contains("10", titles[1]);
        // The server's next response doesn't contain the claimed objective.
        pilot.Execute("key escape", "wait 1", "open WeeklyObjectives", "wait 3");
        Assert.Equal(titles, GetTitles());

        // The titles are copied into a list because DisplayedCells would otherwise be read again
        // later, and the comparison would be between two views of the same state.
        static List<string> GetTitles() => [.. DisplayedCells.Select(static cell => cell.Object.GetBehavioursInTree<Label>()[0].PlainText)];
    }

    [Fact]
    public void Players_are_only_asked_to_secure_their_account_if_the_server_lets_them_sign_in()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("open WeeklyObjectives", "wait 2");
        Assert.NotNull(pilot.Screen.Find(Text("objective_secure_your_account")));
        Accounts.CanSignIn = false;
        // The screen is closed and opened again so that it builds its list with the changed
        // setting.
        pilot.Execute("key escape", "wait 1", "open WeeklyObjectives", "wait 2");
        Assert.Null(pilot.Screen.Find(Text("objective_secure_your_account")));
    }
}
