using Morvane.Engine;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Tells the server how levels go, and takes the player's progress back.</summary>
public sealed class PlayerProgressAPI : APIModule
{
    internal const string LevelComplete = "level_complete";

    public PlayerProgressAPI()
    {
        Receive("level_start", OnLevelStart);
        Receive(LevelComplete, answer => Tournaments.UpdateTournamentsPositionsOnLevelComplete(answer));
        Receive("user_reload", OnUserReload);
    }

    /// <summary>The server would like to know how the player liked the level.</summary>
    public Signal LevelFeedbackWanted { get; } = new();

    /// <summary>The dates of the daily challenges whose wins wait for an answer; of other levels, nothing.</summary>
    internal static IEnumerable<JsonData> UntoldDays =>
        from record in APIManager.QueuedRequests.Waiting
        where record.request == LevelComplete
        select JsonData.TryParse(record.request_message, out var told) ? told["date"] : default;

    /// <param name="level">The level.</param>
    /// <param name="challengePrice">What the time limit costs that the player was offered; -1 if there was no offer.</param>
    public void LevelStartRegular(int level, int challengePrice)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "normal", ["level"] = $"{level}" };
        if (challengePrice != -1)
            parameters["timer_challenge"] = $"{challengePrice}";
        APIManager.QueueRequestAndSend("level_start", parameters);
    }

    public void LevelStartDailyChallenge(string date) =>
        APIManager.QueueRequestAndSend("level_start", new() { ["type"] = "daily_challenge", ["date"] = date });

    /// <param name="level">The level.</param>
    /// <param name="stars">What it was won with.</param>
    /// <param name="goldenTilesCollected">For the tournaments.</param>
    /// <param name="zenEventWeek">Empty where it doesn't count for the event.</param>
    /// <param name="challengeReward">None unless a time limit was kept.</param>
    /// <param name="challengeAmount">How much of it.</param>
    public void LevelCompleteRegular(int level, int stars, int goldenTilesCollected, string zenEventWeek, E_RewardType challengeReward,
        int challengeAmount)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "normal", ["level"] = $"{level}", ["stars"] = $"{stars}" };
        if (zenEventWeek.Length > 0)
            parameters["zen_event_week"] = zenEventWeek;
        if (goldenTilesCollected > 0)
            parameters["golden_tiles_collected"] = $"{goldenTilesCollected}";
        if (challengeReward != E_RewardType.none)
        {
            parameters["timer_challenge_reward_item"] = GetRewardServerName(challengeReward);
            parameters["timer_challenge"] = $"{challengeAmount}";
        }
        APIManager.QueueRequestAndSend(LevelComplete, parameters);
    }

    public void LevelCompleteDailyChallenge(string date, int goldenTilesCollected)
    {
        OrderedDictionary<string, string?> parameters = new() { ["type"] = "daily_challenge", ["date"] = date };
        if (goldenTilesCollected > 0)
            parameters["golden_tiles_collected"] = $"{goldenTilesCollected}";
        APIManager.QueueRequestAndSend(LevelComplete, parameters);
    }

    public void LevelRewardMultiplier(int level, int multiplier) =>
        APIManager.QueueRequestAndSend("level_reward_multiplier", new() { ["level"] = $"{level}", ["multiplier"] = $"{multiplier}" });

    public void GoldenMatch() => APIManager.QueueRequestAndSend("golden_match");

    public void LevelFeedback(int level, bool liked) =>
        APIManager.QueueRequestAndSend("level_feedback", new() { ["level"] = $"{level}", ["rating"] = liked ? "1" : "0" });

    /// <summary>Unlike other rewards, whatever the server has no name for is paid in coins.</summary>
    public static string GetRewardServerName(E_RewardType reward) => reward switch
    {
        E_RewardType.zen_silver => "zen_silver",
        _ when RewardNames.Item(reward) is { Length: > 0 } item => item,
        _ => "coins",
    };

    private void OnLevelStart(JsonData answer)
    {
        if (answer["ask_level_feedback"].Int == 1)
            LevelFeedbackWanted.Raise();
        Tournaments.ServerRespondedLevelStart = true;
    }

    private static void OnUserReload(JsonData answer)
    {
        // Without a list the server says nothing; an empty one says that no level is won.
        if (answer["levels"].IsList)
            Progress.TakeLevels(new LevelsInfoList(answer["levels"]));
        if (answer["daily_challenges"].IsList)
            DailyChallenges.AddDays(answer["daily_challenges"]);
        if (answer["holiday_season"].Exists)
            GameManager.Instance.SetHolidaySeason(answer["holiday_season"]);
    }
}
