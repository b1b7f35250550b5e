using System.Runtime.CompilerServices;

namespace Morvane.Game.Tests;

/// <summary>
/// Plays long sessions from the scripts in tests/journeys, on the built-in server. The pilot can run them, too: see the top of each file.
/// </summary>
public class JourneyTests
{
    [Fact]
    public void A_new_player_can_play_five_levels_and_replay_one_after_a_restart() => Play("first_evening");

    [Fact]
    public void Purchases_are_credited_once_even_if_the_game_restarts_before_the_response() => Play("shopping");

    [Fact]
    public void Shop_offers_open_by_themselves_after_their_levels_and_can_be_bought() => Play("offers");

    [Fact]
    public void A_player_can_join_a_club_use_its_chat_and_create_a_new_club() => Play("company");

    [Fact]
    public void Daily_gifts_holiday_gifts_and_objectives_can_be_collected_over_a_week() => Play("days");

    [Fact(Explicit = true)]
    public void A_new_player_can_play_the_first_levels_and_three_daily_challenges() => Play("first_days");

    private static void Play(string scriptName, [CallerFilePath] string sourcePath = "")
    {
        using var pilot = Tests.TestGame.StartWithAdsAndNews();
        using var lines = File.OpenText(Path.Combine(Path.GetDirectoryName(sourcePath)!, "..", "journeys", $"{scriptName}.pilot"));
        using var output = new StringWriter();
        Assert.True(pilot.RunScript(lines, output), output.ToString());
    }
}
