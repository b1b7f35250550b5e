namespace Morvane.Server;

/// <summary>
/// The way into the world. Whoever comes first is let in first, but of each address only one at a time, and players who are there already wait for
/// no newcomer: just after a restart these are a crowd.
/// </summary>
internal sealed class Door
{
    /// <summary>They are all through within some hundredths of a second. A game gives up after one second, or three.</summary>
    private const int Crowd = 100;

    /// <summary>Players who go before a newcomer. A few who ask without pause would else keep all others out.</summary>
    private const int MostInARow = 10;

    private readonly Lock _lines = new();
    private readonly Queue<Task> _players = [], _newcomers = [];
    private bool _isLeading;
    private int _waiting, _inARow;

    /// <summary>
    /// Whoever comes now should rather come again later. After a restart all do at once, and if all were let in to wait, each would have given up
    /// before his turn: the world would do nothing but logins that nobody waits for any more.
    /// </summary>
    public bool IsCrowded => Volatile.Read(ref _waiting) > Crowd;

    /// <param name="guest">Waits as long as he has taken more than he may, or has not read what he was told.</param>
    /// <param name="isNew">He doesn't play yet.</param>
    /// <param name="ask">What he wants there.</param>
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

    /// <summary>One thread leads in all who wait. If each had to be woken for his turn, the world would rest meanwhile, on a busy machine mostly.</summary>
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
