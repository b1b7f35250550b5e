using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>Spares players the rare deals that have no way out.</summary>
public static class FairDeal
{
    /// <summary>Few enough that a frame can wait for them.</summary>
    private const int MostDeals = 3, GamesForEach = 3;

    /// <summary>Deals, and again where a careful player loses every game. The last deal stands, whatever comes of it.</summary>
    /// <param name="deal">Gives all tiles of the board their icons.</param>
    /// <returns>How often it dealt.</returns>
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
