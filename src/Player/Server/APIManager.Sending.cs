using Morvane.Engine;

namespace Morvane.Player;

// A request takes one of two ways: stored until it is answered, or sent at once or never.
public sealed partial class APIManager
{
    private const string UserReload = "user_reload";

    /// <summary>The replay of a queue takes at most so many frames, however long the player had no connection.</summary>
    private const int LongestReplay = 600;

    /// <summary>What happens if a question stays without an answer, by its number.</summary>
    private readonly Dictionary<int, Action> _unanswered = [];

    /// <summary>The stored requests are sent, and their answers have brought the stores up to date.</summary>
    public static Signal OnGameGotConnected { get; } = new();

    /// <summary>Something needs the server, which does not answer; the player should know.</summary>
    public static Signal NoInternetPopupWanted { get; } = new();

    /// <summary>Stores a request, and sends it as soon as there is a connection.</summary>
    public static void QueueRequestAndSend(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        var built = Build(request, parameters);
        EnqueueRequest(built.QueueRecord);
        Instance.App.Tasks.Run(SendQueued(built));
    }

    private static IEnumerator<Wait> SendQueued(WssRequest request)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync());
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        // It may have been sent with all others after the login, and even be answered.
        if (IsConnected && QueuedRequests.Contains(request.RequestId))
            Instance.webSocketManager.Send(request.RequestMessage);
    }

    /// <summary>Sends a request now, or gives it up: see <see cref="APIModule.InternetRequiredRequest"/>.</summary>
    /// <param name="sending">Is told its number.</param>
    internal static void InternetRequiredRequestAndSend(string request, OrderedDictionary<string, string?>? parameters, float waitingTime,
        Action? noInternetCallback, bool showNoInternetPopup, Action<int>? sending = null) =>
        Instance.App.Tasks.Run(Instance.SendNow(request, parameters, waitingTime, noInternetCallback, showNoInternetPopup, sending));

    private IEnumerator<Wait> SendNow(string request, OrderedDictionary<string, string?>? parameters, float waitingTime,
        Action? noInternet, bool showNoInternetPopup, Action<int>? sending)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync(toleranceTime: waitingTime));
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        if (!IsConnected)
        {
            InternetRequiredNoInternetCallback(noInternet, showNoInternetPopup);
            ClosedConnectionActions();
            yield break;
        }
        var built = Build(request, parameters);
        sending?.Invoke(built.RequestId);
        yield return Wait.Frame;
        _unanswered[built.RequestId] = () => noInternet?.Invoke();
        webSocketManager.Send(built.RequestMessage, waitingTime, TimeOut);
        // Any word of the server ends the connection's own patience, though it may never come to this question.
        App.Tasks.Call(waitingTime, TimeOut);

        void TimeOut()
        {
            if (_unanswered.Remove(built.RequestId))
                InternetRequiredNoInternetCallback(noInternet, showNoInternetPopup);
        }
    }

    private void Answered(int request) => _unanswered.Remove(request);

    /// <summary>The server won't answer the question; the player need not believe that it is away.</summary>
    private void Refused(int request)
    {
        if (_unanswered.Remove(request, out var noAnswer))
            noAnswer();
    }

    private static void InternetRequiredNoInternetCallback(Action? noInternetCallback, bool showNoInternetPopup)
    {
        noInternetCallback?.Invoke();
        if (Instance._apiError != E_APIError.authentication_failure && showNoInternetPopup)
            NoInternetPopupWanted.Raise();
    }

    private static WssRequest Build(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        // Only who knows the stored requests can give a number that none of them has.
        _ = QueuedRequests;
        return new WssRequest(request, RequestId.Id, parameters);
    }

    /// <summary>Asks for the player's data, outside of the replay.</summary>
    public static void AskForReload() => Instance.webSocketManager.Send(Build(UserReload).RequestMessage);

    /// <summary>
    /// After each login: sends what is stored, as it was made, and asks for the player's data last, so that all of it is in them.
    /// </summary>
    internal static IEnumerator<Wait> InternalQueueProcessing()
    {
        Log.Breadcrumb($"Processing {QueuedRequests.Waiting.Count} pending requests...");
        foreach (var old in QueuedRequests.Waiting.Where(record => record.request == UserReload).ToArray())
            QueuedRequests.Remove(old.request_id);
        NumberBehind(QueuedRequests);
        EnqueueRequest(Build(UserReload).QueueRecord);

        var stored = QueuedRequests.Waiting.ToArray();
        foreach (var some in stored.Chunk(1 + stored.Length / LongestReplay))
        {
            foreach (var record in some)
                Instance.webSocketManager.Send(record.request_message);
            yield return Wait.Frame;
        }
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        OnGameGotConnected.Raise();
    }
}
