namespace Morvane.Server;

/// <summary>Counts the characters that are in memory until they are sent to a game or browser.</summary>
/// <param name="hangUp">Closes the connection, and discards what is still to be sent.</param>
internal sealed class Unread(Action hangUp)
{
    private int _signs;

    public int Signs => Volatile.Read(ref _signs);

    public void Add(int signs) => Interlocked.Add(ref _signs, signs);

    public void HangUp() => hangUp();
}
