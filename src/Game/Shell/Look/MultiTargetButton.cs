namespace Morvane.Game;

/// <summary>The button that the whole game uses. Its effects are set in the <see cref="MultiTargetButtonConfigs"/> on the same object.</summary>
public sealed class MultiTargetButton : Button
{
    public MultiTargetButtonConfigs targetConfigs => Object.GetBehaviour<MultiTargetButtonConfigs>()!;
}
