using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Statistics of a level, from several games with the tiles dealt anew.</summary>
/// <param name="Won">Share of games that a careful player wins at the first attempt.</param>
/// <param name="Solved">Share of games won by a player who plans further ahead, and removes up to nine tiles to reach the one below.</param>
/// <param name="Reserve">Number of tiles that the queue could still hold when it was fullest. Average of the games that were won.</param>
/// <param name="Veiled">Share of tiles that lie exactly under a single other tile.</param>
/// <param name="Hidden">Share of tiles that are completely covered at the start.</param>
/// <param name="Free">Average number of free tiles at the start, and after a quarter, half and three quarters of the tiles were removed.</param>
internal sealed record Trial(LevelStructure Level, int Tiles, float Veiled, float Hidden, float Won, float Solved, float Reserve, float[] Free)
{
    public static Trial Of(int number, LevelStructure level, int icons, E_GameDifficulty difficulty, int deals)
    {
        var plan = new BoardPlan(level);
        var (won, solved, reserve, free) = (0, 0, 0, new float[4]);
        for (var deal = 0; deal < deals; deal++)
        {
            var random = new RandomSource(number * 1000 + deal);
            var board = new Board(plan);
            var triples = new LevelIcons(number, true, icons, random).GetSymbolPairsToUse(plan.Count, 0);
            new Dealer(board, DifficultySetting.Of(difficulty), random).Deal(triples, number == 1);
            var player = new CarefulPlayer(board, random);
            for (var quarter = 0; quarter < 4; quarter++)
            {
                while (!player.HasLost && player.Left > plan.Count * (4 - quarter) / 4)
                    player.Pick();
                free[quarter] += (float)player.CountFree() / deals;
            }
            if (player.Play())
                (won, reserve) = (won + 1, reserve + player.Reserve);
            if (new CarefulPlayer(board, random) { Depth = 9 }.Play())
                solved++;
        }
        var pile = new Pile(plan);
        var hidden = Enumerable.Range(0, plan.Count).Count(pile.IsHidden);
        return new Trial(level, plan.Count, (float)LevelLint.CountVeiled(level) / plan.Count, (float)hidden / plan.Count,
            (float)won / deals, (float)solved / deals, (float)reserve / Math.Max(1, won), free);
    }
}
