namespace Morvane.Game;

/// <summary>One storey of the board, 0 at the bottom; its tiles are in the order of the level file.</summary>
public sealed class MorvaneLayer(int index) : Behaviour
{
    public int layer => index;

    /// <summary>All that began here, also those that are gone.</summary>
    public List<MorvaneTile> tiles { get; } = [];

    public void AddTile(MorvaneTile tile) => tiles.Add(tile);
    public bool HasAnyActiveTile() => tiles.Exists(tile => tile.Active);

    /// <summary>Those that lie there.</summary>
    public List<MorvaneTile> GetActiveTiles() => tiles.FindAll(tile => tile.Active);
}
