using Morvane.Engine;

namespace Morvane.Player;

// A streak of won levels. So far, it is only shown and increased in the developers' demo of effects.
public sealed partial class PlayerProgressSO
{
    private const string StreakKey = "Streak", PossibleZeroStreakKey = "StreakPossibleZeroLevel";

    public static Signal<int> StreakChanged { get; } = new();

    public int Streak
    {
        get => MorvaneGame.App.Preferences.GetInt(StreakKey);
        set
        {
            StreakChanged.Raise(value);
            MorvaneGame.App.Preferences.Set(StreakKey, value);
        }
    }

    /// <summary>Returns the streak. Resets it first if the player has lost a level, and hasn't won or skipped one since.</summary>
    public int GetStreak()
    {
        if (MorvaneGame.App.Preferences.GetInt(PossibleZeroStreakKey) == 1)
        {
            Streak = 0;
            RemovePossibleZeroStreakMark();
        }
        return Streak;
    }

    /// <summary>Called after a loss. The next <see cref="GetStreak"/> resets the streak, unless the player wins or skips a level before.</summary>
    public void MarkStreakToPossibleZero() => MorvaneGame.App.Preferences.Set(PossibleZeroStreakKey, 1);
    public void RemovePossibleZeroStreakMark() => MorvaneGame.App.Preferences.Set(PossibleZeroStreakKey, 0);
    public void OnStreakTriggered() => Streak++;
}
