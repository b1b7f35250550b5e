using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The referee of the level that is played: takes tiles into the queue, clears triples, and knows when it is won or lost.</summary>
public sealed partial class MorvaneBoardManager : Behaviour
{
    /// <summary>None outside of a level.</summary>
    public static MorvaneBoardManager? Instance { get; private set; }

    /// <summary>Golden tiles were won for the tournament.</summary>
    public static event Action? GoldenTilesUpdated;

    /// <summary>A tile went into the queue, or back.</summary>
    public static event Action? QueueUpdated;

    /// <summary>The level is lost, and the player has been told.</summary>
    public static event Action? NoMoreMovesLeft;

    /// <summary>What is left on the board can be left to the game.</summary>
    public static event Action? ShowAutoCompleteButton;

    /// <summary>A triple has left the logical queue.</summary>
    public static event Action? TripleMatch;

    /// <summary>The level has ended or is being left.</summary>
    public static event Action? DisableFunctionButtons;

    /// <summary>No tile is left on the board.</summary>
    public bool gameHasFinished { get; private set; }

    /// <summary>So many tiles in the queue lose the level.</summary>
    public int MaxQueueSize => TileQueue.Slots;

    /// <summary>Tiles on the board.</summary>
    public int TileCount { get; private set; }

    internal static void Forget() => (Instance, GoldenTilesUpdated, QueueUpdated, NoMoreMovesLeft, ShowAutoCompleteButton, TripleMatch,
        DisableFunctionButtons) = (null, null, null, null, null, null, null);
}
