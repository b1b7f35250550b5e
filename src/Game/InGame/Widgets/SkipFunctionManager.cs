using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Button of the booster that wins the level immediately. The player can't buy it with coins, and has to watch an ad.</summary>
public sealed class SkipFunctionManager() : GameFunctionButtonManager(E_BoosterName.skip, int.MaxValue)
{
    protected override string AdPlacement => "SkipBooster";
}
