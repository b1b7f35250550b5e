using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Updates the game with the player's data, which the server sends after each login, and whenever the <see cref="PlayerDataRequester"/> requests it. As this
/// takes several frames, other messages may arrive in the meantime. They are newer than the data, so they are processed afterwards.
/// </summary>
/// <param name="handleMessage">Processes a message that was delayed.</param>
internal sealed class PlayerDataUpdate(App app, APIModules modules, PlayerDataRequester requester, Action<JsonData> handleMessage)
{
    private readonly Queue<JsonData> _delayedMessages = [];

    /// <summary>The task that passes the player's data to the modules. Null or ended if no update is running.</summary>
    private GameTask? _task;

    /// <summary>Whether the connection that has sent the data has ended.</summary>
    private bool _isOutdated;

    public bool IsRunning => _task is { IsRunning: true };

    /// <summary>True once the game has processed the data that the server has sent on the current connection.</summary>
    public bool IsCompleted { get; private set; }

    public void Start(JsonData response)
    {
        _isOutdated = false;
        _task = app.Tasks.Run(UserReloadCallback(response));
    }

    private IEnumerator<Wait> UserReloadCallback(JsonData response)
    {
        var hadUnconfirmedChanges = APIManager.HasUnconfirmedChanges;
        FirebaseManager.CrashlyticsCustomKey("player_location", response["country"].Text);
        yield return Wait.For(modules.PassPlayerData(response));
        IsCompleted = APIManager.IsConnected && !_isOutdated;
        yield return Wait.NextFrame;
        APIManager.UserReloadReceived.Raise(response);
        // The server didn't know these changes yet, so its data was outdated.
        if (hadUnconfirmedChanges)
            requester.RequestWhenServerIsUpToDate();
        HandleDelayedMessages();
    }

    private void HandleDelayedMessages()
    {
        _task = null;
        // If one of the messages contains the player's data again, the later ones have to wait for the new task.
        while (_task is null && _delayedMessages.TryDequeue(out var message))
            handleMessage(message);
    }

    /// <summary>Queues a message, which is processed after the running update.</summary>
    public void DelayMessage(JsonData message) => _delayedMessages.Enqueue(message);

    public void DiscardDelayedMessages() => _delayedMessages.Clear();

    /// <summary>Called when a connection begins or ends. A running update continues, but the next connection has to send the data again.</summary>
    public void HandleConnectionChange()
    {
        IsCompleted = false;
        _isOutdated = true;
    }
}
