using Morvane.Rules;

namespace Morvane.Player;

public sealed class TilesetData
{
    public E_TilesetName name = E_TilesetName.original;
    public bool purchased;
}

/// <summary>Saved list of tilesets. A new player owns only the original one.</summary>
public sealed class TilesetsData
{
    public List<TilesetData> tilesets =
        [.. Enum.GetValues<E_TilesetName>().Select(name => new TilesetData { name = name, purchased = name == E_TilesetName.original })];
}
