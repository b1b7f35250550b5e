using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Statistics of a level, from several games with newly dealt tiles.</summary>
/// <param name="WinRate">Share of games that a careful player wins at the first attempt.</param>
/// <param name="SolveRate">Share of games won by a player who plans further ahead, and removes up to nine tiles to reach one below them.</param>
/// <param name="MinFreeSlots">Number of free slots when the queue was fullest. This is the average of the games that were won.</param>
/// <param name="ExactlyStackedShare">Share of tiles that are hidden by one tile at the same position on a higher layer.</param>
/// <param name="HiddenShare">Share of tiles that are completely covered at the start.</param>
/// <param name="FreeTiles">Average number of free tiles at the start, and after a quarter, half and three quarters of the tiles were removed.</param>
internal sealed record Trial(
    LevelStructure Level, int TileCount, float ExactlyStackedShare, float HiddenShare,
    float WinRate, float SolveRate, float MinFreeSlots, float[] FreeTiles)
{
    public static Trial Run(int levelNumber, LevelStructure level, int iconCount, E_GameDifficulty difficulty, int dealCount)
    {
        var layout = new BoardLayout(level);
        var wonCount = 0;
        var solvedCount = 0;
        var freeSlotSum = 0;
        var freeTiles = new float[4];
        for (var deal = 0; deal < dealCount; deal++)
        {
            var random = new RandomSource(levelNumber * 1000 + deal);
            var board = new Board(layout);
            var triples = new LevelIcons(levelNumber, true, iconCount, random).GetSymbolPairsToUse(layout.TileCount, 0);
            new Dealer(board, DifficultySetting.Get(difficulty), random).Deal(triples, levelNumber == 1);
            var player = new CarefulPlayer(board, random);
            for (var quarter = 0; quarter < 4; quarter++)
            {
                while (!player.HasLost && player.RemainingTileCount > layout.TileCount * (4 - quarter) / 4)
                    player.TakeNextTile();
                freeTiles[quarter] += (float)player.CountFreeTiles() / dealCount;
            }
            if (player.TryClearBoard())
            {
                wonCount++;
                freeSlotSum += player.MinFreeSlots;
            }
            if (new CarefulPlayer(board, random) { SearchDepth = 9 }.TryClearBoard())
                solvedCount++;
        }
        var remainingTiles = new RemainingTiles(layout);
        var hiddenCount = Enumerable.Range(0, layout.TileCount).Count(remainingTiles.IsHidden);
        return new Trial(
            level,
            layout.TileCount,
            ExactlyStackedShare: (float)LevelLint.CountExactlyStackedTiles(level) / layout.TileCount,
            HiddenShare: (float)hiddenCount / layout.TileCount,
            WinRate: (float)wonCount / dealCount,
            SolveRate: (float)solvedCount / dealCount,
            MinFreeSlots: (float)freeSlotSum / Math.Max(1, wonCount),
            freeTiles);
    }
}
