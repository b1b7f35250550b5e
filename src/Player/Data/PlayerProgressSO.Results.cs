using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// The way of a won level: into the records, to the server, and on to the next one.
public sealed partial class PlayerProgressSO
{
    /// <summary>A win that the server hears of only when it is known whether its golden tiles count.</summary>
    private const string UnreportedWin = "UnreportedWin";

    internal static bool HasUnreportedWin => MorvaneGame.App.Preferences.Has(UnreportedWin);

    /// <summary>The first level that can be offered with a time limit, and how often one is.</summary>
    private const int FirstTimerChallenge = 40;
    private const float TimerChallengeChance = 0.1f;

    private bool _lastAvailableLevelIsChallenge;

    /// <summary>The level whose results are shown.</summary>
    public int JustCompletedLevel { get; set; }

    /// <summary>It had been won before.</summary>
    public bool DidReplayLevel;

    public bool IsCurrentLevelTimerChallenge => _lastAvailableLevelIsChallenge && LastAvailableLevel == CurrentlyPlayingLevel
        && Gameplay.selectedLevelType == E_LevelType.Regular;

    /// <summary>A level that was left goes on, and its time limit with it.</summary>
    public void ResumeTimerChallenge() => _lastAvailableLevelIsChallenge = true;

    public void RemoveTimerChallengeFromLevel() => _lastAvailableLevelIsChallenge = false;

    /// <summary>The server may not know yet of a level that was won here.</summary>
    private static bool ServerMissesWin => HasUnreportedWin || APIManager.IsQueued(PlayerProgressAPI.LevelComplete);

    /// <summary>Takes the result of a regular level, once, when it is won.</summary>
    /// <param name="levelFinished">The level.</param>
    /// <param name="totalAmountOfTiles">What its board had.</param>
    /// <param name="stars">1 to 3.</param>
    /// <param name="score">Points.</param>
    /// <param name="totalTime">In seconds.</param>
    /// <param name="collectedGoldenTiles">0 unless they count for a tournament.</param>
    /// <param name="levelCompleted">It had been won before.</param>
    /// <param name="challengeRewardType">None unless a time limit was kept.</param>
    /// <param name="challengeRewardAmount">How much of it.</param>
    public void SetCurrentLevelScore(int levelFinished, int totalAmountOfTiles, int stars, int score, float totalTime,
        int collectedGoldenTiles, bool levelCompleted, E_RewardType challengeRewardType, int challengeRewardAmount)
    {
        // Whether a tournament counts the level depends on it.
        DidReplayLevel = levelCompleted;
        Log.Breadcrumb($"DidReplayLevel {DidReplayLevel}");
        if (!DidReplayLevel)
        {
            Inventory.IncreaseWisdomAndPiggyBank();
            ObjectivesRegister.IncreaseCompleteLevelsAndMatchTilesObjectiveCounter(
                LevelNumbering.GetChapterOfLevel(levelFinished), levelFinished, totalAmountOfTiles);
        }
        UpdateLevelStatus(new LevelStatus
        {
            levelIndex = levelFinished, numberOfStars = stars, score = score, totalTime = totalTime, completed = true,
        });
        SaveChapter(FindChapter(chaptersStatus, levelFinished)!);

        var win = new Win(levelFinished, stars, challengeRewardType, challengeRewardAmount, collectedGoldenTiles);
        if (collectedGoldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
        {
            ObjectivesRegister.PlayedGoldenTournament();
            MorvaneGame.App.Preferences.Set(UnreportedWin, Json.Write(win));
            MorvaneGame.App.Tasks.Run(Tournaments.AskForConnection(collectedGoldenTiles, counted =>
            {
                MorvaneGame.App.Preferences.Delete(UnreportedWin);
                Report(win, counted);
            }));
        }
        else
        {
            var zenWeek = ZenEvent.PlayerIsParticipating && ZenEvent.CompletedWeekAndYear == ZenEvent.CurrentWeekAndYear ? ZenEvent.CurrentWeekAndYear : "";
            if (zenWeek.Length > 0)
                ObjectivesRegister.PlayerParticipatedOnZenEvent();
            Report(win, zenWeek: zenWeek);
        }
        ClearCurrentLevelStatus();
        MorvaneGame.App.Tasks.Run(GoToNextLevel(levelFinished));
    }

    private sealed record Win(int level, int stars, E_RewardType rewardType, int rewardAmount, int goldenTiles);

    private static void Report(Win win, int goldenTiles = 0, string zenWeek = "") => APIManager.GameplayAPI.LevelCompleteRegular(
        win.level, win.stars, goldenTiles, zenWeek, win.rewardType, win.rewardAmount);

    /// <summary>The game ended before the server could be asked: in doubt the golden tiles count.</summary>
    private static void ReportWinLeftOver()
    {
        if (Json.TryRead<Win>(MorvaneGame.App.Preferences.GetText(UnreportedWin), out var win))
            Report(win, win.goldenTiles);
        MorvaneGame.App.Preferences.Delete(UnreportedWin);
    }

    private IEnumerator<Wait> GoToNextLevel(int levelFinished)
    {
        yield return Wait.Until(() => !_serverUpdate.Running);
        JustCompletedLevel = levelFinished;
        if (levelFinished < CurrentlyPlayingLevel)
            yield break;
        var firstWin = !DidReplayLevel && CurrentlyPlayingLevel < MAX_LEVEL;
        CurrentlyPlayingLevel++;
        if (firstWin ? CurrentlyPlayingLevel >= LastAvailableLevel : CurrentlyPlayingLevel > LastAvailableLevel)
            ChangeLastAvailableLevel();
        if (firstWin)
            CheckIfAdvancedChapterOrSubchapter(true);
        else if (!DidReplayLevel)
        {
            // The last level of all: its subchapter is over, though none follows.
            (previousChapter, previousSubchapter) = (CurrentChapter, CurrentSubchapter);
            Inventory.UpdateInventoryFromSubchapterReward();
        }
    }

    /// <summary>The player may go on to the level that is next, now and then with a time limit.</summary>
    public void ChangeLastAvailableLevel()
    {
        LastAvailableLevel = CurrentlyPlayingLevel;
        _lastAvailableLevelIsChallenge = LastAvailableLevel >= FirstTimerChallenge && !HardLevels.IsThisLevelHard(LastAvailableLevel)
            && (MorvaneGame.App.Random.Value <= TimerChallengeChance || AlwaysTimerChallenge);
    }

    private static bool AlwaysTimerChallenge =>
        GameManager.Instance.InDevelopment && ABTests.developersPanelSO.AllTimerChallengeEnabled;
}
