namespace Morvane.Rules;

/// <summary>The tiles of a level: where they lie, which are still there, and what each of them shows.</summary>
public sealed class Board(BoardPlan plan)
{
    private readonly TripleSetupConfiguration[] _tiles = new TripleSetupConfiguration[plan.Count];

    public Board(LevelStructure level) : this(new BoardPlan(level))
    {
    }

    public BoardPlan Plan => Pile.Plan;
    public Pile Pile { get; } = new(plan);
    public int Count => _tiles.Length;

    /// <summary>The type of a tile, and the triple that it was dealt with.</summary>
    public ref TripleSetupConfiguration this[int tile] => ref _tiles[tile];
}
