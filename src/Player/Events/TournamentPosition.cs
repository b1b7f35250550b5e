namespace Morvane.Player;

/// <summary>A place in a tournament. A change for the better is news until it was shown.</summary>
public abstract class TournamentPosition
{
    private bool _hasReachedNewPosition;

    private protected abstract int Position { get; set; }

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
        Position = position;
    }
}
