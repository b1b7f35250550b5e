using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Counts fast triples in a row, for which the player is praised. Depending on the A/B test group, a triple is fast if the player picked at most three
/// tiles for it, or if it followed the previous triple within four seconds.
/// </summary>
public sealed class EncouragementSO
{
    private const int MaxPicksPerTriple = 3;
    private const float MaxSecondsBetweenTriples = 4;

    private int _tilesTappedCounter, _streak;
    private TaskSlot? _speedStreakHandle;

    /// <summary>Raised with the length of the streak each time it grows to 2 or more triples.</summary>
    public event Action<int>? StreakIncreased;

    /// <summary>Called for each tile that moves from the board to the queue.</summary>
    public void IncreaseTilesTapped()
    {
        if (!ABTests.AudioEncouragementEfficiency)
            return;
        _tilesTappedCounter++;
        if (_tilesTappedCounter > MaxPicksPerTriple)
        {
            _tilesTappedCounter = 0;
            _streak = 0;
        }
    }

    /// <summary>Called after <see cref="IncreaseTilesTapped"/> if the tile has completed a triple.</summary>
    public void RegisterMatch()
    {
        if (!ABTests.AudioEncouragementIsActive)
            return;
        _tilesTappedCounter = 0;
        _streak++;
        if (_streak > 1)
            StreakIncreased?.Invoke(_streak);
        if (ABTests.AudioEncouragementSpeed)
        {
            _speedStreakHandle ??= new TaskSlot(MorvaneGame.App);
            _speedStreakHandle.Run(C_EndSpeedStreak);
        }
    }

    private IEnumerator<Wait> C_EndSpeedStreak()
    {
        yield return Wait.Seconds(MaxSecondsBetweenTriples);
        _streak = 0;
    }

    /// <summary>Called when a level begins, and when the player uses a booster.</summary>
    public void ResetStreak()
    {
        _tilesTappedCounter = 0;
        _streak = 0;
        _speedStreakHandle?.Kill();
    }
}
