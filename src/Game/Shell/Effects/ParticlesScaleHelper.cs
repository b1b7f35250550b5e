using System.Numerics;

namespace Morvane.Game;

/// <summary>Scales an effect by the same factor as the board.</summary>
public sealed class ParticlesScaleHelper : Behaviour
{
    protected override void OnEnabled() => Object.LocalScale = new Vector2(Gameplay.currentBoardTotalScale);
}
