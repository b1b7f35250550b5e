using Morvane.Engine;

namespace Morvane.Game;

/// <summary>What the player sees after a won level. It is built once, and counts in anew after each.</summary>
public abstract class ResultScreen : Behaviour
{
    /// <summary>The columns of side buttons stand beside it.</summary>
    public UIRect Sun { get; private set; } = null!;

    protected override void OnCreated() => Sun = Rect.AddRect("Sun").Centred(621, 478).Pin(Side.Top);

    /// <summary>Lets everything come in turn; at its end it moves the game to game_result_final. It may be paused for the shop.</summary>
    public abstract IEnumerator<Wait> C_RunResultScreenAnimations();

    /// <summary>Everything at once, for players who don't want to wait.</summary>
    public abstract void InstantShowResultScreen();
}
