namespace Morvane.Server;

/// <summary>
/// The log for the server operator. Repeated messages are written once per hour, followed by the number of repetitions. I/O errors are ignored, as
/// the log may be on the very disk that is full.
/// </summary>
/// <param name="write">Writes one or more lines to the log.</param>
public sealed class FaultLog(Action<string> write)
{
    /// <summary>
    /// Maximum number of different messages per hour. Messages caused by clients have their own limit, so that clients can't fill the memory, or
    /// suppress messages from the server.
    /// </summary>
    private const int MaxServerMessagesPerHour = 200, MaxClientMessagesPerHour = 50;

    private readonly Dictionary<string, (string Text, int Again)> _reportedMessages = [];
    private long _currentHour;
    private int _clientMessageCount;

    public void Report(Exception error) => Report($"{error}", $"{error.GetType()}{error.StackTrace}");

    /// <param name="kind">Messages of the same kind count as repetitions of the first one. Defaults to the text.</param>
    /// <param name="isCausedByClient">Whether clients can cause any number of such messages.</param>
    public void Report(string text, string? kind = null, bool isCausedByClient = false)
    {
        lock (_reportedMessages)
        {
            if (Environment.TickCount64 / 3_600_000 is var hour && hour != _currentHour)
                StartNewHour(hour);
            kind ??= text;
            if (_reportedMessages.TryGetValue(kind, out var known))
                _reportedMessages[kind] = known with { Again = known.Again + 1 };
            else if (isCausedByClient
                ? _clientMessageCount < MaxClientMessagesPerHour
                : _reportedMessages.Count - _clientMessageCount < MaxServerMessagesPerHour)
            {
                _clientMessageCount += isCausedByClient ? 1 : 0;
                _reportedMessages[kind] = (text, 0);
                Write(text);
            }
        }
    }

    private void StartNewHour(long hour)
    {
        _currentHour = hour;
        foreach (var (text, repetitions) in _reportedMessages.Values)
            if (repetitions > 0)
                Write($"Repeated {repetitions} times in the last hour: {text.Split('\n')[0]}");
        _reportedMessages.Clear();
        _clientMessageCount = 0;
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
