using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The button of a booster.</summary>
public sealed class GameFunctionButtonManager : Behaviour
{
    /// <summary>It is to be used: how it is paid, and what it costs in coins.</summary>
    public static event Action<E_BoosterName, E_BoosterOrigin, int>? BoosterButtonPressed;

    internal static void Forget() => BoosterButtonPressed = null;

    internal static void Press(E_BoosterName booster, E_BoosterOrigin origin, int cost) => BoosterButtonPressed?.Invoke(booster, origin, cost);
}
