using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests;

public class ArtTileTests : StoreTest
{
    [Theory]
    [InlineData(12, E_TilesetName.original, true, false)]
    [InlineData(13, E_TilesetName.original, true, true)]
    [InlineData(13, E_TilesetName.mahjong, true, false)]
    [InlineData(13, E_TilesetName.original, false, false)]
    public void Later_levels_of_the_first_tileset_have_it_once_it_has_come(int level, E_TilesetName tileset, bool come, bool has)
    {
        Progress.LastAvailableLevel = level;
        Settings.selectedTileset = tileset;
        // Where developers have switched them on, chance has no say.
        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        ABTests.developersPanelSO.AlwaysArtTilesEnabled = true;
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        if (come)
            AIArtTiles.GetAIArtSpriteSuccess(Sprite.Of("art", picture));
        Assert.Equal(has, AIArtTiles.HasAIArtTiles());
    }

    [Fact]
    public void One_level_in_ten_has_it()
    {
        Progress.LastAvailableLevel = 200;
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        AIArtTiles.GetAIArtSpriteSuccess(Sprite.Of("art", picture));
        Assert.InRange(Enumerable.Range(0, 1000).Count(_ => AIArtTiles.HasAIArtTiles()), 60, 140);
    }
}
