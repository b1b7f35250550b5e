using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Handles what the server sends: responses to requests, and push messages.
public sealed partial class APIManager
{
    private const string RecoverableAccountUsed = "recoverable_account_used";

    /// <summary>Minimum seconds between two requests sent by <see cref="AskForReload"/>.</summary>
    private const float BetweenReloads = 5;

    /// <summary>
    /// Number of steps that the loading bar has before the login. If the server refuses the login, the game restarts and the bar continues from
    /// there.
    /// </summary>
    private const int StepsUntilLogin = 6;

    /// <summary>
    /// Messages received while the modules still process the player's data. They are newer than that data, so they are processed afterwards.
    /// </summary>
    private readonly Queue<JsonData> _later = [];
    private GameTask? _reload;

    private TaskSlot _nextReload = null!;
    private double _lastReload = double.MinValue;
    private int _lastReloadId = -1;
    private Action? _removeOldUserCallback;

    /// <summary>Raised when all modules have processed the player's data from the server.</summary>
    public static Signal<JsonData> UserReloadReceived { get; } = new();

    /// <summary>Raised when a request came too late, e.g. because the player has accepted an application that was already withdrawn.</summary>
    public static Signal<E_APIError> OnSoftErrorReceivedEvent { get; } = new();
    public static Signal OnClubNotFoundErrorReceived { get; } = new();

    /// <summary>Raised with the store's transaction id if the server had already granted the purchase.</summary>
    public static Signal<string> PurchaseWasKnown { get; } = new();

    /// <summary>Raised with the store's transaction id if the server refuses to grant the purchase.</summary>
    public static Signal<string> PurchaseWasRefused { get; } = new();

    public static void MessageReceivedHandler(string message)
    {
        Instance._lastWord = Instance.App.Clock.Seconds;
        if (!JsonData.TryParse(message, out var answer) || answer["response"].Text is not { Length: > 0 } response)
            return;
        Log.Breadcrumb($"response: {response} request_id {answer["request_id"].Text}");
        if (response is "user_register")
        {
            RegisterNewUserCallback(answer);
            return;
        }
        if (response is "user_auth")
        {
            UserAuthCallback(answer);
            return;
        }
        if (Instance._tellsAgain && answer["request_id"].Exists)
        {
            Instance._tellsAgain = response != Hello;
            return;
        }
        if (Instance._reload is { Running: true })
            Instance._later.Enqueue(answer);
        else
            Take(answer);
    }

    private static void Take(JsonData answer)
    {
        var response = answer["response"].Text;
        var request = DequeueRequest(answer["request_id"].Int);
        switch (response)
        {
            case UserReload: Instance._reload = Instance.App.Tasks.Run(UserReloadCallback(answer)); break;
            case "error": ErrorCallback(answer, request); break;
            case RecoverableAccountUsed: StartWithFoundAccount(); break;
            default:
                Instance.Answered(answer);
                // If a request was sent twice, there are two responses. Only credit the reward of the first one.
                if (request.Length > 0)
                    PlayerInventoryAPI.TakeGift(answer);
                if (Array.Find(Instance._modules, module => module.HasReceiver(response)) is { } module)
                    Hand(module, answer);
                break;
        }
    }

    /// <summary>Requests that don't change the player's progress or possessions.</summary>
    private static readonly string[] _worthNothing = [UserReload, "settings_update", "ab_test", "user_identifier", "level_feedback", "ad_view"];

    /// <summary>
    /// True while the server hasn't confirmed everything that the player has won or spent. Any player data that it sends is then outdated.
    /// </summary>
    internal static bool ServerIsBehind => PlayerProgressSO.HasUnreportedWin || DailyChallengeSO.HasUnreportedWin
        || QueuedRequests.Waiting.Any(record => !_worthNothing.Contains(record.request));

    /// <summary>Passes the player's data to the modules. Only one module runs per frame, as all of them together would take too long.</summary>
    private static IEnumerator<Wait> UserReloadCallback(JsonData answer)
    {
        var wasBehind = ServerIsBehind;
        FirebaseManager.CrashlyticsCustomKey("player_location", answer["country"].Text);
        foreach (var module in Instance._modules.Where(module => module.HasReceiver(UserReload)))
        {
            Hand(module, answer);
            yield return Wait.Frame;
        }
        playerUpdated = IsConnected;
        yield return Wait.Frame;
        UserReloadReceived.Raise(answer);
        if (wasBehind)
            Instance.App.Tasks.Run(AskAgain());
        Instance._reload = null;
        while (Instance._reload is null && Instance._later.TryDequeue(out var next))
            Take(next);
    }

