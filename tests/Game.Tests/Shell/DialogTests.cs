/*
 * Opens simple dialogs through PopUpsManager and checks their texts, the ways to close them and
 * what closing does to the screens underneath. ShowDialog opens a dialog whose answers are
 * recorded in _answers, and ClosesByTapOutside tries to dismiss it; both wait 0.3 s so that the
 * dialog can settle before its state is read. The tests then compare the recorded answers, the
 * dialog's isScreenOpen and the current screen or game state.
 */
namespace Morvane.Game.Tests.Shell;

public sealed class DialogTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
    private readonly List<string> _answers = [];

    private static PopUpsManager PopUps => PopUpsManager.Instance!;
    private static ScreensManager Screens => ScreensManager.Instance!;

    public void Dispose() => _pilot.Dispose();

    private void ShowDialog(E_SimpleDialogType type)
    {
        // The yes answer also records whether the dialog still counts as open while the callback
        // runs; the first test relies on this.
        PopUps.ShowSimpleDialog(type, () => _answers.Add($"yes {PopUps.simpleDialog.isScreenOpen}"), () => _answers.Add("no"));
        _pilot.Wait(0.3f);
    }

    private bool ClosesByTapOutside()
    {
        // The check has a side effect: if it returns true, the dialog is gone and must be shown
        // again before a button can be tapped.
        _pilot.Execute("tap 600,2400", "wait 0.3");
        return !PopUps.simpleDialog.isScreenOpen;
    }

    [Fact]
    public void Every_dialog_can_be_closed_and_has_no_unfilled_placeholders()
    {
        foreach (var type in Enum.GetValues<E_SimpleDialogType>())
        {
            ShowDialog(type);
            Assert.DoesNotContain('{', DialogTable.GetText(type));
            // Looked up before the tap outside, which may close the dialog and take its buttons
            // with it.
            var buttons = new[] { "Yes", "No" }.Where(name => _pilot.Screen.Find(name) is not null).ToList();
            var closes = ClosesByTapOutside();
            // Closing by a tap outside while having no buttons is reserved for the type none. A
            // dialog with both buttons demands an answer, so the next line forbids that a tap
            // outside closes it.
            Assert.Equal(type is E_SimpleDialogType.none, closes && buttons.Count == 0);
            Assert.False(closes && buttons.Count == 2);
            foreach (var button in buttons)
            {
                ShowDialog(type);
                _pilot.Execute($"tap {button}");
                Assert.False(PopUps.simpleDialog.isScreenOpen);
            }
        }
        // Yes callbacks must run before the dialog closes, so "yes True" occurs and "yes False"
        // does not.
        Assert.Contains("yes True", _answers);
        Assert.DoesNotContain("yes False", _answers);
    }

    [Fact]
    public void Markup_in_names_of_players_and_clubs_is_shown_as_plain_text()
    {
        Profile.otherPlayerProfileData = new PlayerProfileData { playerName = "<size=900%>X" };
        // This name contains a closing noparse tag, which would end the protection if the name
        // were merely wrapped in noparse. RemoveTags strips what counts as markup, so the names
        // survive only if they are shown literally.
        Club.clubProfileRequestedData.name = "</noparse><b>Y";
        Assert.Contains("<size=900%>X", Markup.RemoveTags(DialogTable.GetText(E_SimpleDialogType.kick_user_confirmation)));
        Assert.Contains("</noparse><b>Y", Markup.RemoveTags(DialogTable.GetText(E_SimpleDialogType.leave_current_club_and_join)));
    }

    [Fact]
    public void Players_who_lack_zen_silver_learn_at_which_level_the_zen_event_opens()
    {
        Assert.Contains("level 80", DialogTable.GetText(E_SimpleDialogType.cant_purchase_tileset));
        // Reaching level 80 exactly is enough to make the hint about the level disappear.
        Progress.LastAvailableLevel = 80;
        Assert.DoesNotContain("level", DialogTable.GetText(E_SimpleDialogType.cant_purchase_tileset));
    }

    [Fact]
    public void A_new_dialog_replaces_the_open_one()
    {
        ShowDialog(E_SimpleDialogType.no_internet_connection);
        ShowDialog(E_SimpleDialogType.exit_game);
        _pilot.Execute("wait for Leave Morvane for now? 0", "tap NO");
        // Only the second dialog's "no" is recorded: replacing the first one does not run its no
        // callback.
        Assert.Equal(["no"], _answers);

        // An answer may open the next dialog, which must not be closed together with the first.
        PopUps.ShowSimpleDialog(E_SimpleDialogType.confirm_remove_social_account, () => ShowDialog(E_SimpleDialogType.removing_social_account));
        _pilot.Execute("wait 0.3", "tap YES", "wait 0.3");
        Assert.True(PopUps.simpleDialog.isScreenOpen);
        Assert.Equal(E_SimpleDialogType.removing_social_account, PopUps.simpleDialog.CurrentDialogType);
    }

    [Fact]
    public void A_dialog_stays_open_if_its_answer_shows_the_same_message_again()
    {
        // ShowAgain passes itself as the yes answer, so the same type is requested while the
        // answered dialog is closing. The dialog type can't tell the two apart, which makes this
        // case different from the test above.
        ShowAgain();
        _pilot.Execute("wait 0.4", "tap YES", "wait 0.4");
        Assert.True(PopUps.simpleDialog.isScreenOpen);

        static void ShowAgain() => PopUps.ShowSimpleDialog(E_SimpleDialogType.download_tileset_failed, ShowAgain);
    }

    [Fact]
    public void Closing_the_offline_message_also_closes_the_shop()
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Places.Enter(E_CurrentGameState.shop);
        // With the buttons locked, the tap outside must still close the message, or the player
        // would be stuck behind it.
        using var hold = ButtonLock.Hold("a pending request");
        ShowDialog(E_SimpleDialogType.no_internet_connection);
        Assert.True(ClosesByTapOutside());
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.Empty(_answers);
    }

    [Theory]
    [InlineData(E_ScreenName.RemoveAdsScreen, true)]
    [InlineData(E_ScreenName.FeaturedOffer, true)]
    [InlineData(E_ScreenName.InviteFriends, false)]
    public void The_confirmation_of_a_purchase_closes_the_offer(E_ScreenName screen, bool closes)
    {
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Screens.ShowScreen(screen);
        // Makes sure that the offer really opened; otherwise the cases that expect it to be closed
        // would pass without testing anything.
        Assert.Equal(screen, Screens.currentScreenName);
        ShowDialog(E_SimpleDialogType.purchase_completed);
        Assert.Equal(closes, Screens.AreAllScreensClosed);
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("tap 100,100")]
    [InlineData("key escape")]
    public void Closing_the_message_about_missing_tournament_results_closes_the_tournament(string closeCommand)
    {
        Assert.True(Base.JsonData.TryParse("""{"tournament_starts":-100,"tournament_ends":5000,"event_length":5100}""", out var tournament));
        GoldenTileTournament.SetServerTournamentData(tournament, false);
        Places.Enter(E_CurrentGameState.golden_tile_tournament);
        _pilot.Execute("wait 0.4");
        // Brings up the message about the missing results. The button, a tap at 100,100 and the
        // escape key must then each close the tournament's screen as well as the message.
        TournamentsAPI.GoldenTournamentResultReceived.Raise(true);
        _pilot.Execute("wait 0.4", closeCommand, "wait 0.4");
        Assert.True(Screens.AreAllScreensClosed);
    }

    [Fact]
    public void Closing_the_confirmation_of_a_purchased_zen_pass_raises_ZenPassPurchased_once()
    {
        // Without a server, the zen event would close again if the player didn't participate.
        ZenEvent.PlayerIsParticipating = true;
        Places.Enter(E_CurrentGameState.zenEvent);
        ZenEvent.ActivateZenPass("");
        ShowDialog(E_SimpleDialogType.purchase_completed);
        var signalCount = 0;
        // Added after the pass is activated and the dialog is shown, so that only signals raised
        // from here on, by closing the dialog, are counted.
        ZenEventSO.ZenPassPurchased.Add(() => signalCount++);
        _pilot.Execute("tap OK");
        Assert.Equal(1, signalCount);
    }
}
