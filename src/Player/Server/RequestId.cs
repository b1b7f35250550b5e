namespace Morvane.Player;

/// <summary>Numbers the requests; after a start it goes on behind those that still wait for an answer.</summary>
public static class RequestId
{
    private static int _id = 1;

    /// <summary>A new number each time.</summary>
    public static int Id => _id++;

    public static void Reset(int initialValue = 1)
    {
        _id = initialValue;
        APIManager.Trace($"[APIManager][RequestId][Reset] id {_id}");
    }
}
