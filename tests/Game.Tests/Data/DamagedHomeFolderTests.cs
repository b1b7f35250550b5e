/*
 * Starts the game on home folders that are damaged, locked, blocked or partly deleted, and checks
 * what it keeps, restores or reports. Each test prepares the folder before the start that has to
 * cope with it, then drives a pilot and reads static state such as Inventory, Progress and
 * Requests, which is still readable after the pilot is closed. xUnit creates one instance of the
 * class per test, so each test has a folder of its own. Pilots and file handles are released
 * within the test, before Dispose deletes that folder.
 */
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests.Data;

public sealed class DamagedHomeFolderTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("damaged-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private void WriteFile(string file, string text)
    {
        // WriteAllText creates no folders, so the parent comes first. For "disk" that is the home
        // folder itself, which exists already, and CreateDirectory then does nothing.
        Directory.CreateDirectory(Path.GetDirectoryName($"{_home}/{file}")!);
        File.WriteAllText($"{_home}/{file}", text);
    }

    [Fact]
    public void With_damaged_save_files_the_game_starts_and_keeps_all_valid_data()
    {
        // The coins are at the int maximum: adding 1000 below would wrap to -2147482649 in plain
        // 32-bit arithmetic, and fail the check for more than 1,000,000. The negative wisdom has
        // to be read as 0.
        WriteFile("files/Data/player_inventory.qdrz", """{"coins":2147483647,"wisdom":-5,"boosters":{"booster_thunder":2147483647},"owedCoins":2147483647}""");
        // Levels 1 and 2 are valid wins and make level 3 available, as expected below. The win
        // with the largest int as its index must not count.
        WriteFile("files/LevelsData/1.json", """
            {"chapterIndex":1,"subchapters":[{"subchapterIndex":1,"levels":[
            {"levelIndex":1,"completed":true},{"levelIndex":2,"completed":true},{"levelIndex":2147483647,"completed":true}]}]}
            """);
        WriteFile("files/Requests/requests_queue.qdrz",
            """{"requests":[{"request":"good","request_id":7},{"request":"damaged","request_id":2147483647}]}""");
        // Stays open without sharing until the test ends, so the game can't open this file.
        // Declared before the pilot, it is released after it.
        using var lockedFile = File.Open($"{_home}/files/Data/zen_event_data.qdrz", FileMode.Create, FileAccess.Write, FileShare.None);
        // A folder in the place of a file makes opening that file fail.
        Directory.CreateDirectory($"{_home}/files/Data/objectives.qdrz");
        Directory.CreateDirectory($"{_home}/settings.json");

        using var pilot = new Pilot(TestGame.Options with { Home = _home }, app =>
        {
            GameStart.Start(app);
            APIManager.Instance.webSocketManager.Simulation.IsDisconnected = true;
        });
        // Runs single frames because Execute would throw the file error that the last line
        // expects. The limit turns a start that hangs into a failed test.
        for (var frames = 0; GameManager.CurrentGameState == E_CurrentGameState.none; frames++)
        {
            Assert.True(frames < 1200, "The game does not start");
            pilot.RunFrame();
        }
        Inventory.IncreaseCoins(1000, updateUI: false, save: true);
        Assert.Equal((true, 0, true, 3), (Inventory.Coins > 1_000_000, Inventory.Wisdom, Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0,
            Progress.LastAvailableLevel));
        Assert.Contains(Requests.Queued, request => request is { request: "good", request_id: 7 });
        Assert.All(Requests.Queued, request => Assert.InRange(request.request_id, 7, 1000));
        // The game plays on, but the file errors aren't swallowed: the pilot throws them at its
        // next command, even if that waits for nothing.
        Assert.IsAssignableFrom<IOException>(Assert.Throws<PilotException>(() => pilot.Execute("wait 0")).InnerException);
    }

    /// <summary>If the game started, it would run without its built-in server, as if it were offline, and not tell the player why.</summary>
    [Fact]
    public void The_game_refuses_to_start_on_server_data_of_a_newer_version_and_changes_no_files()
    {
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
            pilot.Execute("wait for playing 20", "wait 1");
        // Without Pooling=false, the pool would keep the database open after Dispose, which can
        // block reading the file below and deleting the folder.
        using (var world = new SqliteConnection($"Data Source={_home}/server/world.db;Pooling=false"))
        {
            world.Open();
            using var command = world.CreateCommand();
            command.CommandText = "pragma user_version=1000";
            command.ExecuteNonQuery();
        }
        // Taken after the version has been changed, so that only the refused start can make a
        // difference. Paths and hashes together reveal added, deleted and changed files.
        var before = Files();
        // Dispose matters only if the game starts against expectation: it is closed then, and the
        // missing exception fails the test.
        Assert.Contains(_home, Assert.Throws<CannotStartException>(() => GamePilot.Start(TestGame.Options with { Home = _home }).Dispose()).Message);
        Assert.Equal(before, Files());

        Dictionary<string, string> Files() => Directory.EnumerateFiles(_home, "*", SearchOption.AllDirectories)
            .ToDictionary(file => file, file => Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(file))));
    }

    /// <summary>The database may be locked by a virus scanner, or belong to another user, for example.</summary>
    [Fact]
    public void The_game_starts_although_the_database_of_the_built_in_server_is_locked()
    {
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
            pilot.Execute("wait for playing 20", "wait 1");
        // The first run has created the database. The lock is taken before the second start and
        // released only after that game has closed. There is no assert: any exception fails the
        // test.
        using (File.Open($"{_home}/server/world.db", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
            pilot.Execute("wait for dashboard 20");
    }

    /// <summary>The files are restored even if the game is closed several times in the meantime.</summary>
    [Fact]
    public void Lost_save_files_are_restored_from_the_built_in_server()
    {
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
        {
            pilot.Execute("wait for playing 20", "win 3", "wait 4", "give coin 777");
            Inventory.AreAdsRemoved = true;
            Profile.UpdateUsernameAndAvatar(3, "Mossy", sendToAPI: true, trackObjective: true);
            pilot.Execute("restart", "wait for dashboard 20", "wait 1");
        }
        // Read before the next start replaces the static state of the game that has just closed.
        var progress = ObjectiveProgress;
        // The server folder with world.db stays, and is what the data must come back from.
        Directory.Delete($"{_home}/files", true);
        File.Delete($"{_home}/preferences.json");
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
            pilot.Execute("wait for LoadFoundAccount 20", "wait 0.5", "tap LoadFoundAccount", "wait 0.23");
        // Some data arrives a moment after the response. End the game after slightly different times, so that one of the runs ends in between.
        for (var seconds = 0.1f; seconds < 1.5f; seconds += 0.1f)
            using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
                pilot.Wait(seconds);
        // Only this run gets the time to finish. Nobody taps LoadFoundAccount again, so an
        // interrupted restoration has to go on by itself.
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = _home }))
            pilot.Execute("wait for dashboard 20", "wait 1");
        // Exactly 777 coins also shows that the repeated starts have not added the restored coins
        // twice.
        Assert.Equal((777, 2, true, "Mossy", 3), (Inventory.Coins, Progress.LastAvailableLevel, Inventory.AreAdsRemoved,
            Profile.DisplayName, Profile.selfPlayerProfileData.PlayerAvatarIndex));
        Assert.Equal(progress, ObjectiveProgress);
    }

    private static int ObjectiveProgress => Objectives.AllTimeObjectives.Sum(static entry => entry.progress);

    [Fact]
    public void The_warning_that_nothing_can_be_saved_appears_only_once()
    {
        // An empty file called "disk" stands where the parent folder of the home would have to be,
        // so the home can't be created.
        WriteFile("disk", "");
        using var pilot = GamePilot.Start(TestGame.Options with { Home = $"{_home}/disk/home" });
        // Restart the game as a change of the language does. This ends all tasks.
        pilot.Wait(0.5f);
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for NothingSavedScreen 15", "wait 0.5", "tap OK", "wait 1");
        Assert.Null(pilot.Screen.Find("NothingSavedScreen"));
        pilot.Execute("wait for dashboard 10", "wait 5");
        Assert.Null(pilot.Screen.Find("NothingSavedScreen"));
        // With the file gone the home can be created, and after the restart the save error has to
        // be cleared.
        File.Delete($"{_home}/disk");
        pilot.Execute("wait 2", "restart", "wait for dashboard 15");
        Assert.Null(pilot.App.Storage.SaveError);
    }

    [Fact]
    public void The_terms_of_service_can_be_read_while_nothing_can_be_saved()
    {
        // A folder called "journal" blocks the game's file of that name. The assert on SaveError
        // makes sure that this really prevents saving.
        Directory.CreateDirectory($"{_home}/journal");
        using var pilot = GamePilot.Start(TestGame.Options with { Home = _home });
        pilot.Wait(1);
        Assert.NotNull(pilot.App.Storage.SaveError);
        string? page = null;
        // The page is handed to the callback in a later frame, so it stays null until the pilot
        // has run on.
        APIManager.QueryBuiltInServer(static world => world.RenderPage("terms", "en", ""), html => page = html);
        pilot.Wait(1);
        Assert.NotNull(page);
    }

    /// <summary>A web page needs more space than the game's own files, so the game may still be able to save.</summary>
    /// <param name="blockedFolder">Folder that can't be created: either that of the pages, or that of the built-in server, which writes them.</param>
    [Theory]
    [InlineData("pages")]
    [InlineData("server")]
    public void A_message_says_that_the_disk_is_full_if_a_page_cannot_be_written(string blockedFolder)
    {
        WriteFile(blockedFolder, "");
        using var pilot = GamePilot.Start(TestGame.Options with { Home = _home });
        pilot.Execute("wait for GameDashboard 20", "wait 1", "open PrivacyPolicyImproved", "wait 0.5");
        Assert.IsAssignableFrom<IOException>(Assert.Throws<PilotException>(() => pilot.Execute("tap Privacy policy", "wait 1")).InnerException);
        // The final 1 is the time limit, and the text before it is the whole message. It also
        // shows that the pilot can go on after the exception.
        pilot.Execute("wait for The disk is full, so your progress can't be saved. Please make some room. 1", "tap OK");
        // Only the page has failed: saving the game's own files must not count as broken.
        Assert.Null(pilot.App.Storage.SaveError);
    }
}
