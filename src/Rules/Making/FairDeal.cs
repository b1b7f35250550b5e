using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>Avoids the rare deals that players can't win.</summary>
public static class FairDeal
{
    // These limits keep the work short enough for a single frame.
    private const int MaxDealAttempts = 3, MaxSimulatedGamesPerDeal = 3;

    /// <summary>Repeats the deal until a simulated player wins. The last of <see cref="MaxDealAttempts"/> deals is accepted without a test.</summary>
    /// <param name="deal">Deals icons to all tiles of the board.</param>
    /// <returns>Number of deals that were made.</returns>
    public static int DealUntilWinnable(Board board, Action deal, RandomSource random)
    {
        for (var dealCount = 1; dealCount < MaxDealAttempts; dealCount++)
        {
            deal();
            if (CanSimulatedPlayerWin(board, random))
                return dealCount;
        }
        deal();
        return MaxDealAttempts;
    }

    private static bool CanSimulatedPlayerWin(Board board, RandomSource random)
    {
        // The player looks deeper in each game.
        for (var searchDepth = 1; searchDepth <= MaxSimulatedGamesPerDeal; searchDepth++)
            if (new CarefulPlayer(board, random) { SearchDepth = searchDepth }.TryClearBoard())
                return true;
        return false;
    }
}
