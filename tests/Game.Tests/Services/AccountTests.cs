using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Services;

/// <summary>Linking an account and finding it again, with a server that says what a test wants.</summary>
public sealed class AccountTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(_ => { });
    private readonly TestSocket _server = TestSocket.Start();

    public AccountTests()
    {
        APIManager.MessageReceivedHandler("""{"response":"user_reload","connect_rewarded":0}""");
        _pilot.Wait(0.5f);
        Accounts.Google.ConnectAccount("g-7", "Mira", "signed word", "");
    }

    private static int Coins => Inventory.Coins;

    public void Dispose() => _pilot.Dispose();

    /// <summary>To the last request, which has to be of this name.</summary>
    private void Answer(string request, string rest)
    {
        _pilot.Wait(0.1f);
        Assert.True(JsonData.TryParse(_server.Sent[^1], out var sent));
        Assert.Equal(request, sent["request"].Text);
        APIManager.MessageReceivedHandler($$"""{"response":"{{request}}","request_id":{{sent["request_id"].Text}}{{rest}}}""");
        _pilot.Wait(0.1f);
    }

    private void Link(bool instant) => APIManager.AccountConnectAPI.AccountConnect(E_AccountConnectProvider.Google, instant);

    [Fact]
    public void The_first_link_pays_once()
    {
        foreach (var _ in (int[])[1, 2])
        {
            Link(instant: false);
            Answer("account_connect", ",\"status\":\"connected\"");
            Assert.Equal((CoinsFor.FirstSignIn, true, false), (Coins, Accounts.LoginRewarded, !Gate.IsOpen));
        }
    }

    [Fact]
    public void Whoever_has_a_game_already_is_asked_before_he_gets_it()
    {
        var asked = new List<E_AccountConnectProvider>();
        AccountConnectAPI.AccountDuplicated.Add(asked.Add);
        Inventory.IncreaseCoins(30, updateUI: false, save: true);
        Link(instant: false);
        Answer("account_connect", ",\"status\":\"duplicate\"");
        Assert.Equal([E_AccountConnectProvider.Google], asked);
        Assert.Equal(30, Coins);

        APIManager.AccountConnectAPI.AccountRecover(asked[0]);
        Assert.True(!Gate.IsOpen);
        Answer("account_recover", ",\"user_id\":\"88\",\"access_token\":\"a-b-c\"");
        _pilot.Wait(1);
        Assert.Equal(("88", 0, false, "g-7"), (DataManager.Instance.UserId, Coins, !Gate.IsOpen, Accounts.Google.UserId));

        // What he has seen before he need not see again.
        APIManager.MessageReceivedHandler("""{"response":"user_reload","levels":[{"level":12,"stars":3}]}""");
        _pilot.Wait(0.5f);
        Assert.Equal((true, false), (_pilot.App.Preferences.Has("Tutorial_Level_12_completed"), _pilot.App.Preferences.Has("Tutorial_Level_13_completed")));
    }

    /// <summary>He has signed in twice, and meanwhile his wins wait here: with numbers that the server may name to the account before.</summary>
    [Fact]
    public void An_account_that_comes_back_finds_its_wins_whatever_the_server_still_says_to_the_one_before()
    {
        for (var level = 1; level <= 4; level++)
            APIManager.GameplayAPI.LevelCompleteRegular(level, 3, 0, "", E_RewardType.none, 0);
        APIManager.QueuedRequests.KeepFor("88");
        foreach (var _ in (int[])[1, 2])
            APIManager.AccountConnectAPI.AccountRecover(E_AccountConnectProvider.Google);
        foreach (var asked in Requests.Stored)
            _server.Say($$"""{"response":"account_recover","request_id":{{asked.request_id}},"user_id":"88","access_token":"key-{{asked.request_id}}"}""");
        _server.Say("""{"response":"user_reload","request_id":2,"coins":500,"inventory":{}}""");
        _pilot.Frame();
        Assert.Equal(4, Requests.Stored.Count);
        _pilot.Wait(1);
        Assert.Equal(("88", "key-6", 0), (DataManager.Instance.UserId, DataManager.Instance.AccessToken, Coins));
    }

    /// <summary>All ends of a question for which the buttons were taken from the player.</summary>
    [Theory]
    [InlineData("""{"response":"account_recover","request_id":ID}""")]
    [InlineData("""{"response":"error","error":"no_such_error","request_id":ID}""")]
    [InlineData("silence")]
    [InlineData("cut")]
    public void The_player_always_gets_his_buttons_back(string end)
    {
        APIManager.AccountConnectAPI.AccountRecover(E_AccountConnectProvider.Google);
        _pilot.Wait(0.1f);
        Assert.True(!Gate.IsOpen);
        JsonData.TryParse(_server.Sent[^1], out var sent);
        if (end == "cut")
            APIManager.CloseConnection();
        else if (end != "silence")
            APIManager.MessageReceivedHandler(end.Replace("ID", sent["request_id"].Text));
        _pilot.Wait(9);
        Assert.False(!Gate.IsOpen);
    }
}
