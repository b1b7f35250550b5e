using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Services;

/// <summary>Tests linking and recovering accounts, with a server whose responses are scripted.</summary>
public sealed class AccountTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(static page => page.Add(new PopUpsManager()));
    private readonly TestSocket _server = TestSocket.Start();

    public AccountTests()
    {
        APIManager.MessageReceivedHandler("""{"response":"user_reload","connect_rewarded":0}""");
        _pilot.Wait(0.5f);
        Accounts.Google.ConnectAccount("g-7", "Mira", "signed word", "");
    }

    private static int Coins => Inventory.Coins;

    public void Dispose() => _pilot.Dispose();

    /// <summary>Answers the last request, which must have the given name.</summary>
    private void AnswerLast(string request, string members)
    {
        _pilot.Wait(0.1f);
        Assert.True(JsonData.TryParse(_server.SentMessages[^1], out var sent));
        Assert.Equal(request, sent["request"].Text);
        APIManager.MessageReceivedHandler($$"""{"response":"{{request}}","request_id":{{sent["request_id"].Text}}{{members}}}""");
        _pilot.Wait(0.1f);
    }

    [Fact]
    public void The_result_of_a_cancelled_sign_in_does_not_end_the_next_one()
    {
        SignInController.StartSignIn(recoverAccountWithoutAsking: false, checkConnectionFirst: false);
        _pilot.Wait(1);
        _pilot.Screen.Find("PickIdentity")!.GetBehaviour<Button>()!.Tap();
        // No frame has passed since the tap, so the provider hasn't responded yet.
        Assert.True(SignInController.CancelSignIn());
        SignInController.StartSignIn(recoverAccountWithoutAsking: false, checkConnectionFirst: false);
        _pilot.Wait(1);
        Assert.Equal("g-7", Accounts.Google.UserId);
        Assert.True(SignInController.CancelSignIn());
    }

    [Theory]
    [InlineData("wait 1", "You")]
    [InlineData("type Anna", "Anna")]
    public void Players_can_tap_the_suggested_name_and_then_either_accept_or_replace_it(string command, string expectedName)
    {
        List<string> pickedNames = [];
        var picker = new IdentityPicker(E_AccountConnectProvider.Google, lastUsedName: "", onNamePicked: pickedNames.Add, onCancelled: static () => { });
        PopUpsManager.Instance!.Object.AddScreen(picker).ShowScreen(true);
        _pilot.Execute("wait 1", "tap You", command, "tap PickIdentity");
        Assert.Equal([expectedName], pickedNames);
    }

    [Theory]
    [InlineData("connected")]
    [InlineData("duplicate")]
    public void No_sign_in_window_opens_if_the_response_to_an_earlier_sign_in_is_late(string status)
    {
        SignInController.StartSignIn(recoverAccountWithoutAsking: false, checkConnectionFirst: true);
        _pilot.Wait(0.1f);
        LinkAccount(instant: false);
        AnswerLast("account_connect", $",\"status\":\"{status}\"");
        _server.AnswerLast("hello");
        _pilot.Wait(0.5f);
        Assert.False(SignInController.CancelSignIn());
    }

    private void LinkAccount(bool instant) => APIManager.AccountConnectAPI.ConnectAccount(E_AccountConnectProvider.Google, instant);

    [Fact]
    public void Linking_an_account_is_rewarded_only_once()
    {
        foreach (var _ in (int[])[1, 2])
        {
            LinkAccount(instant: false);
            AnswerLast("account_connect", ",\"status\":\"connected\"");
            Assert.Equal((CoinRewards.FirstSignIn, true, false), (Coins, Accounts.LoginRewarded, !ButtonLock.IsOpen));
        }
    }

    [Fact]
    public void An_account_with_existing_progress_is_recovered_only_after_confirmation()
    {
        var duplicates = new List<E_AccountConnectProvider>();
        AccountConnectAPI.SignInAlreadyLinked.Add(duplicates.Add);
        Inventory.IncreaseCoins(30, updateUI: false, save: true);
        LinkAccount(instant: false);
        AnswerLast("account_connect", ",\"status\":\"duplicate\"");
        Assert.Equal([E_AccountConnectProvider.Google], duplicates);
        Assert.Equal(30, Coins);

        APIManager.AccountConnectAPI.AccountRecover(duplicates[0]);
        Assert.Equal((false, true), (ButtonLock.IsOpen, ButtonLock.IsWaitingForServer));
        AnswerLast("account_recover", ",\"user_id\":\"88\",\"access_token\":\"a-b-c\"");
        _pilot.Wait(1);
        Assert.Equal(("88", 0, false, "g-7"), (DataManager.Instance.UserId, Coins, !ButtonLock.IsOpen, Accounts.Google.UserId));

        // Tutorials up to the last won level are marked as completed.
        APIManager.MessageReceivedHandler("""{"response":"user_reload","levels":[{"level":12,"stars":3}]}""");
        _pilot.Wait(0.5f);
        Assert.Equal((true, false),
            (_pilot.App.Preferences.HasKey("Tutorial_Level_12_completed"), _pilot.App.Preferences.HasKey("Tutorial_Level_13_completed")));
    }

    /// <summary>
    /// The player has requested the recovery twice. Wins of the recovered account are still queued on this computer, and late responses to the previous
    /// account may contain the same request ids.
    /// </summary>
    [Fact]
    public void A_recovered_account_keeps_its_queued_wins_despite_late_responses_to_the_previous_one()
    {
        for (var level = 1; level <= 4; level++)
            APIManager.GameplayAPI.LevelCompleteRegular(level, 3, 0, "", E_RewardType.none, 0);
        APIManager.QueuedRequests.ArchiveFor("88");
        foreach (var _ in (int[])[1, 2])
            APIManager.AccountConnectAPI.AccountRecover(E_AccountConnectProvider.Google);
        foreach (var sent in Requests.Queued)
            _server.Push($$"""{"response":"account_recover","request_id":{{sent.request_id}},"user_id":"88","access_token":"key-{{sent.request_id}}"}""");
        _server.Push("""{"response":"user_reload","request_id":2,"coins":500,"inventory":{}}""");
        _pilot.RunFrame();
        Assert.Equal(4, Requests.Queued.Count);
        _pilot.Wait(1);
        Assert.Equal(("88", "key-6", 0), (DataManager.Instance.UserId, DataManager.Instance.AccessToken, Coins));
    }

    /// <summary>All ways in which a recovery can fail while the buttons are blocked.</summary>
    [Theory]
    [InlineData("""{"response":"account_recover","request_id":ID}""")]
    [InlineData("""{"response":"error","error":"no_such_error","request_id":ID}""")]
    [InlineData("silence")]
    [InlineData("cut")]
    public void Buttons_work_again_after_a_failed_account_recovery(string failure)
    {
        APIManager.AccountConnectAPI.AccountRecover(E_AccountConnectProvider.Google);
        _pilot.Wait(0.1f);
        Assert.False(ButtonLock.IsOpen);
        JsonData.TryParse(_server.SentMessages[^1], out var sent);
        if (failure == "cut")
            APIManager.CloseConnection();
        else if (failure != "silence")
            APIManager.MessageReceivedHandler(failure.Replace("ID", sent["request_id"].Text));
        _pilot.Wait(12);
        Assert.True(ButtonLock.IsOpen);
    }

    [Theory]
    [InlineData("recovered", false)]
    [InlineData("cut", true)]
    [InlineData("silence", true)]
    public void The_player_is_only_told_to_be_offline_if_the_server_does_not_recover_the_account(string result, bool isTold)
    {
        APIManager.AccountConnectAPI.AccountRecover(E_AccountConnectProvider.Google);
        if (result == "recovered")
            AnswerLast("account_recover", ",\"user_id\":\"88\",\"access_token\":\"a-b-c\"");
        else if (result == "cut")
            APIManager.CloseConnection();
        else
            _pilot.Wait(APIManager.SlowServerTimeoutSeconds);
        _pilot.Wait(1);
        Assert.Equal(isTold, _pilot.Screen.Find(Text("dialog_no_internet_connection")) is not null);
    }
}
