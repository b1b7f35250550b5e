namespace Morvane.Player;

/// <summary>An entry in the file of the <see cref="RequestQueue"/>: an unanswered request, or a note that a request was answered.</summary>
public sealed class RequestQueueRecord
{
    public string request = "";
    public int request_id;
    public string request_message = "";

    /// <summary>True if the request with this <see cref="request_id"/> was answered. The entry then contains nothing else.</summary>
    public bool is_processed;
}

public sealed class QueueRequestsContainer
{
    public List<RequestQueueRecord> requests = [];
}
