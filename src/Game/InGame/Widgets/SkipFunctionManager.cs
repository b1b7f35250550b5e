using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The booster that wins the level at once. Only an ad pays for it.</summary>
public sealed class SkipFunctionManager() : GameFunctionButtonManager(E_BoosterName.skip, int.MaxValue)
{
    protected override string AdPlace => "SkipBooster";
}
