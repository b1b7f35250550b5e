using System.Runtime.CompilerServices;

namespace Morvane.Game.Tests;

/// <summary>Whole evenings of a player, offline and by taps alone. The pilot plays the same files: see the head of each.</summary>
public class JourneyTests
{
    [Fact]
    public void A_player_comes_back_after_the_first_gift() => Play("first_evening");

    [Fact]
    public void Coins_are_bought_and_survive_a_kill() => Play("shopping");

    [Fact]
    public void The_shop_speaks_up_at_its_moments() => Play("offers");

    [Fact]
    public void A_player_finds_company_and_a_club_of_his_own() => Play("company");

    [Fact]
    public void Each_day_at_home_has_something_for_the_player() => Play("days");

    [Fact(Explicit = true)]
    public void A_player_has_won_fifteen_levels_and_three_days() => Play("first_days");

    private static void Play(string journey, [CallerFilePath] string here = "")
    {
        using var pilot = Tests.Play.Guest();
        using var lines = File.OpenText(Path.Combine(Path.GetDirectoryName(here)!, "..", "journeys", $"{journey}.pilot"));
        using var answers = new StringWriter();
        Assert.True(pilot.Run(lines, answers), answers.ToString());
    }
}
