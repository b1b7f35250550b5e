using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Handles a won level: saves and reports the result, and unlocks the next level.
public sealed partial class PlayerProgressSO
{
    /// <summary>Whether the player had won the current level before.</summary>
    public bool DidReplayLevel;

    /// <summary>The level whose results are shown.</summary>
    public int JustCompletedLevel { get; set; }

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
        // Set this field before the win is reported. The tournaments then read it, as replayed levels don't count for them.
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
        _levelRecords.SaveChapterOf(levelFinished);
        new RegularWin(levelFinished, stars, challengeRewardType, challengeRewardAmount, collectedGoldenTiles).Report();
        ClearCurrentLevelStatus();
        MorvaneGame.App.Tasks.Run(GoToNextLevel(levelFinished, isReplay: wasCompletedBefore));
    }

    /// <summary>Selects the next level, and unlocks it if it isn't available yet. Credits the reward if a subchapter was completed.</summary>
    /// <param name="isReplay">Whether the player had won the finished level before.</param>
    private IEnumerator<Wait> GoToNextLevel(int levelFinished, bool isReplay)
    {
        // An update from the server may still be replacing the progress.
        yield return Wait.Until(() => !_serverUpdateTask.IsRunning);
        JustCompletedLevel = levelFinished;
        if (levelFinished < CurrentlyPlayingLevel)
            yield break;
        var isLastLevelOfGame = CurrentlyPlayingLevel == MAX_LEVEL;
        CurrentlyPlayingLevel++;
        if (!isReplay && !isLastLevelOfGame)
        {
            if (CurrentlyPlayingLevel >= LastAvailableLevel)
                ChangeLastAvailableLevel();
            CheckIfAdvancedChapterOrSubchapter(assignSubchapterReward: true);
            yield break;
        }
        if (CurrentlyPlayingLevel > LastAvailableLevel)
            ChangeLastAvailableLevel();
        if (!isReplay)
        {
            // The last level of the game also completes its subchapter, although no other subchapter follows.
            previousChapter = CurrentChapter;
            previousSubchapter = CurrentSubchapter;
            Inventory.UpdateInventoryFromSubchapterReward(previousChapter, previousSubchapter);
        }
    }
}
