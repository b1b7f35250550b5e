using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// A win of a regular level, which has to be reported to the server. If the player has collected golden tiles, the game first checks whether they
/// count for a tournament. Until then, the win is stored in a preference, as the game may be closed in the meantime.
/// </summary>
/// <param name="rewardType">Reward for winning within a time limit; none if the player hasn't earned one.</param>
/// <param name="goldenTiles">Number of golden tiles collected for a tournament.</param>
internal sealed record RegularWin(int level, int stars, E_RewardType rewardType, int rewardAmount, int goldenTiles)
{
    private const string UnreportedWinKey = "UnreportedWin";

    /// <summary>Whether a win isn't reported yet, because its golden tiles are still being checked.</summary>
    public static bool IsAnyUnreported => MorvaneGame.App.Preferences.HasKey(UnreportedWinKey);

    /// <summary>Whether the server hasn't confirmed all wins yet. Until then, the list of won levels that it sends may be incomplete.</summary>
    public static bool IsAnyUnconfirmed => IsAnyUnreported || APIManager.IsQueued(PlayerProgressAPI.LevelCompleteRequest);

    public void Report()
    {
        if (goldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            ReportForTournament();
        else
            ReportForZenEvent();
    }

    private void ReportForTournament()
    {
        ObjectivesRegistry.PlayedGoldenTournament();
        MorvaneGame.App.Preferences.Set(UnreportedWinKey, Json.Write(this));
        MorvaneGame.App.Tasks.Run(Tournaments.AddGoldenTilesIfOnline(goldenTiles, countedTiles =>
        {
            DiscardUnreported();
            Send(countedTiles);
        }));
    }

    /// <summary>Reports a win that doesn't count for a tournament. It may count for the zen event.</summary>
    private void ReportForZenEvent()
    {
        var countsForZenEvent = ZenEvent.PlayerIsParticipating && ZenEvent.CompletedWeekAndYear == ZenEvent.CurrentWeekAndYear;
        var zenWeek = countsForZenEvent ? ZenEvent.CurrentWeekAndYear : "";
        if (zenWeek.Length > 0)
            ObjectivesRegistry.PlayerParticipatedOnZenEvent();
        Send(countedGoldenTiles: 0, zenWeek);
    }

    private void Send(int countedGoldenTiles, string zenWeek = "") =>
        APIManager.GameplayAPI.LevelCompleteRegular(level, stars, countedGoldenTiles, zenWeek, rewardType, rewardAmount);

    /// <summary>
    /// Reports the stored win, if any, e.g. because the game was closed during the check. Doesn't repeat the check: the server receives all golden
    /// tiles, although they may not count for a tournament.
    /// </summary>
    public static void ReportUnreported()
    {
        if (Json.TryRead<RegularWin>(MorvaneGame.App.Preferences.GetText(UnreportedWinKey), out var win))
            win.Send(win.goldenTiles);
        DiscardUnreported();
    }

    public static void DiscardUnreported() => MorvaneGame.App.Preferences.Delete(UnreportedWinKey);
}
