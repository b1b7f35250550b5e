namespace Morvane.Server;

/// <summary>
/// The log for the server operator. Repeated messages are written once per hour, followed by the number of repetitions. I/O errors are ignored, as
/// the log may be on the very disk that is full.
/// </summary>
/// <param name="write">Writes one or more lines to the log.</param>
public sealed class FaultLog(Action<string> write)
{
    /// <summary>
    /// Maximum number of different messages per hour: from the server itself, and caused by clients. Clients have a limit of their own, so that they
    /// can't fill the memory, or suppress messages from the server.
    /// </summary>
    private const int MostKinds = 200, MostOfStrangers = 50;

    private readonly Dictionary<string, (string Text, int Again)> _told = [];
    private long _hour;
    private int _ofStrangers;

    public void Tell(Exception error) => Tell($"{error}", $"{error.GetType()}{error.StackTrace}");

    /// <param name="kind">Messages of the same kind count as repetitions of the first one. By default, the text is used as the kind.</param>
    /// <param name="isOfStrangers">Whether clients can cause any number of such messages.</param>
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
                Write($"Repeated {again} times in the last hour: {text.Split('\n')[0]}");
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
            // There is nowhere else to report this.
        }
    }
}
