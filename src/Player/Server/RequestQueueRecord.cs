namespace Morvane.Player;

/// <summary>An unanswered request, as <see cref="RequestQueue"/> stores it.</summary>
public sealed class RequestQueueRecord
{
    public string request = "";
    public int request_id;
    public string request_message = "";

    /// <summary>Marks the request with this id as answered. The other members are then empty.</summary>
    public bool is_processed;
}

public sealed class QueueRequestsContainer
{
    public List<RequestQueueRecord> requests = [];
}
