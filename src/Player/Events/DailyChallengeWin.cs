using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// A won daily challenge, which has to be reported to the server. If the player has collected golden tiles, the game first checks whether they count for
/// the tournaments. Until then, the win is stored in a preference, as the game may be closed in the meantime.
/// </summary>
/// <param name="date">Day of the challenge, such as "2026-12-31".</param>
/// <param name="goldenTiles">Number of golden tiles collected for the tournaments.</param>
internal sealed class DailyChallengeWin(string date, int goldenTiles)
{
    /// <summary>Preference key for the stored win: its date and its number of golden tiles, such as "2026-12-31 9".</summary>
    private const string UnreportedWinKey = "unreported_daily_challenge_win";

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>Whether a win isn't reported yet, because its golden tiles are still being checked.</summary>
    public static bool IsAnyUnreported => Preferences.HasKey(UnreportedWinKey);

    public void Report()
    {
        if (goldenTiles > 0 && Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            ReportForTournament();
        else
            Send(countedGoldenTiles: 0);
    }

    private void ReportForTournament()
    {
        ObjectivesRegistry.PlayedGoldenTournament();
        Preferences.Set(UnreportedWinKey, $"{date} {goldenTiles}");
        MorvaneGame.App.Tasks.Run(Tournaments.AddGoldenTilesIfOnline(goldenTiles, onChecked: Send));
    }

    private void Send(int countedGoldenTiles)
    {
        DiscardUnreported();
        APIManager.GameplayAPI.LevelCompleteDailyChallenge(date, countedGoldenTiles);
    }

    /// <summary>
    /// Reports the stored win, if any, e.g. because the game was closed during the check. Doesn't repeat the check: the server receives all golden
    /// tiles, although they may not count for the tournaments.
    /// </summary>
    public static void ReportUnreported()
    {
        var storedWin = Preferences.GetText(UnreportedWinKey).Split(' ');
        var date = storedWin[0];
        if (date.Length == 0)
            return;
        var goldenTiles = storedWin.Length == 2 && int.TryParse(storedWin[1], CultureInfo.InvariantCulture, out var count) ? count : 0;
        new DailyChallengeWin(date, goldenTiles).Send(goldenTiles);
    }

    public static void DiscardUnreported() => Preferences.Delete(UnreportedWinKey);
}
