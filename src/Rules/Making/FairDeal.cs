using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>Avoids the rare deals that players can't win.</summary>
public static class FairDeal
{
    /// <summary>Limits that keep the work short enough for a single frame: number of deals, and of simulated games for each deal.</summary>
    private const int MaxDeals = 3, GamesPerDeal = 3;

    /// <summary>Repeats the deal until a simulated player wins. The last of <see cref="MaxDeals"/> deals is accepted without a test.</summary>
    /// <param name="deal">Deals icons to all tiles of the board.</param>
    /// <returns>Number of deals that were made.</returns>
    public static int DealUntilWinnable(Board board, Action deal, RandomSource random)
    {
        for (var deals = 1; ; deals++)
        {
            deal();
            if (deals == MaxDeals)
                return deals;
            for (var game = 0; game < GamesPerDeal; game++)
                if (new CarefulPlayer(board, random) { SearchDepth = 1 + game }.Play())
                    return deals;
        }
    }
}
