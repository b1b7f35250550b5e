using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Handles what the server sends: responses to requests, and push messages.
public sealed partial class APIManager
{
    /// <summary>
    /// Number of steps of the loading bar up to and including the login. If the server refuses the login, the game restarts, and the bar continues
    /// from this step.
    /// </summary>
    private const int LoadingStepCountIncludingLogin = 6;

    /// <summary>Raised when all modules have processed the player's data from the server.</summary>
    public static Signal<JsonData> UserReloadReceived { get; } = new();

    /// <summary>Raised when a request came too late, e.g. because the player has accepted an application that was already withdrawn.</summary>
    public static Signal<E_APIError> OnSoftErrorReceivedEvent { get; } = new();
    public static Signal OnClubNotFoundErrorReceived { get; } = new();

    /// <summary>Raised with the store's transaction id if the purchase was already granted.</summary>
    public static Signal<string> PurchaseAlreadyGranted { get; } = new();

    /// <summary>Raised with the store's transaction id if the server refuses to grant the purchase.</summary>
    public static Signal<string> PurchaseRefused { get; } = new();

    /// <summary>Whether the server doesn't accept the player's credentials any more.</summary>
    internal static bool IsPlayerRejected => Instance._apiError == E_APIError.authentication_failure;

    public static void MessageReceivedHandler(string message)
    {
        Instance._lastMessageTime = Instance.App.Clock.ElapsedSeconds;
        if (!JsonData.TryParse(message, out var response))
            return;
        var responseName = response["response"].Text;
        if (responseName.Length == 0)
            return;
        Log.Breadcrumb($"response: {responseName} request_id {response["request_id"].Text}");
        Instance.HandleOrDelayMessage(responseName, response);
    }

    private void HandleOrDelayMessage(string responseName, JsonData response)
    {
        if (responseName == "user_register")
            _login.RegisterNewUserCallback(response);
        else if (responseName == "user_auth")
        {
            _apiError = E_APIError.none;
            ProcessedRequests.HandleLogin(lastSignaturesOnServer: response["last_told"].Exists ? response["last_told"].Text : null);
            _login.UserAuthCallback(response);
        }
        else if (ProcessedRequests.IsResending && response["request_id"].Exists)
        {
            // Ignore responses to repeated requests, as the game has already handled the first response. The response to "hello" is the last one.
            if (responseName == HelloRequest)
                ProcessedRequests.StopResending();
        }
        else if (_playerDataUpdate.IsRunning)
            _playerDataUpdate.DelayMessage(response);
        else
            HandleMessage(response);
    }

    private void HandleMessage(JsonData response)
    {
        var storedRequest = DequeueRequest(response["request_id"].Int);
        switch (response["response"].Text)
        {
            case UserReload:
                _playerDataUpdate.Start(response);
                break;
            case "error":
                ErrorCallback(response, storedRequest);
                break;
            case SwitchToFoundAccountRequest:
                RestartWithFoundAccount();
                break;
            default:
                _immediateRequests.HandleResponse(response);
                // If a request was sent twice, the second response finds no stored request. Its rewards are already credited.
                if (storedRequest.Length > 0)
                    PlayerInventoryAPI.CreditGifts(response);
                _modules.PassToFirst(response);
                break;
        }
    }

    /// <summary>
    /// Handles an error. After most errors, the game requests the player's data, because its own data probably differs from the server's.
    /// </summary>
    /// <param name="request">Name of the stored request that caused the error; empty if the request wasn't stored.</param>
    private void ErrorCallback(JsonData response, string request)
    {
        var name = response["error"].Text;
        var requestId = response["request_id"].Int;
        Log.Breadcrumb($"{name} {request}");
        _immediateRequests.HandleError(requestId);
        var isKnownError = Enum.GetNames<E_APIError>().Contains(name);
        if (!isKnownError)
        {
            FirebaseManager.CrashlyticsLogException(new InvalidOperationException(name));
            // Don't repeat a reload that itself causes the error, otherwise the requests would never end.
            if (requestId != _playerDataRequester.LastRequestId)
                RequestUserReloadIfItIsNotInTheQueue();
            return;
        }

        var error = Enum.Parse<E_APIError>(name);
        _apiError = error;
        if (HandleKnownError(error, response, request))
            RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <returns>Whether the game's data may differ from the server's, and has to be requested.</returns>
    private bool HandleKnownError(E_APIError error, JsonData response, string request)
    {
        switch (error)
        {
            case E_APIError.none:
                return false;
            case E_APIError.app_needs_update:
                _login.HandleOutdatedGame();
                return false;
            case E_APIError.authentication_failure:
                RestartWithoutAccount(isUsedElsewhere: response["elsewhere"].Int == 1);
                return false;
            case E_APIError.request_not_found when request == IAPManager.PurchaseRequest:
                PurchaseRefused.Raise(response["external_id"].Text);
                return true;
            case E_APIError.request_not_found or E_APIError.help_not_found or E_APIError.help_is_full:
                OnSoftErrorReceivedEvent.Raise(error);
                // The coins for helping are only credited when the server confirms the help, so there is nothing to correct.
                return request != "club_help";
            case E_APIError.club_not_found:
                OnClubNotFoundErrorReceived.Raise();
                return true;
            case E_APIError.duplicate_transaction:
                PurchaseAlreadyGranted.Raise(response["external_id"].Text);
                return true;
            default:
                return true;
        }
    }

    /// <summary>Deletes the player's data and restarts the game, because the server doesn't accept the credentials any more.</summary>
    /// <param name="isUsedElsewhere">Whether the reason is that the player continues on another device.</param>
    private void RestartWithoutAccount(bool isUsedElsewhere)
    {
        _initializeHandle.Kill();
        DataManager.Instance.DeleteAllDataDueAuthenticationFailure(isUsedElsewhere);
        if (Progress.IsInLoadingScreen)
            App.Preferences.Set(GameManager.CompletedLoadingStepsKey, LoadingStepCountIncludingLogin);
        Accounts.IsAccountUsedElsewhere = isUsedElsewhere;
        GameManager.Instance.RestartGame();
    }
}
