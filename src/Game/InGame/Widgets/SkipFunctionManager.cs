using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Button of the booster that wins the level immediately. The player can only get this booster by watching an ad, not for coins.
/// So far, only <see cref="DevTools.EffectsDemo"/> uses the button.
/// </summary>
public sealed class SkipFunctionManager() : GameFunctionButtonManager(E_BoosterName.skip, int.MaxValue)
{
    protected override string AdPlacement => "SkipBooster";
}
