namespace Morvane.Server;

/// <summary>Counts the unsent characters of a connection to a game or browser.</summary>
/// <param name="closeConnection">Closes the connection, and discards what is still to be sent.</param>
internal sealed class UnsentCounter(Action closeConnection)
{
    private int _characters;

    public int Characters => Volatile.Read(ref _characters);

    public void Add(int characters) => Interlocked.Add(ref _characters, characters);

    public void CloseConnection() => closeConnection();
}
