namespace Morvane.Server;

/// <summary>The way into the world. Whoever comes first is let in first, but of each address only one at a time.</summary>
internal sealed class Door
{
    private readonly SemaphoreSlim _door = new(1);

    /// <param name="guest">Waits as long as he has taken more than he may, or has not read what he was told.</param>
    /// <param name="ask">What he wants there.</param>
    public async Task Enter(Guest guest, Action ask, CancellationToken stop)
    {
        await guest.Turn.WaitAsync(stop);
        try
        {
            await Task.Delay(guest.Wait, stop);
            await guest.CatchUp(stop);
            await _door.WaitAsync(stop);
            try
            {
                ask();
            }
            finally
            {
                _door.Release();
            }
        }
        finally
        {
            guest.Turn.Release();
        }
    }
}
