using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Which looks of the tiles the player owns, and what the others cost.</summary>
public sealed partial class TilesetsDataSO
{
    public E_TilesetName TilesetToPurchaseName;
    public int TilesetToPurchasePrice;
    public IEnumerator<Wait> LoadTilesetsData() { yield break; }
    public void UpdateTilesets(Data list) { }
    public void MarkTilesetToPurchaseAsPurchased() { }
    public void DeleteAllData() { }
}
