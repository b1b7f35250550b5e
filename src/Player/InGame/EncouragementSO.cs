using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Counts the good triples in a row. A good one costs no more than three taps or, for some players, no more than four seconds.</summary>
public sealed class EncouragementSO
{
    private const int MostTaps = 3;
    private const float LongestPause = 4;

    private int _tilesTappedCounter, _streak;
    private TaskSlot? _speedStreakHandle;

    /// <summary>Another good triple; the first of a run is not told.</summary>
    public event Action<int>? StreakIncreased;

    /// <summary>A tile was taken into the queue, by whomever.</summary>
    public void IncreaseTilesTapped()
    {
        if (ABTests.AudioEncouragementEfficiency && ++_tilesTappedCounter > MostTaps)
            (_tilesTappedCounter, _streak) = (0, 0);
    }

    /// <summary>That tile completed a triple.</summary>
    public void RegisterMatch()
    {
        if (!ABTests.AudioEncouragementIsActive)
            return;
        _tilesTappedCounter = 0;
        if (++_streak > 1)
            StreakIncreased?.Invoke(_streak);
        if (ABTests.AudioEncouragementSpeed)
            (_speedStreakHandle ??= new TaskSlot(MorvaneGame.App)).Run(C_EndOfSpeed);
    }

    private IEnumerator<Wait> C_EndOfSpeed()
    {
        yield return Wait.Seconds(LongestPause);
        _streak = 0;
    }

    /// <summary>A level begins, or a booster has helped.</summary>
    public void ResetStreak()
    {
        (_tilesTappedCounter, _streak) = (0, 0);
        _speedStreakHandle?.Kill();
    }
}
