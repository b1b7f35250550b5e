namespace Morvane.Game;

/// <summary>Type of a screen, and the function that creates it.</summary>
public sealed record ScreenRow(E_ScreenType Type, Func<ScreenBase> Factory);
