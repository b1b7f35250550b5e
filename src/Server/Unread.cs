namespace Morvane.Server;

/// <summary>What was written for one game or browser and is not read yet, in signs. It lies in the memory.</summary>
/// <param name="hangUp">Ends the line, and what waits for it.</param>
internal sealed class Unread(Action hangUp)
{
    private int _signs;

    public int Signs => Volatile.Read(ref _signs);

    public void Add(int signs) => Interlocked.Add(ref _signs, signs);

    public void HangUp() => hangUp();
}
