using System.Numerics;

namespace Morvane.Game;

/// <summary>Makes an effect as large as the board is drawn.</summary>
public sealed class ParticlesScaleHelper : Behaviour
{
    protected override void OnEnabled() => Object.LocalScale = new Vector2(Gameplay.currentBoardTotalScale);
}
