using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>Avoids the rare deals that players can't win.</summary>
public static class FairDeal
{
    /// <summary>Maximum number of deals, and of simulated games for each deal. These are few enough to run within a single frame.</summary>
    private const int MostDeals = 3, GamesForEach = 3;

    /// <summary>Repeats the deal until a simulated player wins. The last of <see cref="MostDeals"/> deals is accepted without a test.</summary>
    /// <param name="deal">Deals icons to all tiles of the board.</param>
    /// <returns>Number of deals that were made.</returns>
    public static int Deal(Board board, Action deal, RandomSource random)
    {
        for (var deals = 1; ; deals++)
        {
            deal();
            if (deals == MostDeals)
                return deals;
            for (var game = 0; game < GamesForEach; game++)
                if (new CarefulPlayer(board, random) { Depth = 1 + game }.Play())
                    return deals;
        }
    }
}
