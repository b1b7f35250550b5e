using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Requests the player's data with "user_reload", and passes it to the modules.
public sealed partial class APIManager
{
    internal const string UserReload = "user_reload";

    /// <summary>Minimum seconds between two requests sent by <see cref="SendReloadRequest"/>.</summary>
    private const float MinReloadIntervalSeconds = 5;

    /// <summary>Requests that don't change the player's progress or possessions.</summary>
    private static readonly string[] _requestsNotAffectingProgress = [UserReload, "settings_update", "ab_test", "user_identifier", "level_feedback", "ad_view"];

    /// <summary>
    /// Messages received while the modules still process the player's data. These messages are newer than that data, so they are processed
    /// afterwards.
    /// </summary>
    private readonly Queue<JsonData> _delayedMessages = [];
    private GameTask? _playerDataProcessingTask;

    private TaskSlot _reloadRequestTask = null!;
    private double _lastReloadRequestTime = double.MinValue;
    private int _lastReloadRequestId = -1;

    /// <summary>
    /// True while the server hasn't confirmed everything that the player has won or spent. Until then, player data from the server is outdated.
    /// </summary>
    internal static bool HasUnconfirmedChanges => LevelWin.IsAnyUnreported || DailyChallengeSO.HasUnreportedWin
        || QueuedRequests.PendingRequests.Any(record => !_requestsNotAffectingProgress.Contains(record.request));

    private bool IsProcessingPlayerData => _playerDataProcessingTask is { IsRunning: true };

    /// <summary>Raised when all modules have processed the player's data from the server.</summary>
    public static Signal<JsonData> UserReloadReceived { get; } = new();

    /// <summary>
    /// Requests the player's data from the server, unless the queue still contains the request from the last login. Sends at most one request per
    /// <see cref="MinReloadIntervalSeconds"/>. If the connection is lost, the request isn't repeated.
    /// </summary>
    internal static void RequestUserReloadIfItIsNotInTheQueue() => Instance._reloadRequestTask.Run(Instance.SendReloadRequest, OverlapMode.Drop);

    private IEnumerator<Wait> SendReloadRequest()
    {
        var secondsToWait = _lastReloadRequestTime + MinReloadIntervalSeconds - App.Clock.ElapsedSeconds;
        if (secondsToWait > 0)
            yield return Wait.Seconds((float)secondsToWait);
        if (!IsConnected || IsQueued(UserReload))
            yield break;
        var request = BuildUserReloadRequest();
        _lastReloadRequestTime = App.Clock.ElapsedSeconds;
        _lastReloadRequestId = request.RequestId;
        webSocketManager.Send(request.RequestMessage);
    }

    /// <summary>
    /// Creates the request for the player's data. The server only lists the won levels if its totals differ from those in the request.
    /// </summary>
    private static WssRequest BuildUserReloadRequest()
    {
        var levelCount = 0;
        var starCount = 0;
        foreach (var (_, stars) in Progress.WonLevels)
        {
            levelCount++;
            starCount += stars;
        }
        if (levelCount == 0)
            return BuildRequest(UserReload);
        return BuildRequest(UserReload, new() { ["levels"] = $"{levelCount}", ["stars"] = $"{starCount}" });
    }

    /// <summary>Passes the player's data to the modules. Only one module runs per frame, as all of them together would take too long.</summary>
    private IEnumerator<Wait> UserReloadCallback(JsonData response)
    {
        var hadUnconfirmedChanges = HasUnconfirmedChanges;
        FirebaseManager.CrashlyticsCustomKey("player_location", response["country"].Text);
        foreach (var module in _modules.Where(module => module.HasReceiver(UserReload)))
        {
            PassToModule(module, response);
            yield return Wait.NextFrame;
        }
        playerUpdated = IsConnected;
        yield return Wait.NextFrame;
        UserReloadReceived.Raise(response);
        if (hadUnconfirmedChanges)
            App.Tasks.Run(ReloadWhenServerIsUpToDate());
        HandleDelayedMessages();
    }

    /// <summary>Requests the player's data again as soon as the server is up to date.</summary>
    private IEnumerator<Wait> ReloadWhenServerIsUpToDate()
    {
        yield return Wait.Until(() => !HasUnconfirmedChanges || !IsConnected);
        if (IsConnected)
            RequestUserReloadIfItIsNotInTheQueue();
    }

    private void HandleDelayedMessages()
    {
        _playerDataProcessingTask = null;
        // If one of the messages contains the player's data again, the later ones have to wait for the new task.
        while (_playerDataProcessingTask is null && _delayedMessages.TryDequeue(out var message))
            HandleMessage(message);
    }
}
