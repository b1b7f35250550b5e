using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Links the player's account to an Apple or Google sign-in, or recovers the account that is already linked to the sign-in.</summary>
public sealed class AccountConnectAPI : APIModule
{
    /// <summary>
    /// Seconds until the buttons are enabled again, even without a response. Must be longer than the timeout of the requests: the player is only told that
    /// the recovery has failed if the buttons are still disabled when the connection is closed.
    /// </summary>
    private const float ButtonLockTimeoutSeconds = APIManager.SlowServerTimeoutSeconds + 1;

    private readonly ButtonLockHold _buttonLockHold = new("sign-in", isForServer: true);

    /// <summary>The service of the last request. Null if the program was restarted since then.</summary>
    private E_AccountConnectProvider? _serviceProvider;

    /// <summary>Whether to recover an already linked account without asking the player.</summary>
    private bool _instantRecover;

    public AccountConnectAPI()
    {
        APIManager.OnGameGotDisconnected.Add(OnDisconnected);
        RegisterReceiver("user_reload", CheckIfPlayerClaimedRewardOnUserReloadCallback);
        RegisterReceiver("account_connect", AccountConnectCallback);
        RegisterReceiver("account_recover", AccountRecoverCallback);
    }

    public static Signal OnAppleAccountConnected { get; } = new();
    public static Signal OnGoogleAccountConnected { get; } = new();

    /// <summary>Raised if the player has to choose between two accounts, because the Apple or Google sign-in is already linked to another one.</summary>
    public static Signal<E_AccountConnectProvider> SignInAlreadyLinked { get; } = new();

    /// <summary>Raised when the reward for the first Apple or Google sign-in is credited and can be shown.</summary>
    public static Signal RewardCredited { get; } = new();

    /// <summary>Raised if the connection is lost while the player waits for the change to another account.</summary>
    public static Signal RecoveryInterrupted { get; } = new();

    /// <summary>The provider's name in requests, and the key of its localised name.</summary>
    public static string GetProviderName(E_AccountConnectProvider provider) => provider == E_AccountConnectProvider.Apple ? "apple" : "google";

    private void OnDisconnected()
    {
        var isPlayerWaiting = _buttonLockHold.IsActive;
        _buttonLockHold.Dispose();
        if (isPlayerWaiting)
            RecoveryInterrupted.Raise();
    }

    /// <param name="provider">The service with which the player has just signed in.</param>
    /// <param name="recoverAccountWithoutAsking">Whether to recover an already linked account without asking the player.</param>
    public void ConnectAccount(E_AccountConnectProvider provider, bool recoverAccountWithoutAsking)
    {
        _serviceProvider = provider;
        _instantRecover = recoverAccountWithoutAsking;
        if (recoverAccountWithoutAsking)
            _buttonLockHold.Acquire(ButtonLockTimeoutSeconds);
        var identity = Accounts.GetSignIn(provider);
        APIManager.Trace($"{provider} instant {recoverAccountWithoutAsking}");
        APIManager.QueueRequestAndSend("account_connect", new()
        {
            ["provider"] = GetProviderName(provider),
            ["id"] = identity.UserId,
            ["token"] = identity.SignInToken,
            ["email"] = identity.Email,
            ["authorization_code"] = identity.SignInCode,
        });
    }

    private void AccountConnectCallback(JsonData response)
    {
        var status = response["status"].Text;
        if (_serviceProvider is not { } provider)
        {
            HandleLateResponse(isLinked: status == "connected");
            return;
        }
        Log.Breadcrumb($"[AccountConnectAPI] {provider} status: {status}");
        switch (status)
        {
            case "duplicate" when _instantRecover:
                AccountRecover(provider);
                break;
            case "duplicate":
                Accounts.CurrentProvider = provider;
                SignInAlreadyLinked.Raise(provider);
                break;
            case "connected":
                OnConnected(provider);
                break;
            default:
                _buttonLockHold.Dispose();
                break;
        }
    }

    private void OnConnected(E_AccountConnectProvider provider)
    {
        Accounts.GetSignIn(provider).ConfirmLink();
        ObjectivesRegistry.AccountSecured();
        if (_instantRecover)
            RestartGame();
        else if (!Accounts.LoginRewarded)
        {
            Accounts.LoginRewarded = true;
            Inventory.IncreaseCoins(CoinRewards.FirstSignIn, updateUI: false, save: true);
            RewardCredited.Raise();
        }
        var connectedSignal = provider == E_AccountConnectProvider.Apple ? OnAppleAccountConnected : OnGoogleAccountConnected;
        connectedSignal.Raise();
    }

