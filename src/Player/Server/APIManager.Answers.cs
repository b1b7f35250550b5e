using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// What the server says: answers to requests, and pushes.
public sealed partial class APIManager
{
    private const string RecoverableAccountUsed = "recoverable_account_used";

    /// <summary>Seconds before an error makes the game ask for its data once more.</summary>
    private const float BetweenReloads = 5;

    /// <summary>Steps of the loading bar that the player has seen before the server answers.</summary>
    private const int StepsUntilLogin = 6;

    /// <summary>What came while the stores take the player's data. It is newer: that data must not undo it.</summary>
    private readonly Queue<JsonData> _later = [];
    private GameTask? _reload;

    private TaskSlot _nextReload = null!;
    private double _lastReload = double.MinValue;
    private int _lastReloadId = -1;
    private Action? _removeOldUserCallback;

    /// <summary>All stores have taken the server's data.</summary>
    public static Signal<JsonData> UserReloadReceived { get; } = new();

    /// <summary>A request came too late, or for nothing.</summary>
    public static Signal<E_APIError> OnSoftErrorReceivedEvent { get; } = new();
    public static Signal OnClubNotFoundErrorReceived { get; } = new();

    /// <summary>The server has granted a purchase before; this is the store's number of it.</summary>
    public static Signal<string> PurchaseWasKnown { get; } = new();

    /// <summary>The server does not grant a purchase; this is the store's number of it.</summary>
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
                // An answer that comes twice pays once.
                if (request.Length > 0)
                    PlayerInventoryAPI.TakeGift(answer);
                if (Array.Find(Instance._modules, module => module.HasReceiver(response)) is { } module)
                    Hand(module, answer);
                break;
        }
    }

    /// <summary>Requests that change nothing of what the player has.</summary>
    private static readonly string[] _worthNothing = [UserReload, "settings_update", "ab_test", "user_identifier", "level_feedback", "ad_view"];

    /// <summary>The player has won or spent something of which the server did not know when it told what he has.</summary>
    internal static bool ServerIsBehind => PlayerProgressSO.HasUnreportedWin || DailyChallengeSO.HasUnreportedWin
        || QueuedRequests.Waiting.Any(record => !_worthNothing.Contains(record.request));

    /// <summary>One module a frame, so that none of them holds up the game.</summary>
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

    /// <summary>When the server knows what it did not.</summary>
    private static IEnumerator<Wait> AskAgain()
    {
        yield return Wait.Until(() => !ServerIsBehind || !IsConnected);
        if (IsConnected)
            RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>A feature that stumbles over an answer must not keep the others from theirs, nor all requests from the server.</summary>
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

    /// <param name="answer">Names the error.</param>
    /// <param name="request">The stored request that caused it; empty if there was none.</param>
    private static void ErrorCallback(JsonData answer, string request)
    {
        var name = answer["error"].Text;
        Log.Breadcrumb($"{name} {request}");
        Instance.Refused(answer["request_id"].Int);
        if (!Enum.GetNames<E_APIError>().Contains(name))
        {
            FirebaseManager.CrashlyticsLogException(new InvalidOperationException(name));
            // A server that answers even that with an error would be asked for ever.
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

    /// <summary>Asks for the player's data, outside of the replay: now, or a little after the last time.</summary>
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

    /// <summary>The server has let go of the new player, or doesn't answer.</summary>
    public static void StartWithFoundAccount()
    {
        // An answer that comes late finds the account in play.
        if (Instance._removeOldUserCallback is not { } callback)
            return;
        Instance._removeOldUserCallback = null;
        callback();
        GameManager.Instance.RestartGame();
    }
}
