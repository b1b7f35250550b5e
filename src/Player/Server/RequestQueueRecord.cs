namespace Morvane.Player;

/// <summary>A request that waits for its answer, as it is stored.</summary>
public sealed class RequestQueueRecord
{
    public string request = "";
    public int request_id;
    public string request_message = "";

    /// <summary>Answered: the request of this number waits no longer.</summary>
    public bool is_processed;
}

public sealed class QueueRequestsContainer
{
    public List<RequestQueueRecord> requests = [];
}
