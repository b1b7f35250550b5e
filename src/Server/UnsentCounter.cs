namespace Morvane.Server;

/// <summary>Counts the characters that are still to be sent on a connection to a game or browser.</summary>
/// <param name="closeConnection">Closes the connection without sending the rest.</param>
internal sealed class UnsentCounter(Action closeConnection)
{
    private int _characters;

    public int Characters => Volatile.Read(ref _characters);

    /// <param name="characters">Number of new characters to send. Negative after characters were sent or withdrawn.</param>
    public void Add(int characters) => Interlocked.Add(ref _characters, characters);

    public void CloseConnection() => closeConnection();
}
