namespace Morvane.Rules;

/// <summary>
/// Icon and sequence index of a triple: three tiles with the same icon. The triple with index 1 is dealt first, at the top of the board.
/// </summary>
public record struct TripleSetupConfiguration(E_TileType type, int sequenceIndex);

/// <summary>A partly dealt triple, and how many of its tiles are still to be dealt.</summary>
internal readonly record struct HypotheticalQueueSetup(TripleSetupConfiguration setupConfiguration, int amountOfTiles);

/// <summary>Icon of a triple, and how many of its tiles are on the board when the board is shuffled.</summary>
public readonly record struct ShuffleTrippleStatus(E_TileType type, int amount);
