namespace Morvane.Server;

/// <summary>The way into the world. Whoever comes first is let in first, but of each address only one at a time.</summary>
internal sealed class Door
{
    /// <summary>They are all through within some hundredths of a second. A game gives up after one second, or three.</summary>
    private const int Crowd = 100;

    /// <summary>One thread leads in all who wait. If each had to be woken for his turn, the world would rest meanwhile, on a busy machine mostly.</summary>
    private readonly TaskScheduler _oneByOne = new ConcurrentExclusiveSchedulerPair().ExclusiveScheduler;
    private int _waiting;

    /// <summary>
    /// Whoever comes now should rather come again later. After a restart all do at once, and if all were let in to wait, each would have given up
    /// before his turn: the world would do nothing but logins that nobody waits for any more.
    /// </summary>
    public bool IsCrowded => Volatile.Read(ref _waiting) > Crowd;

    /// <param name="guest">Waits as long as he has taken more than he may, or has not read what he was told.</param>
    /// <param name="ask">What he wants there.</param>
    public async Task Enter(Guest guest, Action ask, CancellationToken stop)
    {
        await guest.Turn.WaitAsync(stop);
        try
        {
            await Task.Delay(guest.Wait, stop);
            await guest.CatchUp(stop);
            Interlocked.Increment(ref _waiting);
            await Task.Factory.StartNew(() =>
            {
                Interlocked.Decrement(ref _waiting);
                stop.ThrowIfCancellationRequested();
                ask();
            }, default, TaskCreationOptions.RunContinuationsAsynchronously, _oneByOne);
        }
        finally
        {
            guest.Turn.Release();
        }
    }
}
