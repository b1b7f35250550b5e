using Morvane.Rules;

namespace Morvane.Game;

// What the boosters do.
public sealed partial class MainGameFunctionsManager
{
    private const float TILE_SHUFFLE_DURATION = 0.2f;

    /// <summary>The newest tile that can go back; it is on its way.</summary>
    public MorvaneTile? UndoBooster()
    {
        if (MorvaneBoardManager.Instance!.HistoryOfMovesList is not [.., var last] history)
            return null;
        DropPreselected();
        history.RemoveAt(history.Count - 1);
        App.Tasks.Run(last.C_Restore(), last.Object);
        return last;
    }

    /// <summary>What completes a triple, wherever on the board it lies.</summary>
    public List<MorvaneTile> MagicWandBooster()
    {
        var (amount, type) = TileQueue.WantedFromMagicWand(Gameplay.tilesCachedQueue);
        return Level.matchableControl.GetMagicWandTiles(amount, type);
    }

    /// <summary>All tiles of the board fly out, and come back as others. They are dealt anew at once, and show it later.</summary>
    public IEnumerator<Wait> C_Shuffle()
    {
        DisableButtons();
        Gameplay.boosterSequenceActive = true;
        DropPreselected();
        List<MorvaneTile> tiles = Level.AllTiles.FindAll(tile => tile.Active);
        if (QuestionMarkTiles.NewRaffleOnShuffle(tiles.Select(tile => new QuestionMarkTile(tile.TileLayer, tile.originalPosition))))
            foreach (var tile in tiles)
                tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
        new Dealer(Level.Board, Gameplay.Difficulty, App.Random)
            .Redeal([.. Gameplay.QueueOnScreen().Select(tile => tile.Number)], Level.SymbolsToBeUsed.Count);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_shuffle);
        foreach (var tile in tiles)
            App.Tasks.Run(tile.C_ShuffleAnimation(TILE_SHUFFLE_DURATION), tile.Object);
        yield return Wait.Seconds(0.15f);
        foreach (var tile in tiles)
            tile.Initialize();
        _shuffleParticles.Object.Position = Level.Object.Position;
        _shuffleParticles.Play();
        yield return Wait.Frame;
        Gameplay.boosterSequenceActive = false;
        EnableButtons();
    }

    /// <summary>Whatever the player holds sinks back.</summary>
    private void DropPreselected()
    {
        if (_tilePreselected is { Active: true } tile)
            tile.NoMoreMovesScreenShown();
        _tilePreselected = null;
    }
}
