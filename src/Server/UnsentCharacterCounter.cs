namespace Morvane.Server;

/// <summary>Counts the characters that are still to be sent on a connection to a game or browser.</summary>
/// <param name="closeConnection">Closes the connection without sending the rest.</param>
internal sealed class UnsentCharacterCounter(Action closeConnection)
{
    private int _count;

    public int Count => Volatile.Read(ref _count);

    /// <param name="change">
    /// Change in the number of unsent characters: positive for new messages, negative for those that were sent or withdrawn.
    /// </param>
    public void Add(int change) => Interlocked.Add(ref _count, change);

    public void CloseConnection() => closeConnection();
}
