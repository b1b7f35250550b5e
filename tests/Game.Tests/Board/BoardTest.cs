using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

/// <summary>Base class for tests that open a level directly. Its tiles are written as letters, one for each type: "AAB".</summary>
public abstract class BoardTest : StoreTest
{
    private const int Row = 6;

    protected static MorvaneBoardManager Board => MorvaneBoardManager.Instance!;
    protected static List<MorvaneTile> Tiles => Board.levelLoader.AllTiles;
    protected static string Queue => Letters(Gameplay.GetQueuedTiles());
    protected static string Bar => Letters(MainGameUIController.Instance!.queueBarVisualController.GetTiles());
    protected static string OnBoard => Letters(Tiles.Where(tile => tile.Active));
    protected static bool IsSaved => SaveLoadManager.FileExists(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");

    private static string Letters(IEnumerable<MorvaneTile> tiles) => string.Concat(tiles.Select(tile => (char)('A' - 1 + (int)tile.Type)));

    /// <summary>Opens a level with the given tiles, in rows of six from top to bottom.</summary>
    /// <param name="tiles">Tiles of the upper layer, which are all free.</param>
    /// <param name="under">Tiles of the lower layer. Each lies below the tile with the same index in <paramref name="tiles"/>, if there is one.</param>
    /// <param name="wait">Seconds to wait for the last tiles to appear.</param>
    protected void Lay(string tiles, string under = "", float wait = 0.5f)
    {
        var level = new LevelStructure { levelIndex = Progress.CurrentlyPlayingLevel, tilesAmount = tiles.Length + under.Length };
        foreach (var kinds in new[] { under, tiles }.Where(kinds => kinds.Length > 0))
            level.layers.Add(new LayerStructure
            {
                index = level.layers.Count,
                stones = [.. kinds.Select((_, i) => new Vector2(i % Row, i / Row))],
                tilesDataList = [.. kinds.Select((kind, i) => new TileData(true, false, (E_TileType)(kind - 'A' + 1), i / 3 + 1))],
            });
        level.currentLevelTotalTiles = level.tilesAmount;
        Progress.SaveCurrentLevelState(level);
        Open();
        Pilot.Wait(wait);
        Progress.ClearCurrentLevelStatus();
    }

    /// <summary>Opens the player's current level.</summary>
    protected void Open()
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
    /// <param name="numbers">Indices in <see cref="Tiles"/>, which begins with the lower layer.</param>
    protected void Tap(params ReadOnlySpan<int> numbers)
    {
        foreach (var number in numbers)
        {
            var at = Pilot.App.Camera.WorldToScreen(Tiles[number].tileSprite.Object.Position);
            Pilot.App.Pointer.Press(at);
            Pilot.Wait(0.05f);
            Pilot.App.Pointer.Release(at);
            Pilot.Wait(0.05f);
        }
    }

    protected void Use(E_BoosterName booster)
    {
        Inventory.AddBoosterToInventory(booster, 1, true, "test");
        GameFunctionButtonManager.TriggerBooster(booster, E_BoosterOrigin.inventory, 0);
    }
}
