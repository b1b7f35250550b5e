using Morvane.Base;

namespace Morvane.Player;

/// <summary>What is saved of the player's part in a tournament.</summary>
internal interface IPartInTournament
{
    int currentPosition { get; set; }
    bool playerIsParticipating { get; set; }
    bool playerHasCompletedTournament { get; set; }

    /// <summary>It ended while the player took part, and the results are still to be seen.</summary>
    bool tournamentHasFinished { get; set; }
}

/// <summary>The player's part in a tournament, whoever is ranked in it. A better place counts as new until it was shown.</summary>
public abstract class Tournament
{
    private bool _hasReachedNewPosition;
    private JsonData _results;

    private protected abstract IPartInTournament Part { get; }

    /// <summary>Begin and end of the tournament that runs or comes next, as the server told them last.</summary>
    private protected (string Start, string End)? Next { get; private set; }

    /// <summary>Both tournaments end together, but one may still show old results while the other goes on.</summary>
    public abstract DateTime End { get; }

    public bool PlayerIsParticipating => Part.playerIsParticipating;
    public bool PlayerHasCompletedTournament => Part.playerHasCompletedTournament;
    public bool HasPendingRewards => Part.tournamentHasFinished;
    public int Position => Part.currentPosition;
    public int PlayerPreviousPosition { get; set; }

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

    private protected void MoveTo(int position)
    {
        _hasReachedNewPosition = position < Position;
        PlayerPreviousPosition = Position;
        Part.currentPosition = position;
    }

    /// <summary>Keeps the results until they are shown. Whoever doesn't come to see them asks again.</summary>
    private protected void KeepResults(JsonData answer) => _results = answer;

    /// <returns>False while there are none that count, and when they were taken before.</returns>
    private protected bool TakeResults(out JsonData answer)
    {
        (answer, _results) = (_results, default);
        return HasPendingRewards && answer["rankings"].Exists;
    }

    /// <summary>Takes how the tournament stands. While the results of the last one are open, the next waits: the game may end before.</summary>
    /// <param name="tournament">The tournament in the answer to "user_reload".</param>
    /// <param name="resultsStayOpen">Nobody claims them at once.</param>
    /// <param name="eventLength">Seconds, for when no end is told.</param>
    /// <returns>Begin and end of the next one; none while it waits.</returns>
    private protected (string Start, string End)? TakeCourse(JsonData tournament, bool resultsStayOpen, int eventLength)
    {
        double starts = tournament["tournament_starts"].Int, ends = tournament["tournament_ends"].Int;
        // One that runs began when it did, not now: it would be gone as soon as the clock is set back a little.
        if (starts == 0 && ends != 0)
            starts = Math.Min(0, ends - eventLength);
        Next = (LocalTime.Write(LocalTime.In(starts)), LocalTime.Write(LocalTime.In(ends != 0 ? ends : starts + eventLength)));
        if (resultsStayOpen)
        {
            (Part.playerIsParticipating, Part.playerHasCompletedTournament) = (true, false);
            return null;
        }
        Part.playerIsParticipating = tournament["position"].Int > 0;
        Part.playerHasCompletedTournament &= PlayerIsParticipating;
        return Next;
    }
}
