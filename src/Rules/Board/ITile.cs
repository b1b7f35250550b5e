namespace Morvane.Rules;

/// <summary>What the rules ask of a tile in play, whoever draws it.</summary>
public interface ITile
{
    E_TileType Type { get; }

    /// <summary>The triple that it was dealt with; the lower, the nearer to the top.</summary>
    int SequenceIndex { get; }

    /// <summary>Nothing lies on it.</summary>
    bool IsUncovered { get; }
}

/// <summary>One tile of a board, for a game without a screen.</summary>
public readonly record struct Tile(Board Board, int Index) : ITile
{
    public E_TileType Type => Board[Index].type;
    public int SequenceIndex => Board[Index].sequenceIndex;
    public bool IsUncovered => Board.Pile.IsFree(Index);
}
