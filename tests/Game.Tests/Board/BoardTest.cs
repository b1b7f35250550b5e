using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

/// <summary>Base class for tests that open a level directly. Its tiles are written as letters, one for each type: "AAB".</summary>
public abstract class BoardTest : StoreTest
{
    private const int TilesPerRow = 6;

    protected static MorvaneBoardManager Board => MorvaneBoardManager.Instance!;
    protected static List<MorvaneTile> Tiles => Board.levelLoader.AllTiles;
    protected static string QueueLetters => ToLetters(Gameplay.GetQueuedTiles());
    protected static string BarLetters => ToLetters(MainGameUIController.Instance!.queueBarVisualController.GetTiles());
    protected static string BoardLetters => ToLetters(Tiles.Where(tile => tile.Active));
    protected static bool IsSaved => SaveLoadManager.FileExists(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");

    private static string ToLetters(IEnumerable<MorvaneTile> tiles) => string.Concat(tiles.Select(tile => (char)('A' - 1 + (int)tile.Type)));

    /// <summary>Opens a level with the given tiles, in rows of six from top to bottom.</summary>
    /// <param name="tiles">Tiles of the upper layer, which are all free.</param>
    /// <param name="lowerTiles">Tiles of the lower layer. Each lies below the tile with the same index in <paramref name="tiles"/>, if there is one.</param>
    /// <param name="waitSeconds">Seconds to wait for the last tiles to appear.</param>
    protected void LayTiles(string tiles, string lowerTiles = "", float waitSeconds = 0.5f)
    {
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tiles.Length + lowerTiles.Length };
        foreach (var kinds in new[] { lowerTiles, tiles }.Where(kinds => kinds.Length > 0))
            level.layers.Add(new LayerStructure
            {
                index = level.layers.Count,
                stones = [.. kinds.Select((_, i) => new Vector2(i % TilesPerRow, i / TilesPerRow))],
                tilesDataList = [.. kinds.Select((kind, i) => new TileData(true, false, (E_TileType)(kind - 'A' + 1), i / 3 + 1))],
            });
        level.currentLevelTotalTiles = level.tilesAmount;
        Progress.SaveCurrentLevelState(level);
        OpenLevel();
        Pilot.Wait(waitSeconds);
        Progress.ClearCurrentLevelStatus();
    }

    /// <summary>Opens the player's current level.</summary>
    protected void OpenLevel()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => Gameplay.playerIsInGameplay);
    }

    protected void WaitFor(Func<bool> condition)
    {
        for (var frame = 0; !condition(); frame++)
        {
            Assert.True(frame < 600, "The condition was not met within ten seconds");
            Pilot.RunFrame();
        }
    }

    /// <summary>Taps ten tiles per second.</summary>
    /// <param name="indices">Indices in <see cref="Tiles"/>, which begins with the lower layer.</param>
    protected void TapTiles(params ReadOnlySpan<int> indices)
    {
        foreach (var index in indices)
        {
            var pixel = Pilot.App.Camera.WorldToScreen(Tiles[index].tileSprite.Object.Position);
            Pilot.App.Pointer.Press(pixel);
            Pilot.Wait(0.05f);
            Pilot.App.Pointer.Release(pixel);
            Pilot.Wait(0.05f);
        }
    }

    protected void UseBooster(E_BoosterName booster)
    {
        Inventory.AddBoosterToInventory(booster, 1, true, "test");
        GameFunctionButtonManager.TriggerBooster(booster, E_BoosterOrigin.inventory, 0);
    }
}
