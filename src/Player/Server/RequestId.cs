namespace Morvane.Player;

/// <summary>Generates the ids of requests. When the game starts, new ids continue after those of the stored requests.</summary>
public static class RequestId
{
    private static int _id = 1;

    public static int TakeNext() => _id++;

    public static void Reset(int initialValue = 1)
    {
        _id = initialValue;
        APIManager.Trace($"[APIManager][RequestId][Reset] id {_id}");
    }
}
