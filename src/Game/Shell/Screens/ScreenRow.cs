namespace Morvane.Game;

/// <summary>What is said of a screen before it is made.</summary>
public sealed record ScreenRow(E_ScreenType Type, Func<ScreenBase> Make);
