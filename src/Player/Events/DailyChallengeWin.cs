using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Reports won daily challenges to the server. Before a win with golden tiles is reported, the game checks whether they count for the tournaments. The
/// win is saved meanwhile, otherwise it would be lost if the game was closed.
/// </summary>
internal static class DailyChallengeReports
{
    /// <summary>Preference key for the saved win: its date and its number of golden tiles, such as "2026-12-31 9".</summary>
    private const string UnreportedWinKey = "unreported_daily_challenge_win";

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public static bool HasUnreportedWin => Preferences.HasKey(UnreportedWinKey);

    /// <param name="date">Day of the challenge, such as "2026-12-31".</param>
    /// <param name="goldenTiles">Number of golden tiles that count for the tournaments.</param>
    public static void ReportWin(string date, int goldenTiles = 0)
    {
        DeleteUnreportedWin();
        APIManager.GameplayAPI.LevelCompleteDailyChallenge(date, goldenTiles);
    }

    /// <summary>Reports a win as soon as it is known whether its golden tiles count for the tournaments.</summary>
    public static void ReportTournamentWin(string date, int goldenTiles)
    {
        Preferences.Set(UnreportedWinKey, $"{date} {goldenTiles}");
        MorvaneGame.App.Tasks.Run(Tournaments.ValidateGoldenTiles(goldenTiles, onValidated: countedTiles => ReportWin(date, countedTiles)));
    }

    /// <summary>
    /// Reports a won challenge that wasn't reported yet, e.g. because the game was closed. Golden tiles only count if the player was online. As this can't
    /// be checked any more, all of them are reported.
    /// </summary>
    public static void ReportUnreportedWin()
    {
        var savedWin = Preferences.GetText(UnreportedWinKey).Split(' ');
        var date = savedWin[0];
        if (date.Length == 0)
            return;
        var goldenTiles = savedWin.Length == 2 && int.TryParse(savedWin[1], CultureInfo.InvariantCulture, out var count) ? count : 0;
        ReportWin(date, goldenTiles);
    }

    public static void DeleteUnreportedWin() => Preferences.Delete(UnreportedWinKey);
}
