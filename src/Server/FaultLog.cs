namespace Morvane.Server;

/// <summary>
/// What the server tells whoever runs it: each thing once, and after an hour how often it has happened since. It never fails itself:
/// the log may lie on the very disk that is full.
/// </summary>
/// <param name="write">Takes a line or more.</param>
public sealed class FaultLog(Action<string> write)
{
    /// <summary>
    /// Nobody reads so many different ones; and who makes them up must not fill the memory with them, nor keep the others from being told.
    /// </summary>
    private const int MostKinds = 200, MostOfStrangers = 50;

    private readonly Dictionary<string, (string Text, int Again)> _told = [];
    private long _hour;
    private int _ofStrangers;

    public void Tell(Exception error) => Tell($"{error}", $"{error.GetType()}{error.StackTrace}");

    /// <param name="kind">What makes it the same as another one; the text itself if not given.</param>
    /// <param name="isOfStrangers">Anybody can have it told, in any number.</param>
    public void Tell(string text, string? kind = null, bool isOfStrangers = false)
    {
        lock (_told)
        {
            if (Environment.TickCount64 / 3_600_000 is var hour && hour != _hour)
                CountAgain(hour);
            kind ??= text;
            if (_told.TryGetValue(kind, out var known))
                _told[kind] = known with { Again = known.Again + 1 };
            else if (isOfStrangers ? _ofStrangers < MostOfStrangers : _told.Count - _ofStrangers < MostKinds)
            {
                _ofStrangers += isOfStrangers ? 1 : 0;
                _told[kind] = (text, 0);
                Write(text);
            }
        }
    }

    private void CountAgain(long hour)
    {
        _hour = hour;
        foreach (var (text, again) in _told.Values)
            if (again > 0)
                Write($"{again} times more in the last hour: {text.Split('\n')[0]}");
        _told.Clear();
        _ofStrangers = 0;
    }

    private void Write(string text)
    {
        try
        {
            write($"{DateTime.UtcNow:yyyy-MM-dd HH:mm:ss} {text}");
        }
        catch (Exception error) when (error is IOException or ObjectDisposedException or UnauthorizedAccessException)
        {
            // There is nobody left to tell.
        }
    }
}
