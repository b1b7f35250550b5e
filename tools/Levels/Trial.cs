using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Statistics of a level, from several games with newly dealt tiles.</summary>
/// <param name="WinRate">Share of games that a careful player wins at the first attempt.</param>
/// <param name="SolveRate">Share of games won by a player who plans further ahead, and removes up to nine tiles to reach one below them.</param>
/// <param name="MinFreeSlots">Number of free slots when the queue was fullest. This is the average of the games that were won.</param>
/// <param name="ExactlyCoveredShare">Share of tiles that lie exactly under a single other tile.</param>
/// <param name="HiddenShare">Share of tiles that are completely covered at the start.</param>
/// <param name="FreeTiles">Average number of free tiles at the start, and after a quarter, half and three quarters of the tiles were removed.</param>
internal sealed record Trial(
    LevelStructure Level, int TileCount, float ExactlyCoveredShare, float HiddenShare,
    float WinRate, float SolveRate, float MinFreeSlots, float[] FreeTiles)
{
    public static Trial Run(int number, LevelStructure level, int icons, E_GameDifficulty difficulty, int deals)
    {
        var layout = new BoardLayout(level);
        var (won, solved, freeSlots, free) = (0, 0, 0, new float[4]);
        for (var deal = 0; deal < deals; deal++)
        {
            var random = new RandomSource(number * 1000 + deal);
            var board = new Board(layout);
            var triples = new LevelIcons(number, true, icons, random).GetSymbolPairsToUse(layout.Count, 0);
            new Dealer(board, DifficultySetting.Get(difficulty), random).Deal(triples, number == 1);
            var player = new CarefulPlayer(board, random);
            for (var quarter = 0; quarter < 4; quarter++)
            {
                while (!player.HasLost && player.RemainingTileCount > layout.Count * (4 - quarter) / 4)
                    player.TakeTile();
                free[quarter] += (float)player.CountFreeTiles() / deals;
            }
            if (player.Play())
                (won, freeSlots) = (won + 1, freeSlots + player.MinFreeSlots);
            if (new CarefulPlayer(board, random) { SearchDepth = 9 }.Play())
                solved++;
        }
        var remainingTiles = new RemainingTiles(layout);
        var hidden = Enumerable.Range(0, layout.Count).Count(remainingTiles.IsHidden);
        return new Trial(level, layout.Count, (float)LevelLint.CountExactlyCovered(level) / layout.Count, (float)hidden / layout.Count,
            (float)won / deals, (float)solved / deals, (float)freeSlots / Math.Max(1, won), free);
    }
}
