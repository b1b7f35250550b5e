namespace Morvane.Rules;

/// <summary>Properties of a tile that the rules of the game need. Implemented by the tiles on the screen, and by <see cref="Tile"/>.</summary>
public interface ITile
{
    E_TileType Type { get; }

    /// <summary>Number of the triple to which the tile belongs. Triples with low numbers mostly lie in the upper layers.</summary>
    int SequenceIndex { get; }

    /// <summary>True if no other tile lies on this one.</summary>
    bool IsUncovered { get; }
}

/// <summary>A tile of a <see cref="Board"/>, for simulations without a user interface.</summary>
public readonly record struct Tile(Board Board, int Index) : ITile
{
    public E_TileType Type => Board[Index].type;
    public int SequenceIndex => Board[Index].sequenceIndex;
    public bool IsUncovered => Board.RemainingTiles.IsFree(Index);
}
