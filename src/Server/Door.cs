namespace Morvane.Server;

/// <summary>
/// Queue for all requests that use the game server state. Each client address can have only one request in the queue. Requests of logged-in players
/// come before logins, as all games log in at once after a restart.
/// </summary>
internal sealed class Door
{
    /// <summary>
    /// Number of queued requests above which new connections are rejected. The server handles this many within some hundredths of a second. So games
    /// get their response in time, as they wait for one to three seconds.
    /// </summary>
    private const int Crowd = 100;

    /// <summary>
    /// How many requests of logged-in players are handled before one login. Otherwise, a few busy players could keep everybody else from logging in.
    /// </summary>
    private const int MostInARow = 10;

    private readonly Lock _lines = new();
    private readonly Queue<Task> _players = [], _newcomers = [];
    private bool _isLeading;
    private int _waiting, _inARow;

    /// <summary>
    /// Whether to reject new connections, so that games try again later. After a restart, all games connect at once. If all of them were queued,
    /// they would time out before their turn, and the server would only handle logins of games that have given up.
    /// </summary>
    public bool IsCrowded => Volatile.Read(ref _waiting) > Crowd;

    /// <param name="guest">
    /// The client's address, with its limits. The request waits while they are exceeded, or while too many responses to this address are unread.
    /// </param>
    /// <param name="isNew">True for games that are logging in, and for web pages. Their requests have a lower priority.</param>
    /// <param name="ask">Handles the request. Called when its turn has come.</param>
    public async Task Enter(Guest guest, bool isNew, Action ask, CancellationToken stop)
    {
        await guest.Turn.WaitAsync(stop);
        try
        {
            await Task.Delay(guest.Wait, stop);
            await guest.CatchUp(stop);
            Interlocked.Increment(ref _waiting);
            await Line(isNew ? _newcomers : _players, () =>
            {
                Interlocked.Decrement(ref _waiting);
                stop.ThrowIfCancellationRequested();
                ask();
            });
        }
        finally
        {
            guest.Turn.Release();
        }
    }

    private Task Line(Queue<Task> line, Action ask)
    {
        var turn = new Task(ask, TaskCreationOptions.RunContinuationsAsynchronously);
        lock (_lines)
        {
            line.Enqueue(turn);
            if (_isLeading)
                return turn;
            _isLeading = true;
        }
        ThreadPool.UnsafeQueueUserWorkItem(static door => door.Lead(), this, preferLocal: false);
        return turn;
    }

    /// <summary>
    /// Handles queued requests on one thread until the queue is empty. Waking up a thread for each request would take longer, especially on busy
    /// machines.
    /// </summary>
    private void Lead()
    {
        while (Next() is { } turn)
            turn.RunSynchronously(TaskScheduler.Default);
    }

    private Task? Next()
    {
        lock (_lines)
        {
            var line = _players.Count > 0 && (_newcomers.Count == 0 || _inARow < MostInARow) ? _players : _newcomers;
            if (line.TryDequeue(out var turn))
                _inARow = line == _players ? _inARow + 1 : 0;
            else
                _isLeading = false;
            return turn;
        }
    }
}
