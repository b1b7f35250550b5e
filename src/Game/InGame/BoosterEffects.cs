using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Effects of the boosters on the tiles. <see cref="LevelBoosters"/> decides when a booster takes effect, updates the queue, and takes the payment.
/// </summary>
/// <param name="shuffleParticles">Played in the centre of the remaining tiles when they are shuffled.</param>
internal sealed class BoosterEffects(Particles shuffleParticles)
{
    private const float TILE_SHUFFLE_DURATION = 0.2f;

    /// <summary>The last tile that the player has pressed. They may still be holding it.</summary>
    private MorvaneTile? _tilePreselected;

    private static App App => MorvaneGame.App;
    private static LevelLoader Level => MorvaneBoardManager.Instance!.levelLoader;

    public void OnTilePreselected(MorvaneTile tile) => _tilePreselected = tile;

    /// <summary>Drops the tile that the player is holding.</summary>
    private void DropHeldTile()
    {
        if (_tilePreselected is { Active: true } tile)
            tile.NoMoreMovesScreenShown();
        _tilePreselected = null;
    }

    /// <summary>Returns the last picked tile to the board.</summary>
    /// <returns>The tile; null if there is nothing to undo.</returns>
    public MorvaneTile? Undo()
    {
        var pickedTiles = MorvaneBoardManager.Instance!.HistoryOfMovesList;
        if (pickedTiles.Count == 0)
            return null;
        var lastTile = pickedTiles[^1];
        DropHeldTile();
        pickedTiles.RemoveAt(pickedTiles.Count - 1);
        App.Tasks.Run(lastTile.C_Restore(), lastTile.Object);
        return lastTile;
    }

    /// <summary>Finds one to three tiles on the board that form a triple with those in the queue. They may be covered.</summary>
    public List<MorvaneTile> FindMagicWandTiles()
    {
        var (amount, type) = TileQueue.GetMagicWandTarget(Gameplay.tilesCachedQueue);
        return Level.matchableControl.GetMagicWandTiles(amount, type);
    }

    /// <summary>Shuffles the tiles on the board. Their new types are dealt immediately, but appear only during the animation.</summary>
    public IEnumerator<Wait> C_Shuffle()
    {
        Gameplay.boosterSequenceActive = true;
        try
        {
            yield return Wait.For(C_ShuffleTiles());
        }
        finally
        {
            Gameplay.boosterSequenceActive = false;
        }
    }

    private IEnumerator<Wait> C_ShuffleTiles()
    {
        DropHeldTile();
        List<MorvaneTile> tiles = Level.AllTiles.FindAll(tile => tile.Active);
        ShuffleQuestionMarks(tiles);
        ShuffleTypes();

        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_shuffle);
        foreach (var tile in tiles)
            App.Tasks.Run(tile.C_ShuffleAnimation(TILE_SHUFFLE_DURATION), tile.Object);
        yield return Wait.Seconds(0.15f);
        // Show the new types.
        foreach (var tile in tiles)
            tile.Initialize();
        shuffleParticles.Object.Position = GetCentre(tiles);
        shuffleParticles.Play();
        yield return Wait.NextFrame;
    }

    private static Vector2 GetCentre(List<MorvaneTile> tiles)
    {
        var positions = tiles.ConvertAll(static tile => tile.Object.Position);
        return new Box(positions.Aggregate(Vector2.Min), positions.Aggregate(Vector2.Max)).Centre;
    }

    /// <summary>If the level has tiles that show a question mark instead of their type, selects other tiles for that.</summary>
    private static void ShuffleQuestionMarks(List<MorvaneTile> tiles)
    {
        var hasQuestionMarks = QuestionMarkTiles.NewRaffleOnShuffle(tiles.Select(tile => new QuestionMarkTile(tile.TileLayer, tile.originalPosition)));
        if (!hasQuestionMarks)
            return;
        foreach (var tile in tiles)
            tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
    }

    private static void ShuffleTypes()
    {
        int[] queuedTiles = [.. Gameplay.GetQueuedTiles().Select(tile => tile.IndexOnBoard)];
        new Dealer(Level.Board, Gameplay.Difficulty, App.Random).Shuffle(queuedTiles, Level.SymbolsToBeUsed.Count);
    }
}
