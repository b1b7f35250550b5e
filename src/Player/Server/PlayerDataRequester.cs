using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Requests the player's data from the server, because the game's own data may differ.</summary>
internal sealed class PlayerDataRequester(App app)
{
    private const float MinIntervalSeconds = 5;

    private readonly TaskSlot _requestTask = new(app);
    private double _lastRequestTime = double.MinValue;

    /// <summary>Id of the last request; -1 if there was none.</summary>
    public int LastRequestId { get; private set; } = -1;

    /// <summary>
    /// Requests the data, unless the queue still contains the request from the last login. Sends at most one request per
    /// <see cref="MinIntervalSeconds"/>. If the connection is lost, the request isn't repeated.
    /// </summary>
    public void Request() => _requestTask.Run(C_Request, OverlapMode.Drop);

    private IEnumerator<Wait> C_Request()
    {
        var secondsToWait = _lastRequestTime + MinIntervalSeconds - app.Clock.ElapsedSeconds;
        if (secondsToWait > 0)
            yield return Wait.Seconds((float)secondsToWait);
        // Each login ends with this request. An earlier one would be refused: the server then closes the connection.
        if (!APIManager.IsPlayerAuthed || APIManager.IsQueued(APIManager.UserReload))
            yield break;
        var request = CreateRequest();
        _lastRequestTime = app.Clock.ElapsedSeconds;
        LastRequestId = request.RequestId;
        APIManager.Instance.webSocketManager.Send(request.RequestMessage, APIManager.SlowServerTimeoutSeconds);
    }

    /// <summary>Requests the data as soon as the server has confirmed everything that the player has won or spent.</summary>
    public void RequestWhenServerIsUpToDate() => app.Tasks.Run(C_RequestWhenServerIsUpToDate());

    private IEnumerator<Wait> C_RequestWhenServerIsUpToDate()
    {
        yield return Wait.Until(static () => !APIManager.HasUnconfirmedChanges || !APIManager.IsConnected);
        if (APIManager.IsConnected)
            Request();
    }

    /// <summary>Creates the request. The server only lists the won levels if its totals differ from those in the request.</summary>
    public static WssRequest CreateRequest()
    {
        var levelCount = 0;
        var starCount = 0;
        foreach (var (_, stars) in Progress.WonLevels)
        {
            levelCount++;
            starCount += stars;
        }
        if (levelCount == 0)
            return APIManager.BuildRequest(APIManager.UserReload);
        return APIManager.BuildRequest(APIManager.UserReload, new() { ["levels"] = $"{levelCount}", ["stars"] = $"{starCount}" });
    }
}
