namespace Morvane.Game;

/// <summary>Window in which the player selects whether levels are scored by stars and time.</summary>
public sealed class ChangeScoreSystemScreenController() : ChangeOptionScreen<E_ScoreSystem>("score_system_upper",
    (E_ScoreSystem.NoScore, "score_system_none"), (E_ScoreSystem.StarsAndTime, "score_system_stars"))
{
    protected override E_ScoreSystem StoredValue { get => Settings.scoreSystem; set => Settings.ChangeScoreSystem(value); }
}
