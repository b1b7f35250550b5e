using Morvane.Base;
using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

// A request takes one of two ways: stored until it is answered, or sent at once or never.
public sealed partial class APIManager
{
    internal const string UserReload = "user_reload";

    /// <summary>The replay of a queue takes at most so many frames, however long the player had no connection.</summary>
    private const int LongestReplay = 600;

    /// <summary>Seconds without a word after which a server that has stopped in the middle of its answers is given up.</summary>
    private const float LongestSilence = 20;

    /// <summary>What happens if a question stays without an answer, by its number.</summary>
    private readonly Dictionary<int, Question> _unanswered = [];

    /// <param name="NoAnswer">There is no connection, or the server is silent.</param>
    private sealed record Question(Action NoAnswer)
    {
        /// <summary>No button can be used until it has ended.</summary>
        public GateHold? Hold { get; init; }

        /// <summary>The server says no.</summary>
        public Action? Refused { get; init; }

        /// <summary>What was asked.</summary>
        public WssRequest? Request { get; init; }

        /// <summary>For questions that no module asks.</summary>
        public APIResponseReceiver? Answer { get; init; }

        public void End(Action? how)
        {
            Hold?.Dispose();
            how?.Invoke();
        }
    }

    /// <summary>
    /// The signature of the last request that the server has noted of the player, and behind a space that of the last stored one since: empty if there
    /// is none, null if it notes none.
    /// </summary>
    private string? _lastTold;

    /// <summary>Older servers can't say later which of them they know.</summary>
    internal static bool ServerNotesRequests => Instance._lastTold is not null;

    /// <summary>The signature of the last new request that the server had noted when the player came; empty if there was none.</summary>
    internal static string LastNoted => Instance._lastTold?.Split(' ')[0] ?? "";

    /// <summary>
    /// The server hears again what it has lost: see <see cref="ToldRequests"/>. Those answers were taken long ago. They end with that to a
    /// <see cref="Hello"/>, which nobody else says before the player's data have come.
    /// </summary>
    private bool _tellsAgain;

    /// <summary>When the server last said anything.</summary>
    private double _lastWord;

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
        Action? noInternetCallback, bool showNoInternetPopup, Action<int> sending, Action? refused, bool disableCanvasInteraction) =>
        Instance.App.Tasks.Run(Instance.SendNow(request, parameters, waitingTime,
            new(NoAnswer(noInternetCallback, showNoInternetPopup))
            {
                Refused = refused ?? noInternetCallback,
                Hold = disableCanvasInteraction ? Gate.Hold(request) : null,
            }, sending));

    private IEnumerator<Wait> SendNow(string request, OrderedDictionary<string, string?>? parameters,
        float waitingTime, Question question, Action<int>? sending = null)
    {
        if (!IsConnected)
            yield return Wait.For(InitializeAsync(toleranceTime: waitingTime));
        yield return Wait.Until(() => !IsConnected || playerUpdated);
        if (!IsConnected)
        {
            question.End(question.NoAnswer);
            ClosedConnectionActions();
            yield break;
        }
        var built = Build(request, parameters);
        question = question with { Request = built };
        sending?.Invoke(built.RequestId);
        // Known from now on: the connection may close within this frame, and a new one open.
        _unanswered[built.RequestId] = question;
        yield return Wait.Frame;
        if (_unanswered.GetValueOrDefault(built.RequestId) != question)
            yield break;
        ToldRequests.Add(request, built.RequestMessage, isDone: false);
        webSocketManager.Send(built.RequestMessage, waitingTime, TimeOut);
        // Any word of the server ends the connection's own patience, though it may never come to this question.
        var asked = App.Clock.Seconds;
        yield return Wait.Until(() => App.Clock.Seconds - Math.Max(asked, webSocketManager.LastPart) >= waitingTime);
        TimeOut();

        void TimeOut()
        {
            // After a new login the numbers begin again.
            if (_unanswered.GetValueOrDefault(built.RequestId) == question && _unanswered.Remove(built.RequestId))
                question.End(question.NoAnswer);
        }
    }

    private void Answered(JsonData answer)
    {
        if (!_unanswered.Remove(answer["request_id"].Int, out var question))
            return;
        if (question.Request is { } asked)
            ToldRequests.Add(asked.Request, asked.RequestMessage);
        question.End(() => question.Answer?.Invoke(answer));
    }

    /// <summary>The server won't answer the question; the player need not believe that it is away.</summary>
    private void Refused(int request)
    {
        if (_unanswered.Remove(request, out var question))
            question.End(question.Refused);
    }

    /// <summary>The connection is closed: nobody will answer any more.</summary>
    private void GiveUpQuestions()
    {
        var questions = _unanswered.Values.ToArray();
        _unanswered.Clear();
        foreach (var question in questions)
            question.End(question.NoAnswer);
    }

    /// <summary>What follows if nobody answers. Who has gone elsewhere meanwhile no longer needs to know why nothing came.</summary>
    private static Action NoAnswer(Action? noInternetCallback, bool showNoInternetPopup)
    {
        var place = GameManager.CurrentGameState;
        return () =>
        {
            var isTold = showNoInternetPopup && GameManager.CurrentGameState == place;
            noInternetCallback?.Invoke();
            if (isTold && Instance._apiError != E_APIError.authentication_failure)
                NoInternetPopupWanted.Raise();
        };
    }

    private static WssRequest Build(string request, OrderedDictionary<string, string?>? parameters = null)
    {
        // Only who knows the stored requests can give a number that none of them has.
        _ = QueuedRequests;
        return new WssRequest(request, RequestId.Id, parameters);
    }

    /// <summary>Names the won levels that the game has, and all their stars: the server tells them only where it knows others.</summary>
    private static WssRequest BuildReload()
    {
        var (levels, stars) = (0, 0);
        foreach (var (_, won) in Progress.WonLevels)
            (levels, stars) = (levels + 1, stars + won);
        return Build(UserReload, levels == 0 ? null : new() { ["levels"] = $"{levels}", ["stars"] = $"{stars}" });
    }

    /// <summary>
    /// After each login: sends what is stored, as it was made, and asks for the player's data last, so that all of it is in them.
    /// </summary>
    internal static IEnumerator<Wait> InternalQueueProcessing()
    {
        Log.Breadcrumb($"Processing {QueuedRequests.Waiting.Count} pending requests...");
        // What no server takes would close the connection each time.
        foreach (var old in QueuedRequests.Waiting.Where(record => record.request == UserReload || !Envelope.IsWellFormed(record.request_message)).ToArray())
            DequeueRequest(old.request_id);
        NumberBehind(QueuedRequests);
        EnqueueRequest(BuildReload().QueueRecord);

        var again = Instance._lastTold is { } last ? ToldRequests.After(last) : [];
        Instance._tellsAgain = again.Count > 0;
        if (Instance._tellsAgain)
            again.Add(Build(Hello).RequestMessage);
        string[] stored = [.. again, .. QueuedRequests.Waiting.Select(static record => record.request_message)];
        foreach (var some in stored.Chunk(1 + stored.Length / LongestReplay))
        {
            foreach (var message in some)
                Instance.webSocketManager.Send(Envelope.SignedWith(MorvaneGame.Settings.Salt, message));
            yield return Wait.Frame;
        }
        Instance._lastWord = Instance.App.Clock.Seconds;
        yield return Wait.Until(() => !IsConnected || playerUpdated
            || Instance.App.Clock.Seconds - Math.Max(Instance._lastWord, Instance.webSocketManager.LastPart) > LongestSilence);
        if (IsConnected && !playerUpdated)
            CloseConnection();
        OnGameGotConnected.Raise();
    }
}
