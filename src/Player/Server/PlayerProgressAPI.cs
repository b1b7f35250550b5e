using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Reports started and won levels to the server, and applies the progress stored there.</summary>
public sealed class PlayerProgressAPI : APIModule
{
    internal const string LevelCompleteRequest = "level_complete";

    public PlayerProgressAPI()
    {
        RegisterReceiver("level_start", OnLevelStartResponse);
        RegisterReceiver(LevelCompleteRequest, response => Tournaments.UpdateTournamentsPositionsOnLevelComplete(response));
        RegisterReceiver("user_reload", OnPlayerDataReceived);
    }

    /// <summary>Raised if the server wants the player to rate the level.</summary>
    public Signal LevelFeedbackRequested { get; } = new();

    /// <summary>Dates of won daily challenges that the server hasn't confirmed yet.</summary>
    internal static IEnumerable<JsonData> UnconfirmedDailyChallengeDates =>
        // Wins of regular levels have no date.
        APIManager.GetQueued(LevelCompleteRequest).Select(static win => win["date"]).Where(static date => date.Exists);

    /// <param name="coinsPaidForTimeLimit">Coins that the player has paid to play with a time limit; 0 if there is no time limit. If -1, the request doesn't
    /// contain this value.</param>
    public void LevelStartRegular(int level, int coinsPaidForTimeLimit)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "normal", ["level"] = $"{level}" };
        if (coinsPaidForTimeLimit != -1)
            parameters["timer_challenge"] = $"{coinsPaidForTimeLimit}";
        if (level == TutorialSO.WelcomeGift)
            Inventory.AddWelcomeGift();
        APIManager.QueueRequestAndSend("level_start", parameters);
    }

    public void LevelStartDailyChallenge(string date) =>
        APIManager.QueueRequestAndSend("level_start", new() { ["type"] = "daily_challenge", ["date"] = date });

    /// <param name="goldenTilesCollected">Number of golden tiles collected for the tournaments.</param>
    /// <param name="zenEventWeek">
    /// Week of the zen event for which the win counts; empty if the game knows of none. The server then checks whether the player has joined.
    /// </param>
    /// <param name="challengeReward">Reward for winning within a time limit; none if the player hasn't earned one.</param>
    /// <param name="challengeRewardAmount">Amount of <paramref name="challengeReward"/>.</param>
    public void LevelCompleteRegular(int level, int stars, int goldenTilesCollected, string zenEventWeek, E_RewardType challengeReward,
        int challengeRewardAmount)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "normal", ["level"] = $"{level}", ["stars"] = $"{stars}" };
        if (zenEventWeek.Length > 0)
            parameters["zen_event_week"] = zenEventWeek;
        if (goldenTilesCollected > 0)
            parameters["golden_tiles_collected"] = $"{goldenTilesCollected}";
        if (challengeReward != E_RewardType.none)
        {
            parameters["timer_challenge_reward_item"] = GetRewardServerName(challengeReward);
            parameters["timer_challenge"] = $"{challengeRewardAmount}";
        }
        APIManager.QueueRequestAndSend(LevelCompleteRequest, parameters);
    }

    public void LevelCompleteDailyChallenge(string date, int goldenTilesCollected)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "daily_challenge", ["date"] = date };
        if (goldenTilesCollected > 0)
            parameters["golden_tiles_collected"] = $"{goldenTilesCollected}";
        APIManager.QueueRequestAndSend(LevelCompleteRequest, parameters);
    }

    public void LevelRewardMultiplier(int level, int multiplier) =>
        APIManager.QueueRequestAndSend("level_reward_multiplier", new() { ["level"] = $"{level}", ["multiplier"] = $"{multiplier}" });

    public void GoldenMatch() => APIManager.QueueRequestAndSend("golden_match");

    public void LevelFeedback(int level, bool isLiked) =>
        APIManager.QueueRequestAndSend("level_feedback", new() { ["level"] = $"{level}", ["rating"] = isLiked ? "1" : "0" });

    /// <summary>Name of a level's reward in requests. Rewards for which the server has no name are sent as coins.</summary>
    public static string GetRewardServerName(E_RewardType reward)
    {
        if (reward == E_RewardType.zen_silver)
            return "zen_silver";
        var name = RewardNames.GetNameInRequests(reward);
        return name.Length > 0 ? name : "coins";
    }

    private void OnLevelStartResponse(JsonData response)
    {
        if (response["ask_level_feedback"].Int == 1)
            LevelFeedbackRequested.Raise();
        Tournaments.ServerRespondedLevelStart = true;
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        // If there is no list, the progress hasn't changed. An empty list means that no level is won.
        if (response["levels"].IsList)
            Progress.ApplyServerLevels(new LevelsInfoList(response["levels"]));
        if (response["daily_challenges"].IsList)
            DailyChallenges.AddWonDays(response["daily_challenges"]);
        if (response["holiday_season"].Exists)
            GameManager.Instance.SetHolidaySeason(response["holiday_season"]);
    }
}
