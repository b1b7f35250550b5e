using Morvane.Base;

namespace Morvane.Player;

/// <summary>Saved state of the player's participation in a tournament.</summary>
internal interface ITournamentParticipation
{
    int currentPosition { get; set; }
    bool playerIsParticipating { get; set; }
    bool playerHasCompletedTournament { get; set; }

    /// <summary>True if the player took part until the end, and hasn't seen the results yet.</summary>
    bool tournamentHasFinished { get; set; }
}

/// <summary>
/// The player's participation in the golden tile tournament or the club tournament. An improved position counts as new until the player has seen it.
/// </summary>
public abstract class Tournament
{
    private bool _hasReachedNewPosition;

    /// <summary>Response with the results of the finished tournament. Empty if there is none, or if it was already processed.</summary>
    private JsonData _results;

    private protected abstract ITournamentParticipation Participation { get; }

    /// <summary>Start and end of the current or next tournament according to the server, in the format of <see cref="LocalTime.Format"/>.</summary>
    private protected (string StartDate, string EndDate)? NextDates { get; private set; }

    /// <summary>
    /// End of the tournament. While results are pending, this is still the end of the finished tournament. The golden tile tournament and the club
    /// tournament can therefore have different ends.
    /// </summary>
    public abstract DateTime EndDate { get; }

    public bool PlayerIsParticipating => Participation.playerIsParticipating;
    public bool PlayerHasCompletedTournament => Participation.playerHasCompletedTournament;
    public bool HasPendingRewards => Participation.tournamentHasFinished;

    /// <summary>Position in the rankings: that of the player, or that of their club in the club tournament.</summary>
    public int Position => Participation.currentPosition;
    public int PlayerPreviousPosition { get; set; }

    /// <summary>Whether the latest update has improved the position. Set this to false when the player has seen the position.</summary>
    public bool PlayerHasReachedNewPosition
    {
        get => _hasReachedNewPosition;
        set
        {
            _hasReachedNewPosition = value;
            if (!value)
                PlayerPreviousPosition = Position;
        }
    }

    /// <summary>Whether a tournament with these saved dates is running. False if there is no saved end.</summary>
    private protected static bool IsNowBetween(string startDate, string endDate)
    {
        var now = LocalTime.Now;
        return LocalTime.Parse(startDate) <= now && now < LocalTime.Parse(endDate);
    }

    private protected void UpdatePosition(int position)
    {
        _hasReachedNewPosition = position < Position;
        PlayerPreviousPosition = Position;
        Participation.currentPosition = position;
    }

    /// <summary>Discards the data that is only held in memory. Called when the saved state was replaced, e.g. by that of another player.</summary>
    private protected void ResetUnsavedState()
    {
        _results = default;
        NextDates = null;
        // This also resets PlayerPreviousPosition.
        PlayerHasReachedNewPosition = false;
    }

    /// <summary>Stores the results in memory until they are shown. If the game is closed before that, it requests the results again.</summary>
    private protected void StoreResults(JsonData response) => _results = response;

    /// <returns>False if there are no valid results, or if they were already processed.</returns>
    private protected bool TryTakeResults(out JsonData response)
    {
        response = _results;
        _results = default;
        return HasPendingRewards && response["rankings"].Exists;
    }

    /// <summary>Updates <see cref="NextDates"/> from the server.</summary>
    /// <param name="tournament">Data from the response to "user_reload".</param>
    /// <param name="eventLengthSeconds">Length of the tournament in seconds. Used for dates that the server doesn't send.</param>
    private protected void UpdateNextDates(JsonData tournament, int eventLengthSeconds) => NextDates = ReadDates(tournament, eventLengthSeconds);

    /// <summary>
    /// Updates the player's participation from the server. While results are pending, the player still counts as a participant of the finished tournament.
    /// Otherwise, the reward would be lost if the game was closed before crediting it.
    /// </summary>
    /// <param name="position">Position in the current tournament according to the server; 0 if the player doesn't take part.</param>
    /// <param name="keepsPendingResults">Whether there are pending results that aren't claimed immediately.</param>
    private protected void UpdateParticipation(int position, bool keepsPendingResults)
    {
        Participation.playerIsParticipating = keepsPendingResults || position > 0;
        if (keepsPendingResults || !PlayerIsParticipating)
            Participation.playerHasCompletedTournament = false;
    }

    private static (string StartDate, string EndDate) ReadDates(JsonData tournament, int eventLengthSeconds)
    {
        double secondsUntilStart = tournament["tournament_starts"].Int;
        double secondsUntilEnd = tournament["tournament_ends"].Int;
        // For a running tournament, the server sends 0 as its start. Calculate the real start, otherwise the tournament would disappear when the
        // clock is set back a little.
        if (secondsUntilStart == 0 && secondsUntilEnd != 0)
            secondsUntilStart = Math.Min(0, secondsUntilEnd - eventLengthSeconds);
        if (secondsUntilEnd == 0)
            secondsUntilEnd = secondsUntilStart + eventLengthSeconds;
        return (LocalTime.Format(LocalTime.GetTimeFromNow(secondsUntilStart)), LocalTime.Format(LocalTime.GetTimeFromNow(secondsUntilEnd)));
    }
}
