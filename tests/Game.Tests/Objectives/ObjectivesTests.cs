/*
 * Checks the objectives without their screen: the local ladders of parts, progress, saving, server
 * responses, claims and the end of the week. Progress enters through ObjectivesRegistry or
 * IncreaseObjectiveCounter, while UpdateObjectivesData replaces the lists with those of a
 * response. Most results are read from the objective lists and the exclamation marks. Files are
 * written only at the end of a frame, so a test that restarts the game to check saved data may
 * have to run a frame first.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.PlayerObjectives;

public class ObjectivesTests : StoreTest
{
    /// <summary>All unclaimed parts of an objective as "progress/goal", with "!" if the goal is reached.</summary>
    private static string GetParts(E_ObjectiveType type) => string.Join(' ', Objectives.AllTimeUnclaimedObjectives
        .Where(entry => entry.objectiveType == type).Select(entry => $"{entry.progress}/{entry.goal}{(entry.completed ? "!" : "")}"));

    [Fact]
    public void A_new_player_starts_with_the_first_part_of_every_objective()
    {
        // The order is checked too, since the types are joined in the order of the list.
        var all = Objectives.AllTimeUnclaimedObjectives;
        Assert.Equal("secure_your_account complete_levels match_tiles change_your_portrait change_your_username join_a_club lets_chat " +
            "use_magic_wand view_a_profile use_shuffle use_undo complete_daily_challenges help_club_members request_help claim_daily_gift " +
            "complete_country match_golden_tiles play_golden_tile_tournament get_zen claim_reward_in_zen_event complete_zen_event_time " +
            "change_full_month_daily_challenges change_your_tileset rank_1st_golden_tile_tournament",
            string.Join(' ', all.Select(entry => entry.objectiveType)));
        // Each entry starts with no progress in part 1, neither completed nor claimed, and with
        // week 0, as it belongs to no week.
        Assert.All(all, entry => Assert.Equal((0, 1, false, false, 0), (entry.progress, entry.part, entry.completed, entry.claimed, entry.week)));
        Assert.Equal("0/68", GetParts(E_ObjectiveType.complete_country));
    }

    /// <summary>The sums over all parts reveal any wrong number.</summary>
    [Theory]
    [InlineData(E_ObjectiveType.complete_levels, 14, 194440, "coin 2475")]
    [InlineData(E_ObjectiveType.match_tiles, 9, 14370000, "coin 1350")]
    [InlineData(E_ObjectiveType.use_magic_wand, 12, 43939, "coin 3020")]
    [InlineData(E_ObjectiveType.use_shuffle, 12, 43939, "coin 1600, thunder 130")]
    [InlineData(E_ObjectiveType.use_undo, 12, 43939, "coin 3910")]
    [InlineData(E_ObjectiveType.complete_daily_challenges, 9, 4438, "magic_wand 20, coin 1100")]
    [InlineData(E_ObjectiveType.help_club_members, 11, 19393, "coin 180, thunder 65")]
    [InlineData(E_ObjectiveType.request_help, 11, 19393, "shuffle 2, coin 525, magic_wand 4, undo 3, thunder 13, zen_silver 5")]
    [InlineData(E_ObjectiveType.claim_daily_gift, 12, 7188, "magic_wand 2, coin 100, thunder 84")]
    [InlineData(E_ObjectiveType.match_golden_tiles, 12, 169100, "thunder 280")]
    [InlineData(E_ObjectiveType.claim_reward_in_zen_event, 10, 2693, "thunder 3, zen_silver 333")]
    [InlineData(E_ObjectiveType.complete_zen_event_time, 7, 439, "zen_silver 10, coin 11600")]
    [InlineData(E_ObjectiveType.use_boosters, 0, 0, "")]
    public void The_parts_of_every_objective_have_the_expected_goals_and_rewards(E_ObjectiveType type, int parts, int goals, string rewards)
    {
        // Asking for 20 parts goes beyond the longest ladder, which has 14. Parts that don't exist
        // give null and are dropped by OfType, and the next check then makes sure that the numbers
        // run from 1 without a gap.
        var ladder = Enumerable.Range(1, 20).Select(part => ObjectivesLocalDatabase.GetObjective(type, part)).OfType<ObjectiveData>().ToList();
        Assert.Equal(Enumerable.Range(1, parts), ladder.Select(entry => entry.part));
        Assert.Equal(goals, ladder.Sum(entry => entry.goal));
        // Groups keep the order in which their reward first occurs, so the text also shows which
        // kind of reward comes first in the ladder.
        Assert.Equal(rewards, string.Join(", ",
            ladder.GroupBy(entry => entry.rewardType, (reward, some) => $"{reward} {some.Sum(entry => entry.rewardAmount)}")));
    }

    /// <summary>
    /// Progress beyond a goal stays with the finished part: 7 gives 7/5, and the next part starts
    /// at 0, not 2. A following 1 counts only for the new part. The single part of lets_chat stays
    /// at 1/1 whatever follows. Types without local parts ignore the increase and show no mark.
    /// </summary>
    [Theory]
    [InlineData(E_ObjectiveType.complete_levels, "4", "4/5", false)]
    [InlineData(E_ObjectiveType.complete_levels, "4 1", "5/5! 0/10", true)]
    [InlineData(E_ObjectiveType.complete_levels, "7 1", "7/5! 1/10", true)]
    [InlineData(E_ObjectiveType.lets_chat, "1 1 5", "1/1!", true)]
    [InlineData(E_ObjectiveType.use_boosters, "3", "", false)]
    [InlineData(E_ObjectiveType.complete_zen_event, "1", "", false)]
    public void Reaching_the_goal_of_an_objective_starts_its_next_part(E_ObjectiveType type, string amounts, string expected, bool hasMark)
    {
        foreach (var amount in amounts.Split(' '))
            Objectives.IncreaseObjectiveCounter(type, int.Parse(amount), save: true);
        Assert.Equal(expected, GetParts(type));
        Assert.Equal((hasMark, hasMark), (Objectives.MustShowAllTimeExclamationMark, Objectives.MustShowDashboardButtonExclamationMark));
    }

    [Fact]
    public void Levels_tiles_and_boosters_each_count_towards_their_own_objectives()
    {
        // The tiles add up to 120 + 30 + 3 = 153. For complete_country, only level 81 counts, in
        // the part with 80 levels. Level 5 comes before the first part, which starts at level 13,
        // and level 10001 adds to neither.
        ObjectivesRegistry.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(chapter: 3, level: 81, totalAmountOfTiles: 120);
        ObjectivesRegistry.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(chapter: 1, level: 5, totalAmountOfTiles: 30);
        ObjectivesRegistry.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(chapter: 127, level: 10001, totalAmountOfTiles: 3);
        ObjectivesRegistry.IncreaseBoosterUsed(E_BoosterName.undo);
        ObjectivesRegistry.IncreaseBoosterUsed(E_BoosterName.thunder);
        // One call counts two tiles, a matched pair, hence 2/10.
        ObjectivesRegistry.IncreaseGoldenTilesCounter();
        Assert.Equal(("3/5", "153/900", "0/68 1/80", "1/1! 0/3", "2/10"), (GetParts(E_ObjectiveType.complete_levels), GetParts(E_ObjectiveType.match_tiles),
            GetParts(E_ObjectiveType.complete_country), GetParts(E_ObjectiveType.use_undo), GetParts(E_ObjectiveType.match_golden_tiles)));
    }

    /// <summary>Levels that are known to be won needn't be won again, and every chapter can still be completed.</summary>
    [Theory]
    [InlineData(12, "0/68", false)]
    [InlineData(14, "1/68", false)]
    [InlineData(81, "68/68! 0/80", true)]
    [InlineData(300, "68/68! 80/80! 80/80! 59/80", true)]
    public void Levels_already_won_count_again_after_the_objectives_file_was_damaged(int lastAvailableLevel, string chapters, bool hasMark)
    {
        // All levels below the last available one are won. The parts cover levels 13 to 80, 81 to
        // 160, 161 to 240 and so on, so 14 gives one won level, and 300 gives three full parts and
        // 299 - 240 = 59 levels of the fourth.
        Progress.LastAvailableLevel = lastAvailableLevel;
        Progress.CurrentChapter = LevelNumbering.GetChapterOfLevel(lastAvailableLevel);
        // The profile remembers that the name was changed, so this objective can be restored as
        // well, although its own record is lost.
        Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        // The text breaks off in the middle of the JSON, so it can't be parsed and the progress
        // must be rebuilt from other data.
        SaveLoadManager.SaveFile("{\"allTimeObjectives\":[{", WeeklyObjectivesSO.OBJECTIVES_FILE_NAME, "Data");
        Pilot.App.Tasks.Run(Objectives.LoadObjectivesData());
        Pilot.Wait(0.1f);
        Assert.Equal(chapters, GetParts(E_ObjectiveType.complete_country));
        Assert.Equal("1/1!", GetParts(E_ObjectiveType.change_your_username));
        Assert.Equal(hasMark, GetParts(E_ObjectiveType.complete_country).Contains('!'));
    }

    /// <summary>The player has finished all earlier objectives, so the saved list is empty.</summary>
    [Fact]
    public void An_objective_added_by_a_new_version_starts_only_once_for_existing_players()
    {
        // The file looks as if it was saved when the newest type didn't exist yet: its newestKind
        // is one lower. This number tells a new objective from one that was finished and removed,
        // which an empty list alone can't.
        SaveLoadManager.SaveFile($$"""{"allTimeObjectives":[],"newestKind":{{ObjectivesLocalDatabase.NewestType - 1:D}}}""",
            WeeklyObjectivesSO.OBJECTIVES_FILE_NAME, "Data");
        Restart();
        Assert.Equal(ObjectivesLocalDatabase.NewestType, Objectives.AllTimeUnclaimedObjectives.Single().objectiveType);
        // The server's empty list removes the new objective again. After saving and another
        // restart it must not return, because the file now knows the newest type.
        Objectives.UpdateObjectivesData(Parse("""{"alltime":[],"weekly":[]}"""));
        ObjectivesRegistry.SaveObjectivesData();
        Pilot.RunFrame();
        Restart();
        Assert.Empty(Objectives.AllTimeUnclaimedObjectives);
    }

    [Fact]
    public void Objective_progress_is_saved_at_the_end_of_the_frame_and_survives_a_restart()
    {
        var file = $"{Pilot.App.Storage.Home}/files/Data/{WeeklyObjectivesSO.OBJECTIVES_FILE_NAME}";
        // This frame writes whatever the start of the game has left to save, so that the time read
        // next belongs to a finished file.
        Pilot.RunFrame();
        var before = File.GetLastWriteTimeUtc(file);
        ObjectivesRegistry.ChatMessageSent();
        ObjectivesRegistry.UsernameUpdated();
        // Both changes are still held back at this point, and nothing has been handed to the file
        // storage. The frame that follows saves them together.
        Assert.False(Pilot.App.Files.HasUnsavedChanges("Data/" + WeeklyObjectivesSO.OBJECTIVES_FILE_NAME));
        Pilot.RunFrame();
        Assert.NotEqual(before, File.GetLastWriteTimeUtc(file));
        Restart();
        Assert.Equal(("1/1!", "1/1!", true),
            (GetParts(E_ObjectiveType.lets_chat), GetParts(E_ObjectiveType.change_your_username), Objectives.MustShowAllTimeExclamationMark));
    }

    /// <summary>
    /// Covers special cases of a response: a reward with zero coins, a name that isn't recognised,
    /// an entry without a reward, two rewards in one entry, and lets_chat in two different weeks.
    /// Several tests replace single numbers in this text, so a changed value here can make their
    /// replacement find nothing.
    /// </summary>
    private const string ObjectivesResponse = """
        {"alltime":[{"objective":"use_undos","progress":1,"target":3,"part":2,"week":0,"reward":{"coins":0,"booster_thunder":2}},
            {"objective":"complete_country","progress":5,"target":68,"part":1,"reward":{"coins":50}},
            {"objective":"Complete_levels","progress":0,"target":1,"part":1}],
        "weekly":[{"objective":"lets_chat","progress":0,"target":1,"week":30},
            {"objective":"use_boosters","progress":1,"target":2,"week":31,"reward":{"coins":10,"zen_silver":5}},
            {"objective":"lets_chat","progress":4,"target":4,"week":31,"reward":{"zen_silver":5}}],
        "weekly_ends":100.5}
        """;

    [Fact]
    public void Objectives_from_the_server_replace_local_ones()
    {
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        var all = Objectives.AllTimeUnclaimedObjectives;
        // A reward of zero coins is passed over in favour of the 2 thunder boosters.
        Assert.Equal((E_ObjectiveType.use_undo, E_RewardType.thunder, 2), (all[0].objectiveType, all[0].rewardType, all[0].rewardAmount));
        // The response has only the number of levels, 5, so the first five levels of the part are
        // taken as completed, starting at 13.
        Assert.Equal([13, 14, 15, 16, 17], all[1].completedLevels);
        Assert.Equal((E_ObjectiveType.None, E_RewardType.none), (all[2].objectiveType, all[2].rewardType));
        // If an entry has both coins and zen silver, the coins are used.
        Assert.Equal((E_RewardType.coin, 10), (Objectives.WeeklyObjectives[1].rewardType, Objectives.WeeklyObjectives[1].rewardAmount));
        // The 100.5 seconds become 100 whole ones. Only the weekly lets_chat with 4/4 can be
        // claimed, so only the weekly mark is shown.
        Assert.Equal((100, false, true), (Objectives.CurrentWeekTimeLeft, Objectives.MustShowAllTimeExclamationMark, Objectives.MustShowWeeklyExclamationMark));
    }

    /// <summary>
    /// Weekly objectives come after the all-time ones, and a week of 0 doesn't count. The first
    /// response therefore gives 7, and the second falls back to the 5 of the all-time list.
    /// </summary>
    [Theory]
    [InlineData("""{"alltime":[{"week":5}],"weekly":[{"week":7},{"week":0}]}""", 7)]
    [InlineData("""{"alltime":[{"week":5}],"weekly":[]}""", 5)]
    public void The_last_objective_with_a_week_sets_the_current_week(string response, int week)
    {
        Objectives.UpdateObjectivesData(Parse(response));
        Assert.Equal(week, Objectives.CurrentWeekIndex);
    }

    [Fact]
    public void A_weekly_objective_counts_only_in_its_own_week_and_is_claimed_only_once()
    {
        // With 2 of 4 messages in week 31, one more gives 3, still short of the goal. The entry of
        // week 30 stays at 0, since that week isn't the current one.
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse.Replace("\"progress\":4", "\"progress\":2")));
        ObjectivesRegistry.ChatMessageSent();
        Assert.Equal((0, 3, false),
            (Objectives.WeeklyObjectives[0].progress, Objectives.WeeklyObjectives[2].progress, Objectives.MustShowWeeklyExclamationMark));
        ObjectivesRegistry.IncreaseBoosterUsed(E_BoosterName.thunder);
        // The mark appears as soon as progress reaches the goal of 2, although completed is still
        // false for this weekly objective.
        Assert.Equal((2, false, true),
            (Objectives.WeeklyObjectives[1].progress, Objectives.WeeklyObjectives[1].completed, Objectives.MustShowWeeklyExclamationMark));

        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        // The result tells whether the objective had been claimed before, so the first call gives
        // false and the second true.
        bool Collect() => Objectives.ObjectiveCollect(E_ObjectiveType.lets_chat, 7, 31, E_ObjectiveTemporality.weekly);
        Assert.Equal((false, true), (Collect(), Collect()));
        Assert.False(Objectives.MustShowWeeklyExclamationMark);
        // The server may not have received the claim yet, even after a restart.
        Restart();
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        // The response still lists the objective as claimable, but the claim was saved locally and
        // wins. Collect therefore returns true at once, and no mark appears.
        Assert.Equal((true, false), (Collect(), Objectives.MustShowWeeklyExclamationMark));
    }

    /// <summary>Checks the remaining seconds, the number of ended weeks and the current week one second after the timer has started.</summary>
    /// <param name="ends">Seconds until the end of the week, as sent by the server.</param>
    /// <param name="left">Expected remaining seconds.</param>
    /// <param name="ended">Expected number of ended weeks.</param>
    /// <param name="week">Expected number of the current week.</param>
    [Theory]
    [InlineData(0, -1, 0, 31)]
    [InlineData(1.5, 604800, 1, 32)]
    [InlineData(90, 89, 0, 31)]
    public void The_week_rolls_over_when_its_time_runs_out(double ends, int left, int ended, int week)
    {
        var endedWeekCount = 0;
        WeeklyObjectivesManager.WeekHasEnded.Add(() => endedWeekCount++);
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse.Replace("100.5", $"{ends}")));
        // If no time is left, the clock is also moved beyond the end. The timer must then report
        // -1 and not count a week that has ended.
        SetTime(Noon.AddSeconds(ends > 0 ? 0 : 1.2));
        WeeklyObjectivesManager.Instance.StartTimer();
        // A second start must not add another countdown, which could end a week twice or take two
        // seconds off at once. With 1.5, the whole second left runs out, week 32 begins and the
        // time is set to 604800 seconds, 7 days.
        WeeklyObjectivesManager.Instance.StartTimer();
        Pilot.Wait(1.01f);
        Assert.Equal((left, ended, week), (WeeklyObjectivesManager.Instance.currrentWeekTimeLeft, endedWeekCount, Objectives.CurrentWeekIndex));
    }

    [Fact]
    public void The_week_of_objectives_also_ends_while_the_computer_sleeps()
    {
        var endedWeekCount = 0;
        WeeklyObjectivesManager.WeekHasEnded.Add(() => endedWeekCount++);
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        WeeklyObjectivesManager.Instance.StartTimer();
        // Only about two seconds of frames follow, but nine hours pass on the clock, far more than
        // the 100 seconds left. The timer must go by the clock and end the week exactly once.
        SetTime(Noon.AddHours(9));
        Pilot.Wait(2.01f);
        Assert.Equal(1, endedWeekCount);
    }

    [Fact]
    public void Deleting_all_objectives_stops_the_timer_of_the_week()
    {
        var endedWeekCount = 0;
        WeeklyObjectivesManager.WeekHasEnded.Add(() => endedWeekCount++);
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        WeeklyObjectivesManager.Instance.StartTimer();
        Objectives.DeleteAllData();
        Pilot.Wait(2.01f);
        Assert.Equal((0, 0), (endedWeekCount, Objectives.CurrentWeekIndex));
    }

    [Fact]
    public void Objectives_of_a_recovered_account_are_reset_until_the_server_sends_them()
    {
        ObjectivesRegistry.ChatMessageSent();
        Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        Profile.SavePlayerProfile();
        Pilot.RunFrame();
        // This change is still waiting to be saved when the account is recovered. It must not be
        // written afterwards and bring back the old progress.
        ObjectivesRegistry.ChatMessageSent();
        Objectives.AccountRecovered();
        Restart();
        // The name change isn't restored from the profile here, unlike after a damaged file. The
        // request to load the objectives must survive the restart and ends only with a response
        // from the server.
        Assert.Equal(("0/1", "0/1", true), (GetParts(E_ObjectiveType.lets_chat), GetParts(E_ObjectiveType.change_your_username),
            Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover));
        Objectives.UpdateObjectivesData(Parse(ObjectivesResponse));
        Assert.False(Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover);
    }
}
