/*
 * Checks how progress is won, saved in one JSON file per chapter, merged with levels from the
 * server and resumed after an interruption. The tests call the static Progress directly, or pass
 * server messages to APIManager.MessageReceivedHandler and then run frames, because levels from
 * the server are applied over time. The pilot is created first, as its App provides the tasks and
 * files. Restart followed by Load shows what was really saved, since the state then has to come
 * from the files.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Data;

public sealed class ProgressTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(_ => { });

    public void Dispose() => _pilot.Dispose();

    private void Load()
    {
        // Callers read the progress without running a frame, so the task has to finish within Run.
        // The level to play is selected afterwards because it depends on the loaded progress.
        _pilot.App.Tasks.Run(Progress.LoadPlayerProgress());
        Progress.UpdateCurrentlyPlayingLevel();
    }

    private void ReachLevel(int level)
    {
        // Passes on a win of the level before, so ReachLevel(60) sends level 59 with 3 stars. This
        // fills in the earlier levels but gives no rewards. Level 1 would need a win of level 0,
        // so callers must not ask for it.
        _pilot.App.Tasks.Run(Progress.C_UpdatePlayerProgress([new LevelInfo(level - 1, 3, 100)]));
        WaitForLevel(level);
    }

    /// <summary>The levels from the server are applied over several frames, one for each chapter.</summary>
    private void WaitForLevel(int lastAvailableLevel)
    {
        // 1300 frames are enough for the 1251 chapters up to level 100000. Reaching the limit is
        // no failure here; the asserts of the caller notice it.
        for (var frames = 0; frames < 1300 && Progress.LastAvailableLevel != lastAvailableLevel; frames++)
            _pilot.RunFrame();
    }

    /// <summary>
    /// 1530 is the score that the chapter file shows. The 0 after the time is the number of golden
    /// tiles, for which the tournament test passes 6.
    /// </summary>
    private static void Win(int level, int stars = 3, float time = 42.5f, bool isReplay = false) =>
        Progress.SetCurrentLevelScore(level, 60, stars, 1530, time, 0, isReplay, E_RewardType.none, 0);

    [Theory]
    [InlineData(2, 30)]
    [InlineData(18, 50)]
    [InlineData(87, 90)]
    public void Preparing_the_tile_pool_twice_creates_the_tiles_for_the_next_level_only_once(int level, int tiles)
    {
        ReachLevel(level);
        for (var starts = 0; starts < 2; starts++)
        {
            // The tiles are ready only after some time, hence the wait. The second call must find
            // them and add none, or the count would exceed the expected one.
            TilePool.Instance.PopulateForLevel(Progress.LastAvailableLevel);
            _pilot.Wait(3);
        }
        Assert.Equal(tiles, TilePool.Instance.AvailableObjects.Count);
    }

    [Fact]
    public void Winning_the_very_last_level_pays_its_subchapter_reward_only_once()
    {
        ReachLevel(LevelNumbering.MAX_LEVEL);
        for (var times = 0; times < 2; times++)
        {
            Win(LevelNumbering.MAX_LEVEL, isReplay: times > 0);
            _pilot.RunFrame();
            // Checked after both wins: the first must pay the amount, and the replay must leave it
            // as it is.
            Assert.Equal(LevelsDatabase.GetSubchapterReward(1251, 5)!.amount, Inventory.Inventory.owedCoins);
        }
    }

    /// <summary>"1:1+2" is the file 1.json, with level 1 won and level 2 only reached. "hollow" is a chapter that contains no levels.</summary>
    [Theory]
    [InlineData("", 1, "1")]
    [InlineData("1:1+", 2, "1")]
    [InlineData("1:1+2", 2, "1")]
    [InlineData("1:12+", 13, "1 2")]
    [InlineData("10:641+ 2:13+ 1:12+", 642, "1 2 10")]
    [InlineData("2:13+ 3:damaged 1:12+", 14, "1 2")]
    [InlineData("2:13+ 3:empty 1:12+", 14, "1 2")]
    [InlineData("2:13+ 3:hollow copy:81+ 1:12+", 14, "1 2")]
    [InlineData("1251:100000+", 100000, "1251")]
    public void Progress_is_restored_from_the_last_intact_chapter_file(string files, int nextLevel, string chapters)
    {
        // "10:641+" becomes 10.json with a win of level 641. "copy" gives a file whose name is no
        // chapter number. Some cases write later chapters first, so the order of writing must not
        // matter.
        foreach (var (name, levels) in files.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(file => (file.Split(':')[0], file.Split(':')[1])))
            SaveLoadManager.SaveFile(levels switch
            {
                "damaged" => "{\"chapterIndex\":3,\"subch",
                "empty" => "{}",
                "hollow" => "{\"chapterIndex\":3,\"subchapters\":[{\"subchapterIndex\":1}]}",
                _ => Chapter(levels),
            }, name + ".json", "LevelsData");
        Load();
        // With 3.json damaged, chapter 2 counts: its win of level 13 makes 14 the next level.
        // After a win of level 12, the last of chapter 1, chapter 2 is added although it has no
        // file.
        Assert.Equal((nextLevel, nextLevel, LevelNumbering.GetChapterOfLevel(nextLevel), LevelNumbering.GetSubchapterOfLevel(nextLevel)),
            (Progress.LastAvailableLevel, Progress.CurrentlyPlayingLevel, Progress.CurrentChapter, Progress.CurrentSubchapter));
        Assert.Equal(chapters, string.Join(' ', Progress.chaptersStatus.Select(chapter => chapter.chapterIndex)));

        static string Chapter(string levels)
        {
            var won = int.Parse(levels.Split('+')[0]);
            var reached = levels.Split('+')[1];
            // The reached level is written before the won one and without "completed", so neither
            // its position nor its presence may make it count as won.
            var records = (reached.Length > 0 ? $"{{\"levelIndex\":{reached}}}," : "") + $"{{\"levelIndex\":{won},\"completed\":true}}";
            return $$"""{"chapterIndex":{{LevelNumbering.GetChapterOfLevel(won)}},"subchapters":[{"subchapterIndex":{{LevelNumbering.GetSubchapterOfLevel(won)}},"levels":[{{records}}]}]}""";
        }
    }

    [Theory]
    [InlineData(1, 1, false, 2, 2, "1 25")]
    [InlineData(12, 12, false, 13, 13, "1 25")]
    [InlineData(39, 39, false, 40, 40, "1 25")]
    [InlineData(41, 38, true, 39, 41, "0 0")]
    [InlineData(41, 40, true, 41, 41, "0 0")]
    [InlineData(100000, 100000, false, 100000, 100000, "1 25")]
    public void A_win_selects_the_next_level_and_only_a_first_win_gives_rewards(int reachedLevel, int level, bool isReplay, int next, int last, string rewards)
    {
        // A new game is at level 1 already, and ReachLevel can't be used for it.
        if (reachedLevel > 1)
            ReachLevel(reachedLevel);
        Progress.CurrentlyPlayingLevel = level;
        Win(level, isReplay: isReplay);
        // A replay of level 38 with 41 reached selects 39 and leaves 41 available. After level
        // 100000 there is no next one, so both stay.
        Assert.Equal((next, last, level, isReplay),
            (Progress.CurrentlyPlayingLevel, Progress.LastAvailableLevel, Progress.JustCompletedLevel, Progress.DidReplayLevel));
        Assert.Equal(rewards, $"{Inventory.Wisdom} {Inventory.PiggybankCoins}");
        Assert.Equal($"level_complete type=normal level={level} stars=3", Requests.LastQueued);
        _pilot.Restart();
        Load();
        // The selection isn't kept over a restart: after the replay of 38, the game continues with
        // 41, not 39.
        Assert.Equal((last, last, true), (Progress.CurrentlyPlayingLevel, Progress.LastAvailableLevel, Progress.FindLevelStatus(level)!.completed));
    }

    [Fact]
    public void Chapter_files_keep_their_JSON_format()
    {
        Load();
        Win(1);
        // Compares the whole text, so names, order and number format all matter for files already
        // saved. Level 2 is available but not in the file; loading derives it from the win of
        // level 1.
        Assert.Equal("""
            {"chapterIndex":1,"subchapters":[{"subchapterIndex":1,"levels":[{"levelIndex":1,"numberOfStars":3,"totalTime":42.5,"score":1530,"completed":true,"isLocked":false}]}]}
            """, SaveLoadManager.LoadFile("1.json", "LevelsData"));
    }

    [Fact]
    public void Replaying_a_level_keeps_the_best_stars_and_time()
    {
        Load();
        Win(1, stars: 2, time: 50);
        Win(1, stars: 3, time: 60, isReplay: true);
        Win(1, stars: 1, time: 40, isReplay: true);
        var best = Progress.FindLevelStatus(1)!;
        // Stars and time are kept separately: the 3 stars come from the second win, the 40 seconds
        // from the third.
        Assert.Equal((3, 40, 1530, true), (best.numberOfStars, best.totalTime, best.score, best.completed));
    }

    [Fact]
    public void A_chapter_is_finished_with_its_last_level()
    {
        Load();
        for (var level = 1; level <= 12; level++)
        {
            Assert.False(PlayerProgressSO.IsChapterCompletelyFinished(Progress.chaptersStatus[0]));
            Win(level);
        }
        Assert.True(PlayerProgressSO.IsChapterCompletelyFinished(Progress.chaptersStatus[0]));
        // Level 13 is current now, the first of chapter 2, while the previous position is the last
        // subchapter of chapter 1.
        Assert.Equal((1, 3, 2, 1), (Progress.previousChapter, Progress.previousSubchapter, Progress.CurrentChapter, Progress.CurrentSubchapter));
        Assert.False(Progress.IsCurrentLevelCompleted());
    }

    /// <summary>Levels are written as "level:stars", both those from the server and the expected ones. -1 stars: not won yet.</summary>
    [Theory]
    [InlineData(41, "40:1", 41, "")]
    [InlineData(12, "1:2 3:1 40:3", 41, "1:2 2:0 3:1 39:0 40:3 41:-1")]
    [InlineData(60, "1:2", 2, "1:2 2:-1")]
    [InlineData(60, "", 1, "1:-1")]
    [InlineData(60, "0:1", 1, "1:-1")]
    [InlineData(9, "2000000000:1", 100000, "99999:0 100000:0")]
    public void Levels_from_the_server_replace_local_progress(int reachedLevel, string serverLevels, int nextLevel, string expectedLevels)
    {
        ReachLevel(reachedLevel);
        Progress.Streak = 4;
        // The streak and this saved level are there to be lost: the level if the server changes
        // the next level, the streak if the server knows of no win.
        Progress.SaveCurrentLevelState(new LevelStructure { levelIndex = reachedLevel, tilesAmount = 9 });
        // "3:1" becomes level 3 with 1 star. The highest level from the server decides: 40 makes
        // 41 available, gaps such as level 2 get 0 stars, and 2000000000 is limited to 100000.
        APIManager.MessageReceivedHandler($$"""{"response":"user_reload","levels":[{{string.Join(',',
            serverLevels.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(level => $$"""{"level":{{level.Split(':')[0]}},"stars":"{{level.Split(':')[1]}}","points":7}"""))}}]}""");
        WaitForLevel(nextLevel);
        foreach (var level in expectedLevels.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Assert.Equal(level, $"{level.Split(':')[0]}:{Progress.FindLevelStatus(int.Parse(level.Split(':')[0]))?.numberOfStars}");
        Assert.Equal((nextLevel == reachedLevel, nextLevel == 1 ? 0 : 4), (Progress.LoadCurrentLevelState() is not null, Progress.Streak));
        _pilot.Restart();
        Load();
        Assert.Equal((nextLevel, nextLevel == reachedLevel), (Progress.LastAvailableLevel, Progress.CheckIfLevelIsInProgress()));
        // One file for each chapter up to the current one. A file left from a higher chapter would
        // bring the replaced progress back at the next start.
        Assert.Equal(Progress.CurrentChapter, _pilot.App.Files.List("LevelsData").Count);
    }

    [Fact]
    public void Stars_won_on_another_computer_are_merged_with_local_ones()
    {
        ReachLevel(3);
        Progress.UpdatePlayerProgress([new LevelInfo(1, 2, 0), new LevelInfo(2, 1, 0)]);
        _pilot.RunFrame();
        // ReachLevel(3) gave level 2 three stars and level 1 none. The better number wins for each
        // level: 2 from the server for level 1, and the local 3 for level 2.
        Assert.Equal([(1, 2), (2, 3)], Progress.WonLevels);

        // The request says how many levels and stars are known here, so that the server can leave them out.
        var socket = TestSocket.Start();
        APIManager.MessageReceivedHandler("""{"response":"user_auth"}""");
        APIManager.RequestUserReloadIfItIsNotInTheQueue();
        _pilot.RunFrame();
        // Two levels are won with 2 + 3 = 5 stars.
        Assert.Contains("\"request\":\"user_reload\",\"levels\":\"2\",\"stars\":\"5\"", socket.SentMessages.Single());
    }

    [Fact]
    public void Outdated_levels_from_the_server_do_not_undo_a_win_that_is_still_being_sent()
    {
        ReachLevel(60);
        Win(60);
        const string outdatedResponse = """{"response":"user_reload","levels":[{"level":59}]}""";
        APIManager.MessageReceivedHandler(outdatedResponse);
        // In the loading screen, levels are stored for later instead of being applied. The
        // outdated response has to be ignored on this path too.
        Progress.IsInLoadingScreen = true;
        APIManager.MessageReceivedHandler(outdatedResponse);
        _pilot.Wait(1);
        Assert.Equal((61, false), (Progress.LastAvailableLevel, Progress.UpdatePlayerProgressOnLoadingScreen));

        // Removes the report of the win, as if the server had confirmed it. From now on the same
        // response is accepted and stored, and the one without levels must not replace it.
        APIManager.DequeueRequest(1);
        APIManager.MessageReceivedHandler(outdatedResponse);
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        _pilot.Wait(1);
        Assert.Equal((61, true, 1),
            (Progress.LastAvailableLevel, Progress.UpdatePlayerProgressOnLoadingScreen, Progress.LevelsInfoToBeUpdatedOnLoadingScreen!.levels.Count));
    }

    [Fact]
    public void Levels_of_an_account_are_not_given_to_the_next_one_if_the_game_restarts_while_loading()
    {
        Progress.IsInLoadingScreen = true;
        APIManager.MessageReceivedHandler("""{"response":"user_reload","levels":[{"level":60}]}""");
        Assert.True(_pilot.WaitFor(static () => Progress.UpdatePlayerProgressOnLoadingScreen, 1));
        // The levels are waiting to be applied at this moment. They must go with the rest of the
        // data, or the next account would get level 60.
        DataManager.Instance.DeleteAllLocalData();
        Load();
        Assert.Equal((false, null), (Progress.UpdatePlayerProgressOnLoadingScreen, Progress.LevelsInfoToBeUpdatedOnLoadingScreen));
    }

    [Fact]
    public void A_level_won_while_levels_from_the_server_are_being_applied_still_counts()
    {
        ReachLevel(60);
        Progress.UpdatePlayerProgress([new LevelInfo(500, 3, 0)]);
        Win(60);
        // No frame has run since the update began, so the win is still pending. In the end it
        // decides: 61 is available, not 501.
        Assert.Equal(60, Progress.LastAvailableLevel);
        _pilot.Wait(1);
        Assert.Equal((61, 61, 60), (Progress.LastAvailableLevel, Progress.CurrentlyPlayingLevel, Progress.JustCompletedLevel));
    }

    /// <summary>Whether the golden tiles of a win count is known only after a response from the server, and the game may end before that.</summary>
    [Theory]
    [InlineData("answers", " golden_tiles_collected=6")]
    [InlineData("answers during another check", " golden_tiles_collected=6")]
    [InlineData("is silent", "")]
    [InlineData("can't be reached", "")]
    [InlineData("does not answer before a restart", " golden_tiles_collected=6")]
    public void A_tournament_win_is_reported_to_the_server_exactly_once(string server, string goldenTilesReport)
    {
        ReachLevel(61);
        TestSocket? socket = null;
        if (server != "can't be reached")
        {
            socket = TestSocket.Start();
            APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
            _pilot.Wait(1);
        }
        // Started 100 seconds ago and ends in 5000. The assert below ensures that the win really
        // falls into the tournament.
        Assert.True(Base.JsonData.TryParse("""{"tournament_starts":-100,"tournament_ends":5000,"event_length":5100}""", out var tournament));
        GoldenTileTournament.SetServerTournamentData(tournament, false);
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        Assert.True(Tournaments.IsTournamentActiveAndCurrentLevelParticipates);

        Progress.SetCurrentLevelScore(61, 60, 3, 0, 9, 6, false, E_RewardType.none, 0);
        // The level counts at once, but its report is held back until it is known whether the
        // golden tiles count.
        Assert.Equal((62, 0), (Progress.LastAvailableLevel, Requests.Queued.Count));
        // An outdated response arrives while the report is held back. It must not take the win
        // away, although the queue is empty.
        APIManager.MessageReceivedHandler("""{"response":"user_reload","levels":[{"level":60}]}""");
        _pilot.Wait(0.5f);
        if (server == "answers during another check")
        {
            // Starts another check, so that more than one "hello" may be waiting. Each is answered
            // with its own id.
            APIManager.InternetChecker();
            _pilot.Wait(0.1f);
        }
        if (server.StartsWith("answers", StringComparison.Ordinal))
            foreach (var request in socket!.SentMessages.ToArray())
                if (Base.JsonData.TryParse(request, out var requestData) && requestData["request"].Text == "hello")
                    socket.Push($$"""{"response":"hello","request_id":{{requestData["request_id"].Text}}}""");
        if (server == "does not answer before a restart")
            _pilot.Restart();
        // Long enough for a silent server to be given up, after which the win is reported without
        // golden tiles.
        _pilot.Wait(12);
        Load();
        // The second Load must not queue the report again.
        Load();
        Assert.Equal((62, "level_complete type=normal level=61 stars=3" + goldenTilesReport), (Progress.LastAvailableLevel, Requests.LastQueued));
        Assert.Single(Requests.Queued);
    }

    [Fact]
    public void The_time_limit_of_an_interrupted_level_does_not_pass_to_a_level_from_the_server()
    {
        ReachLevel(57);
        // The remaining seconds make the saved level a timer challenge, which is checked before
        // the server moves the player on to level 61.
        Progress.SaveCurrentLevelState(new LevelStructure { levelIndex = 57, tilesAmount = 3, remainingSeconds = 40 });
        Progress.UpdateCurrentlyPlayingLevel();
        Assert.True(Progress.IsCurrentLevelTimerChallenge);
        ReachLevel(61);
        Progress.UpdateCurrentlyPlayingLevel();
        Assert.Equal((61, false), (Progress.CurrentlyPlayingLevel, Progress.IsCurrentLevelTimerChallenge));
    }

    [Fact]
    public void From_level_40_on_about_one_in_ten_levels_is_a_timer_challenge()
    {
        // ChangeLastAvailableLevel draws anew each time, so 1000 calls give a share. About 100 are
        // expected from level 40 on, and the range allows for chance.
        int Challenges(int level) => Enumerable.Range(0, 1000).Count(_ =>
        {
            Progress.CurrentlyPlayingLevel = level;
            Progress.ChangeLastAvailableLevel();
            return Progress.IsCurrentLevelTimerChallenge;
        });
        Assert.Equal(0, Challenges(39));
        Assert.InRange(Challenges(40), 70, 130);
    }

    [Theory]
    [InlineData(57, 57, 3, true)]
    [InlineData(57, 58, 3, false)]
    [InlineData(57, 57, 0, false)]
    public void A_saved_level_is_resumed_only_if_it_is_unfinished_and_selected_again(int savedLevel, int selectedLevel, int tileCount, bool isResumed)
    {
        Progress.SaveCurrentLevelState(new LevelStructure { levelIndex = savedLevel, tilesAmount = tileCount });
        Progress.CurrentlyPlayingLevel = selectedLevel;
        Assert.Equal(isResumed, Progress.CheckIfLevelIsInProgress());
        // The file of a level that isn't resumed must be gone after the check, so that it can't
        // come back later.
        Assert.Equal(isResumed, SaveLoadManager.FileExists("CurrentLevelStatus.json", ""));
    }

    [Fact]
    public void A_lost_level_resets_the_streak_when_the_streak_is_next_read()
    {
        var reportedStreaks = new List<int>();
        PlayerProgressSO.StreakChanged.Add(reportedStreaks.Add);
        Progress.OnStreakTriggered();
        Progress.OnStreakTriggered();
        Progress.MarkStreakToPossibleZero();
        Progress.RemovePossibleZeroStreakMark();
        Assert.Equal(2, Progress.GetStreak());
        Progress.MarkStreakToPossibleZero();
        // The first read turns the marked streak into 0 and reports it. The second finds 0 and
        // reports nothing, so the list ends with a single 0.
        Assert.Equal((0, 0), (Progress.GetStreak(), Progress.GetStreak()));
        Assert.Equal([1, 2, 0], reportedStreaks);
    }
}
