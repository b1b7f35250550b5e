namespace Morvane.Game;

/// <summary>The button of the whole game. How it answers a press is said by the <see cref="MultiTargetButtonConfigs"/> beside it.</summary>
public sealed class MultiTargetButton : Button
{
    public MultiTargetButtonConfigs targetConfigs => Object.Get<MultiTargetButtonConfigs>()!;
}
