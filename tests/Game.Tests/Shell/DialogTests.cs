namespace Morvane.Game.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
    private readonly List<string> _done = [];

    private static PopUpsManager PopUps => PopUpsManager.Instance!;
    private static ScreensManager Screens => ScreensManager.Instance!;

    public void Dispose() => _pilot.Dispose();

    private void Ask(E_SimpleDialogType type)
    {
        PopUps.ShowSimpleDialog(type, () => _done.Add($"yes {PopUps.simpleDialog.isScreenOpen}"), () => _done.Add("no"));
        _pilot.Wait(0.3f);
    }

    private bool TapsBeside()
    {
        _pilot.Do("tap 600,2400", "wait 0.3");
        return !PopUps.simpleDialog.isScreenOpen;
    }

    [Fact]
    public void Each_message_has_a_way_out_and_no_open_braces()
    {
        foreach (var type in Enum.GetValues<E_SimpleDialogType>())
        {
            Ask(type);
            Assert.DoesNotContain('{', DialogTable.TextOf(type));
            var buttons = new[] { "Yes", "No" }.Where(name => _pilot.Sight.Find(name) is not null).ToList();
            var closes = TapsBeside();
            Assert.Equal(type is E_SimpleDialogType.none, closes && buttons.Count == 0);
            Assert.False(closes && buttons.Count == 2);
            foreach (var button in buttons)
            {
                Ask(type);
                _pilot.Do($"tap {button}");
                Assert.False(PopUps.simpleDialog.isScreenOpen);
            }
        }
        Assert.Contains("yes True", _done);
        Assert.DoesNotContain("yes False", _done);
    }

    [Fact]
    public void What_others_wrote_is_shown_as_it_is()
    {
        Profile.otherPlayerProfileData = new PlayerProfileData { playerName = "<size=900%>X" };
        Club.clubProfileRequestedData.name = "</noparse><b>Y";
        Assert.Contains("<size=900%>X", Markup.Plain(DialogTable.TextOf(E_SimpleDialogType.kick_user_confirmation)));
        Assert.Contains("</noparse><b>Y", Markup.Plain(DialogTable.TextOf(E_SimpleDialogType.leave_current_club_and_join)));
    }

    [Fact]
    public void The_next_message_takes_the_place_of_the_last()
    {
        Ask(E_SimpleDialogType.no_internet_connection);
        Ask(E_SimpleDialogType.exit_game);
        _pilot.Do("wait for Leave Morvane for now? 0", "tap NO");
        Assert.Equal(["no"], _done);

        // An answer can lead to the next message, which must not be closed with the first.
        PopUps.ShowSimpleDialog(E_SimpleDialogType.confirm_remove_social_account, () => Ask(E_SimpleDialogType.removing_social_account));
        _pilot.Do("wait 0.3", "tap YES", "wait 0.3");
        Assert.True(PopUps.simpleDialog.isScreenOpen);
        Assert.Equal(E_SimpleDialogType.removing_social_account, PopUps.simpleDialog.CurrentDialogType);
    }

    [Fact]
    public void Offline_the_shop_closes_with_the_message()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Places.Enter(E_CurrentGameState.shop);
        using var hold = Gate.Hold("whoever waits");
        Ask(E_SimpleDialogType.no_internet_connection);
        Assert.True(TapsBeside());
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.Empty(_done);
    }

    [Theory]
    [InlineData(E_ScreenName.RemoveAdsScreen, true)]
    [InlineData(E_ScreenName.FeaturedOffer, true)]
    [InlineData(E_ScreenName.InviteFriends, false)]
    public void The_thanks_for_a_purchase_close_its_offer(E_ScreenName screen, bool closes)
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Screens.ShowScreen(screen);
        Assert.Equal(screen, Screens.currentScreenName);
        Ask(E_SimpleDialogType.purchase_completed);
        Assert.Equal(closes, Screens.AreAllScreensClosed);
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("tap 100,100")]
    [InlineData("key escape")]
    public void Nobody_stays_at_a_tournament_without_results(string way)
    {
        Assert.True(Base.JsonData.TryParse("""{"tournament_starts":-100,"tournament_ends":5000,"event_length":5100}""", out var tournament));
        GoldenTileTournament.SetServerTournamentData(tournament, false);
        Places.Enter(E_CurrentGameState.golden_tile_tournament);
        _pilot.Do("wait 0.4");
        TournamentsAPI.GoldenTournamentResultReceived.Raise(true);
        _pilot.Do("wait 0.4", way, "wait 0.4");
        Assert.True(Screens.AreAllScreensClosed);
    }

    [Fact]
    public void A_purchase_in_the_zen_event_brings_the_pass()
    {
        // Without a server, only who takes part can stay there.
        ZenEvent.PlayerIsParticipating = true;
        Places.Enter(E_CurrentGameState.zenEvent);
        ZenEvent.TakeZenPass("");
        Ask(E_SimpleDialogType.purchase_completed);
        var bought = 0;
        ZenEventSO.ZenPassPurchased.Add(() => bought++);
        _pilot.Do("tap OK");
        Assert.Equal(1, bought);
    }
}
