using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests.GameContent;

public class ArtTileTests : StoreTest
{
    [Theory]
    [InlineData(12, E_TilesetName.original, true, false)]
    [InlineData(13, E_TilesetName.original, true, true)]
    [InlineData(13, E_TilesetName.mahjong, true, false)]
    [InlineData(13, E_TilesetName.original, false, false)]
    public void Art_tiles_need_level_13_the_original_tileset_and_their_picture(int level, E_TilesetName tileset, bool downloaded, bool expected)
    {
        Progress.LastAvailableLevel = level;
        Settings.selectedTileset = tileset;
        // With this option for developers, art tiles don't depend on chance.
        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        ABTests.developersPanelSO.AlwaysArtTilesEnabled = true;
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        if (downloaded)
            AIArtTiles.GetAIArtSpriteSuccess(Sprite.Create("art", picture));
        Assert.Equal(expected, AIArtTiles.HasAIArtTiles());
    }

    [Fact]
    public void About_one_level_in_ten_has_art_tiles()
    {
        Progress.LastAvailableLevel = 200;
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        AIArtTiles.GetAIArtSpriteSuccess(Sprite.Create("art", picture));
        Assert.InRange(Enumerable.Range(0, 1000).Count(_ => AIArtTiles.HasAIArtTiles()), 60, 140);
    }
}
