namespace Morvane.Server;

/// <summary>
/// The log for the server operator. Each message is written at most once per hour. Repetitions are counted, and their number is written before the
/// first message of a later hour. I/O errors are ignored, as the log may be on the very disk that is full.
/// </summary>
/// <param name="write">Writes one or more lines to the log.</param>
public sealed class FaultLog(Action<string> write)
{
    /// <summary>Maximum number of different messages per hour from the server itself.</summary>
    private const int MaxServerMessagesPerHour = 200;

    /// <summary>
    /// Maximum number of different messages per hour that are caused by clients. Otherwise, clients could fill the memory. Messages from the server
    /// itself have a separate limit, so that clients can't suppress them.
    /// </summary>
    private const int MaxClientMessagesPerHour = 50;

    private readonly Dictionary<string, (string Text, int RepetitionCount)> _reportedMessages = [];

    /// <summary>Full hours since the machine was started.</summary>
    private long _currentHour;
    private int _clientMessageCount;

    /// <summary>Reports an error. Errors of the same type from the same place count as repetitions, even if their messages differ.</summary>
    public void Report(Exception error) => Report($"{error}", $"{error.GetType()}{error.StackTrace}");

    /// <param name="kind">Messages of the same kind count as repetitions of the first one. By default, only messages with the same text do.</param>
    /// <param name="isCausedByClient">
    /// True if clients can cause any number of different messages like this one. Such messages have their own hourly limit, so that they can't
    /// suppress messages from the server.
    /// </param>
    public void Report(string text, string? kind = null, bool isCausedByClient = false)
    {
        lock (_reportedMessages)
        {
            var hour = Environment.TickCount64 / 3_600_000;
            if (hour != _currentHour)
                StartNewHour(hour);
            kind ??= text;
            if (_reportedMessages.TryGetValue(kind, out var reportedMessage))
                _reportedMessages[kind] = (reportedMessage.Text, reportedMessage.RepetitionCount + 1);
            else if (TryCountMessage(isCausedByClient))
            {
                _reportedMessages.Add(kind, (text, RepetitionCount: 0));
                Write(text);
            }
        }
    }

    /// <returns>False if the hourly limit for such messages is reached.</returns>
    private bool TryCountMessage(bool isCausedByClient)
    {
        if (!isCausedByClient)
        {
            var serverMessageCount = _reportedMessages.Count - _clientMessageCount;
            return serverMessageCount < MaxServerMessagesPerHour;
        }
        if (_clientMessageCount >= MaxClientMessagesPerHour)
            return false;
        _clientMessageCount++;
        return true;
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
