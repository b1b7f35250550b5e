namespace Morvane.Game;

/// <summary>The button class of the whole game. Its effects are set in the <see cref="MultiTargetButtonConfigs"/> on the same object.</summary>
public sealed class MultiTargetButton : Button
{
    public MultiTargetButtonConfigs targetConfigs => Object.GetBehaviour<MultiTargetButtonConfigs>()!;
}