    /// <summary>
    /// Handles the response to a request that was sent before the program was restarted. Credits no reward, as the player's data from the server
    /// already includes it.
    /// </summary>
    private static void HandleLateResponse(bool isLinked)
    {
        SignInDataSO[] signIns = [Accounts.Apple, Accounts.Google];
        foreach (var signIn in signIns.Where(static signIn => signIn.IsPending))
            if (isLinked)
                signIn.ConfirmLink();
            else
                signIn.RemoveUserId();
    }

    /// <summary>Replaces the current account with the one that is linked to the player's Apple or Google sign-in.</summary>
    public void AccountRecover(E_AccountConnectProvider provider)
    {
        _serviceProvider = provider;
        _buttonLockHold.Acquire(ButtonLockTimeoutSeconds);
        var identity = Accounts.GetSignIn(provider);
        APIManager.QueueRequestAndSend("account_recover", new()
        {
            ["provider"] = GetProviderName(provider),
            ["id"] = identity.UserId,
            ["token"] = identity.SignInToken,
            ["email"] = identity.Email,
        });
    }

    private void AccountRecoverCallback(JsonData response)
    {
        // If the player has signed in again after a restart, there are several responses. Each contains a new token and invalidates the previous
        // one, so wait for the last.
        if (APIManager.IsQueued("account_recover"))
            return;
        var id = response["user_id"].Text;
        var token = response["access_token"].Text;
        if (id.Length == 0 || token.Length == 0)
        {
            _buttonLockHold.Dispose();
            return;
        }
        APIManager.Trace($"{id}");
        if (_serviceProvider is { } provider)
        {
            var otherProvider = provider == E_AccountConnectProvider.Apple ? E_AccountConnectProvider.Google : E_AccountConnectProvider.Apple;
            Accounts.GetSignIn(provider).ConfirmLink();
            Accounts.GetSignIn(otherProvider).RemoveUserId();
        }
        else
            HandleLateResponse(isLinked: true);
        // The player no longer waits for the server. Changing the account closes the connection, which must not look like a failure.
        _buttonLockHold.Dispose();
        GameManager.Instance.AccountRecoveredFromProvider = true;
        DataManager.Instance.ReplaceAccount(id, token, response["ab_tests"], response["daily_challenges"]);
        RestartGame();
    }

    private void RestartGame()
    {
        Accounts.IsAccountUsedElsewhere = false;
        _buttonLockHold.Dispose();
        GameManager.Instance.RestartGame();
    }

    public void DisconnectAccount(E_AccountConnectProvider provider) =>
        APIManager.QueueRequestAndSend("account_disconnect", new() { ["provider"] = GetProviderName(provider) });

    /// <summary>Cancels the planned deletion of the account.</summary>
    public void CancelAccountDeletion()
    {
        Accounts.DeletionDay = null;
        APIManager.QueueRequestAndSend("account_keep");
    }

    private void CheckIfPlayerClaimedRewardOnUserReloadCallback(JsonData response)
    {
        if (response["connect_rewarded"].Exists)
            Accounts.LoginRewarded = response["connect_rewarded"].Int == 1;
        // The profile of a recovered account is marked as a guess at first. If its player has won a level, they know the game and don't need the
        // tutorials.
        var wonLevel = GetHighestWonLevel(response);
        if (wonLevel > 0 && Profile.selfPlayerProfileData.isGuess)
            SkipTutorials(wonLevel);
    }

    private static int GetHighestWonLevel(JsonData response)
    {
        // The server omits the list of levels if it equals the game's own.
        var levelOnServer = response["levels"].LastOrDefault()["level"].Int;
        return Math.Max(levelOnServer, Progress.LastAvailableLevel - 1);
    }

    private static void SkipTutorials(int wonLevel)
    {
        TutorialSO.MarkSeenUpToLevel(wonLevel);
        if (wonLevel >= TutorialSO.PiggyBank)
            Inventory.IsPiggyBankIntroduced = true;
        Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        Profile.SavePlayerProfile();
    }
}
