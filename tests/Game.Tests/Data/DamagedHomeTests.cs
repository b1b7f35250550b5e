/*
 * Runs the game against a temporary home folder in which files are invalid, held open, replaced by
 * folders or missing, and checks that it starts, restores its data or says what is wrong. The
 * obstacles are put in place before the start that has to cope with them. The pilot then advances
 * the game by commands or single frames, and the asserts read the game's static classes, even
 * after a pilot has been closed. _home belongs to one test, as xUnit makes a new instance for
 * each, and Dispose removes it once the pilots are closed.
 */
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests;

public sealed class DamagedHomeTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("damaged-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private void Write(string file, string text)
    {
        // The files lie in subfolders such as files/Data, which don't exist in a new home, and
        // WriteAllText would fail without them.
        Directory.CreateDirectory(Path.GetDirectoryName($"{_home}/{file}")!);
        File.WriteAllText($"{_home}/{file}", text);
    }

    [Fact]
    public void Whatever_the_files_say_the_game_starts_with_all_that_is_good()
    {
        // Each number is at or beyond a limit. Coins and boosters have no room left for an
        // addition, and wisdom is below zero.
        Write("files/Data/player_inventory.qdrz", """{"coins":2147483647,"wisdom":-5,"boosters":{"booster_thunder":2147483647},"owedCoins":2147483647}""");
        Write("files/LevelsData/1.json", """
            {"chapterIndex":1,"subchapters":[{"subchapterIndex":1,"levels":[
            {"levelIndex":1,"completed":true},{"levelIndex":2,"completed":true},{"levelIndex":2147483647,"completed":true}]}]}
            """);
        // The second id is the largest int, so no higher one could follow it. The range check at
        // the end demands that no stored request keeps such an id.
        Write("files/Requests/requests_queue.qdrz",
            """{"requests":[{"request":"good","request_id":7},{"request":"damaged","request_id":2147483647}]}""");
        // An open handle with FileShare.None makes this file inaccessible to the game for the
        // whole test.
        using var held = File.Open($"{_home}/files/Data/zen_event_data.qdrz", FileMode.Create, FileAccess.Write, FileShare.None);
        Directory.CreateDirectory($"{_home}/files/Data/objectives.qdrz");
        Directory.CreateDirectory($"{_home}/settings.json");

        // Builds the pilot directly so that the connection is cut right after GameStart.Start,
        // before the loop below runs a frame.
        using var pilot = new Pilot(Play.Options with { Home = _home }, app =>
        {
            GameStart.Start(app);
            APIManager.Instance.webSocketManager.Trial.IsCut = true;
        });
        // Leaves the state none when the game has started. After 1200 frames without that, the
        // test fails instead of running forever.
        for (var frames = 0; GameManager.CurrentGameState == E_CurrentGameState.none; frames++)
        {
            Assert.True(frames < 1200, "The game does not start");
            pilot.Frame();
        }
        Inventory.IncreaseCoins(1000, updateUI: false, save: true);
        // Coins were at 2147483647 before the 1000 were added, so an overflow would show here as a
        // negative amount. Level 3 follows from the valid wins of levels 1 and 2.
        Assert.Equal((true, 0, true, 3), (Inventory.Coins > 1_000_000, Inventory.Wisdom, Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0,
            Progress.LastAvailableLevel));
        Assert.Contains(Requests.Stored, request => request is { request: "good", request_id: 7 });
        Assert.All(Requests.Stored, request => Assert.InRange(request.request_id, 7, 1000));
        // IOException arrives as the inner exception of the pilot's own, and IsAssignableFrom also
        // accepts its subclasses.
        Assert.IsAssignableFrom<IOException>(Assert.Throws<PilotException>(() => pilot.Do("wait 0")).InnerException);
    }

    /// <summary>It would play on as if it were offline, and never say why.</summary>
    [Fact]
    public void A_game_older_than_the_world_at_home_says_so_and_changes_nothing()
    {
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
            pilot.Do("wait for playing 20", "wait 1");
        // The first game must be closed by now, and this connection is not pooled, so that no
        // handle on the database remains for the next start and the hashes.
        using (var world = new SqliteConnection($"Data Source={_home}/server/world.db;Pooling=false"))
        {
            world.Open();
            using var command = world.CreateCommand();
            command.CommandText = "pragma user_version=1000";
            command.ExecuteNonQuery();
        }
        // The snapshot maps each path to the SHA-256 of its content. Comparing two of them finds
        // new, lost and altered files, but not empty folders.
        var before = Files();
        Assert.Contains(_home, Assert.Throws<CannotStartException>(() => GamePilot.Start(Play.Options with { Home = _home }).Dispose()).Message);
        Assert.Equal(before, Files());

        Dictionary<string, string> Files() => Directory.EnumerateFiles(_home, "*", SearchOption.AllDirectories)
            .ToDictionary(file => file, file => Convert.ToHexString(SHA256.HashData(File.ReadAllBytes(file))));
    }

    /// <summary>By a program that looks for viruses, say, or because it belongs to somebody else.</summary>
    [Fact]
    public void A_world_that_is_held_back_does_not_keep_the_game_from_starting()
    {
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
            pilot.Do("wait for playing 20", "wait 1");
        // Disposal runs in reverse order, so the file stays locked until the game has closed.
        // Reaching the dashboard in time is all that is checked.
        using (File.Open($"{_home}/server/world.db", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
            pilot.Do("wait for dashboard 20");
    }

    /// <summary>Also if the game ends while it still takes it all.</summary>
    [Fact]
    public void Who_has_lost_his_files_but_not_his_world_gets_everything_back_from_it()
    {
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
        {
            pilot.Do("wait for playing 20", "win 3", "wait 4", "give coin 777");
            Inventory.AreAdsRemoved = true;
            Profile.UpdateUsernameAndAvatar(3, "Mossy", sendToAPI: true, trackObjective: true);
            pilot.Do("restart", "wait for dashboard 20", "wait 1");
        }
        // Steps reads static state, so the sum has to be kept before another game is started.
        var steps = Steps;
        Directory.Delete($"{_home}/files", true);
        File.Delete($"{_home}/preferences.json");
        // Ends the game 0.23 seconds after the tap, while data may still be coming in.
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
            pilot.Do("wait for LoadFoundAccount 20", "wait 0.5", "tap LoadFoundAccount", "wait 0.23");
        // What follows a moment after the answer comes within fewer steps than one.
        for (var seconds = 0.1f; seconds < 1.5f; seconds += 0.1f)
            using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
                pilot.Wait(seconds);
        // The last run is left undisturbed and must complete what the short ones began, without
        // another tap.
        using (var pilot = GamePilot.Start(Play.Options with { Home = _home }))
            pilot.Do("wait for dashboard 20", "wait 1");
        Assert.Equal((777, 2, true, "Mossy", 3), (Inventory.Coins, Progress.LastAvailableLevel, Inventory.AreAdsRemoved,
            Profile.OwnName, Profile.selfPlayerProfileData.PlayerAvatarIndex));
        Assert.Equal(steps, Steps);
    }

    private static int Steps => Objectives.AllTimeObjectives.Sum(static entry => entry.progress);

    [Fact]
    public void Who_plays_without_a_disk_is_told_so_once()
    {
        // A file where a folder is needed: "disk/home" can't be created below it, so this game has
        // no place to save.
        Write("disk", "");
        using var pilot = GamePilot.Start(Play.Options with { Home = $"{_home}/disk/home" });
        // As for another language: it ends all tasks.
        pilot.Wait(0.5f);
        // The warning is awaited only after this restart, so it must appear even though the tasks
        // from before have ended.
        GameManager.Instance.RestartGame();
        pilot.Do("wait for NothingSavedScreen 15", "wait 0.5", "tap OK", "wait 1");
        Assert.Null(pilot.Sight.Find("NothingSavedScreen"));
        // Five more seconds on the dashboard give a second warning the chance to appear.
        pilot.Do("wait for dashboard 10", "wait 5");
        Assert.Null(pilot.Sight.Find("NothingSavedScreen"));
        File.Delete($"{_home}/disk");
        pilot.Do("wait 2", "restart", "wait for dashboard 15");
        Assert.Null(pilot.App.Storage.Obstacle);
    }

    [Fact]
    public void The_terms_can_be_read_also_while_nothing_can_be_saved()
    {
        // The journal can't be opened as a file if a folder has its name. Obstacle is checked
        // first, since the test would prove nothing if saving worked.
        Directory.CreateDirectory($"{_home}/journal");
        using var pilot = GamePilot.Start(Play.Options with { Home = _home });
        pilot.Wait(1);
        Assert.NotNull(pilot.App.Storage.Obstacle);
        string? page = null;
        // The answer comes through the callback while the pilot runs on. Without the wait, page
        // would still be null.
        APIManager.AskWorld(static world => world.Page("terms", "en", ""), html => page = html);
        pilot.Wait(1);
        Assert.NotNull(page);
    }

    /// <summary>The game itself needs less room than a page, and may still have that.</summary>
    /// <param name="missing">A folder that can't be made: that of the page, or of the world that writes it.</param>
    [Theory]
    [InlineData("pages")]
    [InlineData("server")]
    public void Who_opens_a_page_that_finds_no_room_reads_that_the_disk_is_full(string missing)
    {
        // An empty file takes the name of the folder, which then can't be created.
        Write(missing, "");
        using var pilot = GamePilot.Start(Play.Options with { Home = _home });
        pilot.Do("wait for GameDashboard 20", "wait 1", "open PrivacyPolicyImproved", "wait 0.5");
        Assert.IsAssignableFrom<IOException>(Assert.Throws<PilotException>(() => pilot.Do("tap Privacy policy", "wait 1")).InnerException);
        pilot.Do("wait for The disk is full, so your progress can't be saved. Please make some room. 1", "tap OK");
        // A page that can't be written must not be mistaken for a game that can't be saved.
        Assert.Null(pilot.App.Storage.Obstacle);
    }
}
