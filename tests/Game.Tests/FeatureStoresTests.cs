/*
 * Checks the files in which features keep their data, from the first save to the reading of
 * damaged or older content. The expected texts are compared with the saved files before and after
 * the files are overwritten and the game restarts. The other two tests work on google_data.qdrz
 * alone and look at the sign-in state that results from it. Data passes from one run of the game
 * to the next through these files, so each test writes a file first and restarts afterwards.
 */
using System.Text.RegularExpressions;

namespace Morvane.Game.Tests;

/// <summary>Tests what all data stores of the features have in common.</summary>
public class FeatureStoresTests : StoreTest
{
    /// <summary>Names and contents of the files that the first start saves. Later versions must be able to read them.</summary>
    private static readonly Dictionary<string, string> _expectedFiles = new()
    {
        ["chat_data"] = """{"member_count":0,"online_count":0,"chats":[],"pending":[],"help_request_wait":0,"help_request_available_again_date":""}""",
        ["club_tournament_data"] = """{"startDate":"","endDate":"","newPosition":0,"rankingsList":[],"clubmatesList":[],"playerIsParticipating":false,"currentPosition":0,"playerHasCompletedTournament":false,"tournamentHasFinished":false}""",
        ["exclamation_marks"] = """{"activeExclamationMarks":[]}""",
        ["golden_tile_tournament_data"] = """{"tournamentStartDate":"","tournamentEndDate":"","season":"","currentPosition":100,"playerIsParticipating":false,"playerHasCompletedTournament":false,"eventStarted":false,"tournamentHasFinished":false,"rankingsList":[],"currentFlowers":0,"previousFlowers":0,"endedSeason":"","hasPurchasedSpecialBoltsOffer":false,"collectedTiles":0,"earnedCrown":0,"endOfSeasonIsNews":false}""",
        ["leaderboards_data"] = """{"country":"US","month":"2026-06","month_wisdom":0,"time_left":0,"month_world":[],"month_country":[],"alltime_world":[],"alltime_country":[],"next_month_date":"2026-07-01T00:00:00.000Z"}""",
        ["premium_avatars_data"] = """{"purchasedAvatars":[]}""",
        ["tilesets_data"] = """{"tilesets":[{"name":1,"purchased":true},{"name":2,"purchased":false},{"name":3,"purchased":false},{"name":4,"purchased":false},{"name":5,"purchased":false},{"name":6,"purchased":false}]}""",
        ["zen_event_data"] = """{"startDate":"06/22/2026 12:00:00","endDate":"06/22/2026 12:00:00","playerIsParticipating":false,"eventStarted":false,"playerMustClaimRewards":false,"week":0,"weekWithYear":"","completedWeekWithYear":"","hasZenPass":false,"progress":0,"tiersData":[]}""",
    };

    /// <summary>Names and contents of the saved files, without the time zone of this machine.</summary>
    private static Dictionary<string, string> ReadSavedFiles() => _expectedFiles.Keys.ToDictionary(name => name,
        name => Regex.Replace(SaveLoadManager.LoadFile(name + ".qdrz", "Data"), " [+-][0-9][0-9]:[0-9][0-9]\"", "\""));

    private static string ReadLog() => TestGame.ReadLog(Path.Combine(MorvaneGame.App.Storage.Home, "logs", "morvane.log"));

    /// <summary>
    /// The three cases are an empty file, JSON that breaks off in the middle, and valid JSON of the
    /// wrong shape, an array where an object is expected. All must end in the same default
    /// contents.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("{\"tilesets\":[{")]
    [InlineData("[1,2]")]
    public void Empty_or_damaged_data_files_are_replaced_by_new_ones(string damagedContent)
    {
        // Makes sure that the first start has saved the defaults, so that the second comparison
        // shows a real replacement.
        Assert.Equal(_expectedFiles, ReadSavedFiles());
        foreach (var name in _expectedFiles.Keys)
            SaveLoadManager.SaveFile(damagedContent, name + ".qdrz", "Data");
        Restart();
        Assert.Equal(_expectedFiles, ReadSavedFiles());
        var log = ReadLog();
        // Assert.Single fails for no match as well as for two, so each file must be reported
        // exactly once. The pattern isn't anchored: a new store whose name is the end of another
        // store's name would also match the other's message.
        Assert.All(_expectedFiles.Keys, name => Assert.Single(Regex.Matches(log, $"{name}.qdrz is damaged")));
    }

    [Fact]
    public void The_log_explains_why_a_damaged_file_has_signed_the_player_out()
    {
        // The text ends within the name of the second member. The user id before it is complete,
        // but must not count as a sign-in.
        SaveLoadManager.SaveFile("""{"UserId":"g1","Ema""", "google_data.qdrz", "Data");
        Restart();
        Assert.False(Accounts.IsSignedIn);
        Assert.Contains("google_data.qdrz is damaged", ReadLog());
    }

    [Fact]
    public void Unprotected_tokens_in_older_files_are_read_and_protected_with_the_next_save()
    {
        SaveLoadManager.SaveFile("""{"UserId":"g1","Email":"a@b.c","IdToken":"plain-1","AuthCode":""}""", "google_data.qdrz", "Data");
        Restart();
        var google = Accounts.Google;
        Assert.Equal(("g1", "plain-1", true), (google.UserId, google.IdToken, Accounts.IsSignedIn));
        // Causes the next save, which must write the token in protected form. It clears only the
        // user id: email and token are still expected below.
        google.RemoveUserId();
        Assert.DoesNotContain("plain-1", SaveLoadManager.LoadFile("google_data.qdrz", "Data"));
        // Reading the file once more proves that the protected token turns back into plain-1 and
        // that an empty code stays empty.
        Restart();
        google = Accounts.Google;
        Assert.Equal(("", "a@b.c", "plain-1", ""), (google.UserId, google.Email, google.IdToken, google.AuthCode));
    }
}