    /// <summary>Requests the player's data again as soon as the server is up to date.</summary>
    private static IEnumerator<Wait> AskAgain()
    {
        yield return Wait.Until(() => !ServerIsBehind || !IsConnected);
        if (IsConnected)
            RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>Passes a response to a module. An exception in the module must not stop the other modules or the queue of requests.</summary>
    private static void Hand(APIModule module, JsonData answer)
    {
        try
        {
            module.SetResponse(answer);
        }
        catch (Exception error)
        {
            Instance.App.Report(error);
        }
    }

    /// <param name="request">Name of the request that caused the error; empty if it wasn't stored.</param>
    private static void ErrorCallback(JsonData answer, string request)
    {
        var name = answer["error"].Text;
        Log.Breadcrumb($"{name} {request}");
        Instance.Refused(answer["request_id"].Int);
        if (!Enum.GetNames<E_APIError>().Contains(name))
        {
            FirebaseManager.CrashlyticsLogException(new InvalidOperationException(name));
            // Don't repeat a reload that itself causes the error, otherwise the requests would never end.
            if (answer["request_id"].Int != Instance._lastReloadId)
                RequestUserReloadIfItIsNotInTheQueue();
            return;
        }
        var error = Instance._apiError = Enum.Parse<E_APIError>(name);
        switch (error)
        {
            case E_APIError.none:
                return;
            case E_APIError.app_needs_update:
                Instance._updateType = E_UpdateType.Forced;
                Instance._authResponseReceived = true;
                return;
            case E_APIError.authentication_failure:
                Instance._initializeHandle.Kill();
                var goesOnElsewhere = answer["elsewhere"].Int == 1;
                DataManager.Instance.DeleteAllDataDueAuthenticationFailure(goesOnElsewhere);
                if (Progress.IsInLoadingScreen)
                    Instance.App.Preferences.Set(GameManager.StepsLoaded, StepsUntilLogin);
                Accounts.GoesOnElsewhere = goesOnElsewhere;
                GameManager.Instance.RestartGame();
                return;
            case E_APIError.request_not_found when request == IAPManager.Request:
                PurchaseWasRefused.Raise(answer["external_id"].Text);
                break;
            case E_APIError.request_not_found or E_APIError.help_not_found or E_APIError.help_is_full:
                OnSoftErrorReceivedEvent.Raise(error);
                if (request == "club_help")
                    return;
                break;
            case E_APIError.club_not_found:
                OnClubNotFoundErrorReceived.Raise();
                break;
            case E_APIError.duplicate_transaction:
                PurchaseWasKnown.Raise(answer["external_id"].Text);
                break;
        }
        RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>
    /// Requests the player's data from the server, at least <see cref="BetweenReloads"/> seconds after the last such request. The request isn't
    /// stored.
    /// </summary>
    internal static void RequestUserReloadIfItIsNotInTheQueue() => Instance._nextReload.Run(Instance.AskForReload, Busy.Drop);

    private IEnumerator<Wait> AskForReload()
    {
        if (_lastReload + BetweenReloads - App.Clock.Seconds is > 0 and var rest)
            yield return Wait.Seconds((float)rest);
        if (!IsConnected || IsQueued(UserReload))
            yield break;
        var request = BuildReload();
        (_lastReload, _lastReloadId) = (App.Clock.Seconds, request.RequestId);
        webSocketManager.Send(request.RequestMessage);
    }

    /// <summary>
    /// Restarts the game with the account that was found for this machine. Called when the server has deleted the newly registered account, or
    /// hasn't answered in time.
    /// </summary>
    public static void StartWithFoundAccount()
    {
        // The response came after the timeout, so the game already uses the found account.
        if (Instance._removeOldUserCallback is not { } callback)
            return;
        Instance._removeOldUserCallback = null;
        callback();
        GameManager.Instance.RestartGame();
    }
}
