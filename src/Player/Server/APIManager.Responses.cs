using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Handles what the server sends: responses to requests, and push messages.
public sealed partial class APIManager
{
    private const string SwitchToFoundAccountRequest = "recoverable_account_used";

    /// <summary>Minimum seconds between two requests sent by <see cref="SendReloadRequest"/>.</summary>
    private const float MinReloadIntervalSeconds = 5;

    /// <summary>
    /// Number of steps of the loading bar up to and including the login. If the server refuses the login, the game restarts, and the bar continues
    /// from this step.
    /// </summary>
    private const int LoadingStepCountIncludingLogin = 6;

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
    /// Switches to the older account that the server has found for this machine. Null unless the player has chosen that account, and the switch is
    /// pending.
    /// </summary>
    private Action? _switchToFoundAccount;

    /// <summary>Raised when all modules have processed the player's data from the server.</summary>
    public static Signal<JsonData> UserReloadReceived { get; } = new();

    /// <summary>Raised when a request came too late, e.g. because the player has accepted an application that was already withdrawn.</summary>
    public static Signal<E_APIError> OnSoftErrorReceivedEvent { get; } = new();
    public static Signal OnClubNotFoundErrorReceived { get; } = new();

    /// <summary>Raised with the store's transaction id if the purchase was already granted.</summary>
    public static Signal<string> PurchaseAlreadyGranted { get; } = new();

    /// <summary>Raised with the store's transaction id if the server refuses to grant the purchase.</summary>
    public static Signal<string> PurchaseRefused { get; } = new();

    public static void MessageReceivedHandler(string message)
    {
        Instance._lastMessageTime = Instance.App.Clock.ElapsedSeconds;
        if (!JsonData.TryParse(message, out var response) || response["response"].Text is not { Length: > 0 } responseName)
            return;
        Log.Breadcrumb($"response: {responseName} request_id {response["request_id"].Text}");
        if (responseName is "user_register")
        {
            RegisterNewUserCallback(response);
            return;
        }
        if (responseName is "user_auth")
        {
            UserAuthCallback(response);
            return;
        }
        if (Instance._isResending && response["request_id"].Exists)
        {
            Instance._isResending = responseName != HelloRequest;
            return;
        }
        if (Instance._playerDataProcessingTask is { IsRunning: true })
            Instance._delayedMessages.Enqueue(response);
        else
            HandleMessage(response);
    }

    private static void HandleMessage(JsonData response)
    {
        var responseName = response["response"].Text;
        var request = DequeueRequest(response["request_id"].Int);
        switch (responseName)
        {
            case UserReload: Instance._playerDataProcessingTask = Instance.App.Tasks.Run(UserReloadCallback(response)); break;
            case "error": ErrorCallback(response, request); break;
            case SwitchToFoundAccountRequest: RestartWithFoundAccount(); break;
            default:
                Instance.CompletePendingRequest(response);
                // If a request was sent twice, the second response finds no stored request. Its rewards are already credited.
                if (request.Length > 0)
                    PlayerInventoryAPI.CreditGifts(response);
                if (Array.Find(Instance._modules, module => module.HasReceiver(responseName)) is { } module)
                    PassToModule(module, response);
                break;
        }
    }

    /// <summary>Requests that don't change the player's progress or possessions.</summary>
    private static readonly string[] _requestsNotAffectingProgress = [UserReload, "settings_update", "ab_test", "user_identifier", "level_feedback", "ad_view"];

    /// <summary>
    /// True while the server hasn't confirmed everything that the player has won or spent. Until then, player data from the server is outdated.
    /// </summary>
    internal static bool HasUnconfirmedChanges => PlayerProgressSO.HasUnreportedWin || DailyChallengeSO.HasUnreportedWin
        || QueuedRequests.PendingRequests.Any(record => !_requestsNotAffectingProgress.Contains(record.request));

