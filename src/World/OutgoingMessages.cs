namespace Morvane.World;

/// <summary>Responses and push messages that will be sent once all changes are saved.</summary>
internal sealed class OutgoingMessages
{
    private List<(Session To, string Message)> _messages = [];

    public int Count => _messages.Count;

    public void Add(Session to, string message) => Insert(_messages.Count, to, message);

    public void Insert(int index, Session to, string message)
    {
        _messages.Insert(index, (to, message));
        to.ChangeUnsentCharacterCount(message.Length);
    }

    /// <summary>Removes all messages from this index on.</summary>
    public void Withdraw(int firstIndex)
    {
        foreach (var (to, message) in _messages[firstIndex..])
            to.ChangeUnsentCharacterCount(-message.Length);
        _messages.RemoveRange(firstIndex, _messages.Count - firstIndex);
    }

    /// <summary>Removes all messages without sending them, and closes the connections for which they were meant.</summary>
    public void CloseRecipients()
    {
        foreach (var (to, _) in _messages)
            to.Close();
        _messages.Clear();
    }

    /// <summary>Removes and returns all messages, in the order in which they must be sent.</summary>
    public List<(Session To, string Message)> TakeAll()
    {
        var messages = _messages;
        _messages = [];
        return messages;
    }
}
