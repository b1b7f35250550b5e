using Morvane.Rules;

namespace Morvane.Game.Tests.GameContent;

public class TilesetsTests : StoreTest
{
    [Theory]
    [InlineData("[1,4]", "1 4")]
    [InlineData("[]", "")]
    [InlineData("[1,99]", "1")]
    public void The_list_from_the_server_replaces_the_players_tilesets_except_for_unknown_ones(string list, string owned)
    {
        Tilesets.UpdateTilesets(Parse(list));
        Restart();
        Assert.Equal(owned, string.Join(' ', Tilesets.Tilesets.Where(tileset => tileset.purchased).Select(tileset => (int)tileset.name)));
    }

    [Fact]
    public void Tilesets_have_the_right_prices_and_a_purchased_one_is_saved()
    {
        Assert.Equal([0, 250, 600, 800, 1200, 2500], Enum.GetValues<E_TilesetName>().Select(Tilesets.GetTilesetPrice));
        Tilesets.TilesetToPurchaseName = E_TilesetName.candy;
        Tilesets.MarkTilesetToPurchaseAsPurchased();
        Restart();
        Assert.Equal([E_TilesetName.original, E_TilesetName.candy],
            Tilesets.Tilesets.Where(tileset => tileset.purchased).Select(tileset => tileset.name));
    }
}
