namespace Morvane.Rules;

/// <summary>
/// A triple, i.e. three tiles with the same icon. Triples are numbered in the order in which they are dealt, from the top of the board down. The first
/// one has the number 1.
/// </summary>
public record struct TripleSetupConfiguration(E_TileType type, int sequenceIndex);

/// <summary>A triple that is only partly dealt. <paramref name="amountOfTiles"/> is the number of tiles that still have to get its icon.</summary>
internal readonly record struct HypotheticalQueueSetup(TripleSetupConfiguration setupConfiguration, int amountOfTiles);

/// <summary>Icon of a triple, and how many of its tiles are on the board when the board is shuffled.</summary>
public readonly record struct ShuffleTrippleStatus(E_TileType type, int amount);
