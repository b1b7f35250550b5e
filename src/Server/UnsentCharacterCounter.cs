namespace Morvane.Server;

/// <summary>Counts the characters that are still to be sent on a connection to a game or browser.</summary>
/// <param name="closeConnection">Closes the connection without sending the rest.</param>
internal sealed class UnsentCharacterCounter(Action closeConnection)
{
    private int _count;

    public int Count => Volatile.Read(ref _count);

    /// <param name="characters">Number of new characters to send. Negative after characters were sent or withdrawn.</param>
    public void Add(int characters) => Interlocked.Add(ref _count, characters);

    public void CloseConnection() => closeConnection();
}
