using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Handles a won level: saves and reports the result, and unlocks the next level.
public sealed partial class PlayerProgressSO
{
    /// <summary>
    /// Preference that stores a won level while the game checks whether its golden tiles count for a tournament. The win is reported to the server
    /// after this check.
    /// </summary>
    private const string UnreportedWinKey = "UnreportedWin";

    /// <summary>First level that can have a time limit.</summary>
    private const int MinTimerChallengeLevel = 40;
    private const float TimerChallengeChance = 0.1f;

    private bool _lastAvailableLevelIsChallenge;

    /// <summary>Whether the player had won the current level before.</summary>
    public bool DidReplayLevel;

    private sealed record Win(int level, int stars, E_RewardType rewardType, int rewardAmount, int goldenTiles);

    /// <summary>The level whose results are shown.</summary>
    public int JustCompletedLevel { get; set; }

    public bool IsCurrentLevelTimerChallenge => _lastAvailableLevelIsChallenge && LastAvailableLevel == CurrentlyPlayingLevel
        && Gameplay.selectedLevelType == E_LevelType.Regular;

    internal static bool HasUnreportedWin => MorvaneGame.App.Preferences.HasKey(UnreportedWinKey);

    /// <summary>Whether there is a level that was won on this device, but isn't confirmed by the server yet.</summary>
    private static bool HasUnconfirmedWin => HasUnreportedWin || APIManager.IsQueued(PlayerProgressAPI.LevelCompleteRequest);

    private static bool IsTimerChallengeForced =>
        GameManager.Instance.InDevelopment && ABTests.developersPanelSO.AllTimerChallengeEnabled;

    /// <summary>Saves and reports the result of a regular level. Called once per win.</summary>
    /// <param name="totalAmountOfTiles">Number of tiles on the board.</param>
    /// <param name="stars">Number of stars won, 1 to 3.</param>
    /// <param name="totalTime">Playing time in seconds.</param>
    /// <param name="collectedGoldenTiles">Number of golden tiles collected for a tournament; 0 if there are none.</param>
    /// <param name="wasCompletedBefore">Whether the player had won the level before.</param>
    /// <param name="challengeRewardType">Reward for winning within a time limit; none if the player hasn't earned one.</param>
    public void SetCurrentLevelScore(int levelFinished, int totalAmountOfTiles, int stars, int score, float totalTime,
        int collectedGoldenTiles, bool wasCompletedBefore, E_RewardType challengeRewardType, int challengeRewardAmount)
    {
        // The tournaments below also read this field, as replayed levels don't count for them.
        DidReplayLevel = wasCompletedBefore;
        Log.Breadcrumb($"DidReplayLevel {DidReplayLevel}");
        if (!DidReplayLevel)
        {
            Inventory.IncreaseWisdomAndPiggyBank();
            ObjectivesRegistry.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(
                LevelNumbering.GetChapterOfLevel(levelFinished), levelFinished, totalAmountOfTiles);
        }
        UpdateLevelStatus(new LevelStatus
        {
            levelIndex = levelFinished,
            numberOfStars = stars,
            score = score,
            totalTime = totalTime,
            completed = true,
        });
        SaveChapter(FindChapter(chaptersStatus, levelFinished)!);

        var win = new Win(levelFinished, stars, challengeRewardType, challengeRewardAmount, collectedGoldenTiles);
        if (collectedGoldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            CheckGoldenTilesAndReportWin(win);
        else
            ReportWinWithoutTournament(win);
        ClearCurrentLevelStatus();
        MorvaneGame.App.Tasks.Run(GoToNextLevel(levelFinished));
    }

    private static void CheckGoldenTilesAndReportWin(Win win)
    {
        ObjectivesRegistry.PlayedGoldenTournament();
        MorvaneGame.App.Preferences.Set(UnreportedWinKey, Json.Write(win));
        MorvaneGame.App.Tasks.Run(Tournaments.ValidateGoldenTiles(win.goldenTiles, countedTiles =>
        {
            MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
            ReportWin(win, countedTiles);
        }));
    }

    private static void ReportWinWithoutTournament(Win win)
    {
        var countsForZenEvent = ZenEvent.PlayerIsParticipating && ZenEvent.CompletedWeekAndYear == ZenEvent.CurrentWeekAndYear;
        var zenWeek = countsForZenEvent ? ZenEvent.CurrentWeekAndYear : "";
        if (zenWeek.Length > 0)
            ObjectivesRegistry.PlayerParticipatedOnZenEvent();
        ReportWin(win, goldenTiles: 0, zenWeek);
    }

    /// <summary>
    /// Reports the won level in <see cref="UnreportedWinKey"/>, if any, e.g. because the game was closed while it checked the golden tiles. Doesn't wait
    /// for this check: the server receives all golden tiles, although they may not count for a tournament.
    /// </summary>
    internal static void ReportUnreportedWin()
    {
        if (Json.TryRead<Win>(MorvaneGame.App.Preferences.GetText(UnreportedWinKey), out var win))
            ReportWin(win, win.goldenTiles);
        MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
    }

    private static void ReportWin(Win win, int goldenTiles, string zenWeek = "") => APIManager.GameplayAPI.LevelCompleteRegular(
        win.level, win.stars, goldenTiles, zenWeek, win.rewardType, win.rewardAmount);

    private IEnumerator<Wait> GoToNextLevel(int levelFinished)
    {
        yield return Wait.Until(() => !_updateTask.IsRunning);
        JustCompletedLevel = levelFinished;
        if (levelFinished < CurrentlyPlayingLevel)
            yield break;
        var isLastLevelOfGame = CurrentlyPlayingLevel == MAX_LEVEL;
        CurrentlyPlayingLevel++;
        if (!DidReplayLevel && !isLastLevelOfGame)
        {
            if (CurrentlyPlayingLevel >= LastAvailableLevel)
                ChangeLastAvailableLevel();
            CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: true);
            yield break;
        }
        if (CurrentlyPlayingLevel > LastAvailableLevel)
            ChangeLastAvailableLevel();
        if (!DidReplayLevel)
        {
            // The last level of the game also completes its subchapter, although no other subchapter follows.
            previousChapter = CurrentChapter;
            previousSubchapter = CurrentSubchapter;
            Inventory.UpdateInventoryFromSubchapterReward();
        }
    }

    /// <summary>
    /// Unlocks <see cref="CurrentlyPlayingLevel"/>. From <see cref="MinTimerChallengeLevel"/> on, one in ten levels that aren't hard gets a time
    /// limit.
    /// </summary>
    public void ChangeLastAvailableLevel()
    {
        LastAvailableLevel = CurrentlyPlayingLevel;
        var canHaveTimeLimit = LastAvailableLevel >= MinTimerChallengeLevel && !HardLevels.IsThisLevelHard(LastAvailableLevel);
        _lastAvailableLevelIsChallenge = canHaveTimeLimit
            && (MorvaneGame.App.Random.Fraction <= TimerChallengeChance || IsTimerChallengeForced);
    }

    /// <summary>Restores the time limit of an unfinished level.</summary>
    public void ResumeTimerChallenge() => _lastAvailableLevelIsChallenge = true;

    public void RemoveTimerChallengeFromLevel() => _lastAvailableLevelIsChallenge = false;
}
