/*
 * Checks which social event the dashboard offers, given server data for the zen event and two
 * kinds of tournament. The tests feed JSON to the static event classes and then ask for the
 * result. A tournament also needs the crown images of its season on disk, so SaveCrowns stores
 * them beforehand.
 */
using SkiaSharp;

namespace Morvane.Game.Tests.Events;

public class SocialEventsTests : StoreTest
{
    /// <summary>The numbers are hours from now to the start of each event; null if there is no such event.</summary>
    [Theory]
    [InlineData(null, null, null, "")]
    [InlineData(-5, null, null, "zenEvent")]
    [InlineData(-5, -2, null, "goldenTileTournament")]
    [InlineData(-2, -5, -5, "goldenTileTournament")]
    [InlineData(-5, null, -2, "goldenTileTournament")]
    [InlineData(5, 5, 5, "")]
    public void A_running_tournament_replaces_the_zen_event_on_the_dashboard(int? zenStart, int? tournamentStart, int? clubTournamentStart, string expected)
    {
        Progress.LastAvailableLevel = 90;
        SaveCrowns("sakura");
        GoldenTileTournament.UpdateRankings(Parse("""{"season":"sakura"}"""));
        // In seconds, this is 100 hours. An event that began 5 hours ago is therefore still
        // running: it starts at -18000 and ends at 342000.
        const int length = 360000;
        if (zenStart is { } first)
            ZenEvent.SetServerEventData(Parse(
                $$"""{"event_week":"2026.25","event_starts":{{first * 3600}},"event_ends":{{first * 3600 + length}},"event_length":{{length}} }"""));
        if (tournamentStart is { } second)
            GoldenTileTournament.SetServerTournamentData(Parse(
                $$"""{"tournament_starts":{{second * 3600}},"event_length":{{length}} }"""), false);
        // A club tournament alone is also displayed under the name goldenTileTournament, as the
        // case with a start at -2 and no golden tile tournament expects.
        if (clubTournamentStart is { } third)
            ClubTournament.SetServerTournamentData(Parse($$"""{"tournament_starts":{{third * 3600}} }"""), false, length);
        var raiseCount = 0;
        // Subscribed after the event data has been set, so that the count covers the update below.
        // One notification is expected even if the list is empty.
        SocialEventsManager.SocialEventsToDisplayChanged.Add(() => raiseCount++);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        Assert.Equal((expected, 1), (string.Join(' ', SocialEventsManager.Instance.SocialEventsDisplayed), raiseCount));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Tournament_results_stay_visible_while_the_crowns_of_the_next_season_are_downloaded(bool doRankingsArriveLate)
    {
        Progress.LastAvailableLevel = 90;
        SaveCrowns("sakura");
        Assert.True(IsTournamentShownAfterUpdate("sakura", hasResults: true));
        // Rankings that arrive after the end already contain the next season.
        if (doRankingsArriveLate)
            GoldenTileTournament.UpdateRankings(Parse("""{"season":"lagoon"}"""));
        // No crowns of lagoon have been saved, but the results of the finished tournament must
        // stay visible. The repeated update makes sure that the first one didn't use up this
        // exception.
        Assert.True(IsTournamentShownAfterUpdate("lagoon", hasResults: true));
        Assert.True(IsTournamentShownAfterUpdate("lagoon", hasResults: true));
        // Without results, the missing crowns of lagoon hide the tournament.
        Assert.False(IsTournamentShownAfterUpdate("lagoon", hasResults: false));

        static bool IsTournamentShownAfterUpdate(string season, bool hasResults)
        {
            // Passes the season and whether results exist, as 1 or 0, and returns whether the
            // tournament is displayed after that update. State from earlier calls is kept, so
            // their order matters.
            GoldenTileTournament.SetServerTournamentData(Parse(
                $$"""{"season":"{{season}}","tournament_has_finished":{{(hasResults ? 1 : 0)}},"event_length":360000}"""), accountRestored: false);
            return Tournaments.GoldenTournamentShouldBeDisplayed;
        }
    }

    /// <summary>
    /// Stores the same one-pixel image for levels 1 to 15, under names such as sakura_1.png. What
    /// it looks like is irrelevant here.
    /// </summary>
    private static void SaveCrowns(string season)
    {
        using var bitmap = new SKBitmap(1, 1);
        using var crown = new Texture(SKImage.FromBitmap(bitmap));
        for (var level = 1; level <= 15; level++)
            SaveLoadManager.SaveImage(crown, $"{season}_{level}.png", URLSpritesDatabase.URL_SPRITES_DIRECTORY);
    }
}
