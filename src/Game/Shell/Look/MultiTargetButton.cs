namespace Morvane.Game;

/// <summary>The button class used throughout the game. Its effects are set in the <see cref="MultiTargetButtonConfigs"/> on the button's object.</summary>
public sealed class MultiTargetButton : Button
{
    public MultiTargetButtonConfigs targetConfigs => Object.GetBehaviour<MultiTargetButtonConfigs>()!;
}
