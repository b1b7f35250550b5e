namespace Morvane.Game;

/// <summary>Layer of the board. Layer 0 is at the bottom.</summary>
public sealed class MorvaneLayer(int index) : Behaviour
{
    public int layer => index;

    /// <summary>All tiles of the layer in the order of the level file, including picked ones.</summary>
    public List<MorvaneTile> tiles { get; } = [];

    public void AddTile(MorvaneTile tile) => tiles.Add(tile);
    public bool HasAnyActiveTile() => tiles.Exists(tile => tile.Active);

    /// <summary>Returns the tiles that are still on the board.</summary>
    public List<MorvaneTile> GetActiveTiles() => tiles.FindAll(tile => tile.Active);
}
