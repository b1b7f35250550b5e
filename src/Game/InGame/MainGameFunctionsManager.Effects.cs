using Morvane.Rules;

namespace Morvane.Game;

// Effects of the boosters on the tiles.
public sealed partial class MainGameFunctionsManager
{
    private const float TILE_SHUFFLE_DURATION = 0.2f;

    /// <summary>Returns the last picked tile to the board.</summary>
    /// <returns>The tile; null if there is nothing to undo.</returns>
    public MorvaneTile? UndoBooster()
    {
        if (MorvaneBoardManager.Instance!.HistoryOfMovesList is not [.., var last] history)
            return null;
        DropHeldTile();
        history.RemoveAt(history.Count - 1);
        App.Tasks.Run(last.C_Restore(), last.Object);
        return last;
    }

    /// <summary>Finds one to three tiles on the board that form a triple with those in the queue. They may be covered.</summary>
    public List<MorvaneTile> MagicWandBooster()
    {
        var (amount, type) = TileQueue.GetMagicWandTarget(Gameplay.tilesCachedQueue);
        return Level.matchableControl.GetMagicWandTiles(amount, type);
    }

    /// <summary>Shuffles the tiles on the board. Their new types are dealt immediately, but appear only during the animation.</summary>
    public IEnumerator<Wait> C_Shuffle()
    {
        DisableButtons();
        Gameplay.boosterSequenceActive = true;
        DropHeldTile();
        List<MorvaneTile> tiles = Level.AllTiles.FindAll(tile => tile.Active);
        if (QuestionMarkTiles.NewRaffleOnShuffle(tiles.Select(tile => new QuestionMarkTile(tile.TileLayer, tile.originalPosition))))
            foreach (var tile in tiles)
                tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
        new Dealer(Level.Board, Gameplay.Difficulty, App.Random)
            .Shuffle([.. Gameplay.GetQueuedTiles().Select(tile => tile.IndexOnBoard)], Level.SymbolsToBeUsed.Count);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_shuffle);
        foreach (var tile in tiles)
            App.Tasks.Run(tile.C_ShuffleAnimation(TILE_SHUFFLE_DURATION), tile.Object);
        yield return Wait.Seconds(0.15f);
        foreach (var tile in tiles)
            tile.Initialize();
        _shuffleParticles.Object.Position = Level.Object.Position;
        _shuffleParticles.Play();
        yield return Wait.NextFrame;
        Gameplay.boosterSequenceActive = false;
        EnableButtons();
    }

    /// <summary>Drops the tile that the player is holding.</summary>
    private void DropHeldTile()
    {
        if (_tilePreselected is { Active: true } tile)
            tile.NoMoreMovesScreenShown();
        _tilePreselected = null;
    }
}
