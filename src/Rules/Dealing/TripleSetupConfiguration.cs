namespace Morvane.Rules;

/// <summary>Three tiles that are dealt together. The triple with sequence index 1 is dealt first, at the top of the board.</summary>
public record struct TripleSetupConfiguration(E_TileType type, int sequenceIndex);

/// <summary>What is left to deal of a triple that was split.</summary>
internal readonly record struct HypotheticalQueueSetup(TripleSetupConfiguration setupConfiguration, int amountOfTiles);

/// <summary>How many tiles of one triple lie on the board when it is shuffled.</summary>
public readonly record struct ShuffleTrippleStatus(E_TileType type, int amount);