    /// <summary>Passes the player's data to the modules. Only one module runs per frame, as all of them together would take too long.</summary>
    private static IEnumerator<Wait> UserReloadCallback(JsonData response)
    {
        var hadUnconfirmedChanges = HasUnconfirmedChanges;
        FirebaseManager.CrashlyticsCustomKey("player_location", response["country"].Text);
        foreach (var module in Instance._modules.Where(module => module.HasReceiver(UserReload)))
        {
            PassToModule(module, response);
            yield return Wait.NextFrame;
        }
        playerUpdated = IsConnected;
        yield return Wait.NextFrame;
        UserReloadReceived.Raise(response);
        if (hadUnconfirmedChanges)
            Instance.App.Tasks.Run(ReloadWhenServerIsUpToDate());
        Instance._playerDataProcessingTask = null;
        while (Instance._playerDataProcessingTask is null && Instance._delayedMessages.TryDequeue(out var next))
            HandleMessage(next);
    }

    /// <summary>Requests the player's data again as soon as the server is up to date.</summary>
    private static IEnumerator<Wait> ReloadWhenServerIsUpToDate()
    {
        yield return Wait.Until(() => !HasUnconfirmedChanges || !IsConnected);
        if (IsConnected)
            RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>Passes a response to a module. An exception in the module must not stop the other modules or the queue of requests.</summary>
    private static void PassToModule(APIModule module, JsonData response)
    {
        try
        {
            module.SetResponse(response);
        }
        catch (Exception error)
        {
            Instance.App.ReportError(error);
        }
    }

    /// <param name="request">Name of the request that caused the error; empty if the request wasn't in the queue.</param>
    private static void ErrorCallback(JsonData response, string request)
    {
        var name = response["error"].Text;
        Log.Breadcrumb($"{name} {request}");
        Instance.EndRefusedRequest(response["request_id"].Int);
        if (!Enum.GetNames<E_APIError>().Contains(name))
        {
            FirebaseManager.CrashlyticsLogException(new InvalidOperationException(name));
            // Don't repeat a reload that itself causes the error, otherwise the requests would never end.
            if (response["request_id"].Int != Instance._lastReloadRequestId)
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
                var isUsedElsewhere = response["elsewhere"].Int == 1;
                DataManager.Instance.DeleteAllDataDueAuthenticationFailure(isUsedElsewhere);
                if (Progress.IsInLoadingScreen)
                    Instance.App.Preferences.Set(GameManager.CompletedLoadingStepsKey, LoadingStepCountIncludingLogin);
                Accounts.IsAccountUsedElsewhere = isUsedElsewhere;
                GameManager.Instance.RestartGame();
                return;
            case E_APIError.request_not_found when request == IAPManager.PurchaseRequest:
                PurchaseRefused.Raise(response["external_id"].Text);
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
                PurchaseAlreadyGranted.Raise(response["external_id"].Text);
                break;
        }
        RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>
    /// Requests the player's data from the server, unless the queue still contains the request from the last login. Sends at most one request per
    /// <see cref="MinReloadIntervalSeconds"/>. If the connection is lost, the request isn't repeated.
    /// </summary>
    internal static void RequestUserReloadIfItIsNotInTheQueue() => Instance._reloadRequestTask.Run(Instance.SendReloadRequest, OverlapMode.Drop);

    private IEnumerator<Wait> SendReloadRequest()
    {
        if (_lastReloadRequestTime + MinReloadIntervalSeconds - App.Clock.ElapsedSeconds is > 0 and var remainingSeconds)
            yield return Wait.Seconds((float)remainingSeconds);
        if (!IsConnected || IsQueued(UserReload))
            yield break;
        var request = BuildUserReloadRequest();
        _lastReloadRequestTime = App.Clock.ElapsedSeconds;
        _lastReloadRequestId = request.RequestId;
        webSocketManager.Send(request.RequestMessage);
    }

    /// <summary>
    /// Restarts the game with the older account that the server has found for this machine. Called when the server has deleted the newly registered
    /// account, or hasn't answered in time.
    /// </summary>
    public static void RestartWithFoundAccount()
    {
        // The server has answered after the timeout. By then, the game has already switched to the older account.
        if (Instance._switchToFoundAccount is not { } switchToFoundAccount)
            return;
        Instance._switchToFoundAccount = null;
        switchToFoundAccount();
        GameManager.Instance.RestartGame();
    }
}
