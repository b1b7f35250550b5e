using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>How a level plays, over several deals.</summary>
/// <param name="Won">The share of deals that one careful try cleared.</param>
/// <param name="Solved">The share that a player who digs for hidden triples cleared.</param>
/// <param name="Reserve">How many more tiles the queue could have held at its fullest moment, in games that were won.</param>
/// <param name="Veiled">The share of tiles that lie exactly under a single other one.</param>
/// <param name="Hidden">The share of tiles of which nothing shows at the start.</param>
/// <param name="Free">Tiles to choose from at the start, and when a quarter, a half and three quarters are gone.</param>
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
