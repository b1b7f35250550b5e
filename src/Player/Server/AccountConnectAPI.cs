using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Links the account to a sign-in elsewhere, and brings back one that is linked to it already.</summary>
public sealed class AccountConnectAPI : APIModule
{
    /// <summary>Seconds after which the player has his buttons again, whatever becomes of the question.</summary>
    private const float Patience = 8;

    private E_AccountConnectProvider? _serviceProvider;
    private readonly GateHold _hold = new("sign-in");
    private bool _instantRecover;

    public AccountConnectAPI()
    {
        APIManager.OnGameGotDisconnected.Add(_hold.Dispose);
        Receive("user_reload", CheckIfPlayerClaimedRewardOnUserReloadCallback);
        Receive("account_connect", AccountConnectCallback);
        Receive("account_recover", AccountRecoverCallback);
    }

    public static Signal OnAppleAccountConnected { get; } = new();
    public static Signal OnGoogleAccountConnected { get; } = new();

    /// <summary>The sign-in belongs to another account of the game: the player has to say which one goes on.</summary>
    public static Signal<E_AccountConnectProvider> AccountDuplicated { get; } = new();

    /// <summary>The coins for the first link are paid, and can be shown.</summary>
    public static Signal RewardPaid { get; } = new();

    /// <summary>As server and texts call it.</summary>
    public static string NameOf(E_AccountConnectProvider provider) => provider == E_AccountConnectProvider.Apple ? "apple" : "google";

    /// <param name="provider">Whose store holds who signed in.</param>
    /// <param name="instant">An account that is linked already comes back without a question.</param>
    public void AccountConnect(E_AccountConnectProvider provider, bool instant)
    {
        (_serviceProvider, _instantRecover) = (provider, instant);
        if (instant)
            _hold.Take(Patience);
        var identity = Accounts.Of(provider);
        APIManager.Trace($"{provider} instant {instant}");
        APIManager.QueueRequestAndSend("account_connect", new()
        {
            ["provider"] = NameOf(provider), ["id"] = identity.UserId, ["token"] = identity.Token, ["email"] = identity.Email,
            ["authorization_code"] = identity.Code,
        });
    }

    /// <summary>Takes the account that the sign-in belongs to, in place of the one that is played.</summary>
    public void AccountRecover(E_AccountConnectProvider provider)
    {
        _serviceProvider = provider;
        _hold.Take(Patience);
        var identity = Accounts.Of(provider);
        APIManager.QueueRequestAndSend("account_recover", new()
        {
            ["provider"] = NameOf(provider), ["id"] = identity.UserId, ["token"] = identity.Token, ["email"] = identity.Email,
        });
    }

    public void AccountDisconnect(E_AccountConnectProvider provider) =>
        APIManager.QueueRequestAndSend("account_disconnect", new() { ["provider"] = NameOf(provider) });

    /// <summary>It is not to be deleted any more.</summary>
    public void KeepAccount()
    {
        Accounts.DeletionDay = null;
        APIManager.QueueRequestAndSend("account_keep");
    }

    private void AccountConnectCallback(JsonData answer)
    {
        if (_serviceProvider is not { } provider)
        {
            TakeLateAnswer(answer["status"].Text == "connected");
            return;
        }
        Log.Breadcrumb($"[AccountConnectAPI] {provider} status: {answer["status"].Text}");
        switch (answer["status"].Text)
        {
            case "duplicate" when _instantRecover:
                AccountRecover(provider);
                break;
            case "duplicate":
                Accounts.CurrentProvider = provider;
                AccountDuplicated.Raise(provider);
                break;
            case "connected":
                Connected(provider);
                break;
            default:
                _hold.Dispose();
                break;
        }
    }

    /// <summary>The player had asked before this start. What the first link is worth comes with all else that the server knows of him.</summary>
    private static void TakeLateAnswer(bool isHis)
    {
        foreach (var identity in (SignInDataSO[])[Accounts.Apple, Accounts.Google])
            if (identity.IsPending && isHis)
                identity.Confirm();
            else if (identity.IsPending)
                identity.RemoveUserId();
    }

    private void Connected(E_AccountConnectProvider provider)
    {
        Accounts.Of(provider).Confirm();
        ObjectivesRegister.AccountSecured();
        if (_instantRecover)
            BeginAnew();
        else if (!Accounts.LoginRewarded)
        {
            Accounts.LoginRewarded = true;
            Inventory.IncreaseCoins(CoinsFor.FirstSignIn, updateUI: false, save: true);
            RewardPaid.Raise();
        }
        (provider == E_AccountConnectProvider.Apple ? OnAppleAccountConnected : OnGoogleAccountConnected).Raise();
    }

    private void AccountRecoverCallback(JsonData answer)
    {
        // Who closed the game over it may have signed in twice. Each answer brings a new key, and only the last one opens.
        if (APIManager.IsQueued("account_recover"))
            return;
        var (id, token) = (answer["user_id"].Text, answer["access_token"].Text);
        if (id.Length == 0 || token.Length == 0)
        {
            _hold.Dispose();
            return;
        }
        APIManager.Trace($"{id}");
        // After a restart of the program nobody knows which one had asked.
        if (_serviceProvider is { } provider)
        {
            Accounts.Of(provider).Confirm();
            Accounts.Of(provider == E_AccountConnectProvider.Apple ? E_AccountConnectProvider.Google : E_AccountConnectProvider.Apple).RemoveUserId();
        }
        else
            TakeLateAnswer(isHis: true);
        GameManager.Instance.AccountRecoveredFromProvider = true;
        TakeOver(id, token, answer["ab_tests"], answer["daily_challenges"]);
        IAPManager.Instance.PrepareForAccountRecover();
        BeginAnew();
    }

    /// <summary>Another account goes on here, from the restart that has to follow: nothing of the one before stays, on disk or in memory.</summary>
    public void TakeOver(string id, string token, JsonData tests, JsonData wonDays)
    {
        var (stores, game) = (DataManager.Instance, GameManager.Instance);
        // What was found for the account before this one must not replace it.
        game.ForgetFoundAccount();
        stores.AccountRecovered(id, token);
        stores.DailyRewardSO.AccountRecovered();
        stores.AnnouncementsSO.AccountRecovered();
        stores.abTestData.UpdateABTestsOnAccountRecover(tests);
        stores.DailyChallengeSO.RecoveredAccountDailyChallenges(wonDays);
        stores.WeeklyObjectivesSO.AccountRecovered();
        Accounts.ForceLoadLanguageDataAfterAccountRecover = true;
        game.FirstSessionDateTime = MorvaneGame.App.Clock.Now.AddHours(-25);
        game.CurrentGameSessions = 1;
    }

    private void BeginAnew()
    {
        Accounts.GoesOnElsewhere = false;
        _hold.Dispose();
        GameManager.Instance.RestartGame();
    }

    private void CheckIfPlayerClaimedRewardOnUserReloadCallback(JsonData answer)
    {
        if (answer["connect_rewarded"].Exists)
            Accounts.LoginRewarded = answer["connect_rewarded"].Int == 1;
        // Levels that are here already are not told again.
        var level = Math.Max(answer["levels"].LastOrDefault()["level"].Int, Progress.LastAvailableLevel - 1);
        // An account that has just come back belongs to somebody who has seen the game before. Who has won nothing is new.
        if (level == 0 || !Profile.selfPlayerProfileData.isGuess)
            return;
        TutorialSO.MarkSeenBy(level);
        Inventory.IsPiggyBankIntroduced |= level >= TutorialSO.PiggyBank;
        Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        Profile.SavePlayerProfile();
    }
}
