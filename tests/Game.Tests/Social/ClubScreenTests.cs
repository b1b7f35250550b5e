/*
 * Plays through the club, chat, profile and ranking screens of a running game with a simulated
 * server. The constructor prepares a player at level 60 on the dashboard. The tests then drive the
 * game with text commands for taps, waits in seconds and the behaviour of the server (silent,
 * slow, push), mixed with direct changes of the shared club, chat and profile data. They compare
 * this data, the visible objects and the sent requests. Commands rely on the screen that the
 * previous ones have opened, and many waits are tuned to a server delay, so order and times must
 * be changed together.
 */
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Social;

public sealed class ClubScreenTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    public ClubScreenTests()
    {
        _pilot.Execute("wait for GameDashboard 3", "wait 1", "reach 60", "wait 1");
        // An unseen tutorial could open above the buttons that the tests tap. Tests about
        // tutorials delete the stored mark of a single one again, or open it themselves.
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        _pilot.Execute("restart", "wait for dashboard 5", "wait 1");
    }

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void Joining_or_leaving_a_club_has_no_effect_if_the_server_does_not_respond()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "server silent", "tap JoinButton", "wait 3", "tap OK", "wait 0.5");
        // An open button lock shows that the game accepts input again after the failed request.
        Assert.Equal((false, true), (Club.IsPlayerInAClub, ButtonLock.IsOpen));

        _pilot.Execute("server on", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        Assert.True(Club.IsPlayerInAClub);

        // Without a response, the player stays in the club. Leaving it afterwards must not send another join request.
        _pilot.Execute("tap MY CLUB", "wait 1", "server silent", "tap LeaveClubButton", "wait 2", "tap OK", "wait 0.5", "server on", "server frames");
        Assert.True(Club.IsPlayerInAClub);
        _pilot.Execute("tap LeaveClubButton", "wait 0.5", "tap YES", "wait for dashboard 2", "wait 2");
        Assert.False(Club.IsPlayerInAClub);
        // A join request was sent earlier in this test, but before the command "server frames".
        // The check relies on that command starting a new record of requests.
        Assert.DoesNotContain(Requests.Sent, request => request.StartsWith("club_join", StringComparison.Ordinal));
    }

    [Fact]
    public void A_rejected_request_to_join_a_club_shows_the_reason()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap SEARCH", "wait 0.5", "tap field", "type a", "key enter", "wait 1");
        // Picks a club with a wisdom requirement, as only such a club can refuse the player for
        // this reason.
        ClubNavigation.OpenProfile(Club.clubSearchData.First(static club => club.wisdomRequired > 0).clubId);
        _pilot.Execute("wait 1");
        // Simulate outdated data, according to which the player has enough wisdom to join.
        Club.clubProfileRequestedData.wisdomRequired = 0;
        // The game itself sees no obstacle now and sends the request, so the refusal comes from
        // the server. The number at the end of "wait for" is the longest wait; 0 means that the
        // text must be visible already.
        _pilot.Execute("tap JoinButton", "wait 1", $"wait for {Text("dialog_not_enough_wisdom_to_join_club")} 0", "tap OK", "wait 0.5");
        Assert.Equal((false, true), (Club.IsPlayerInAClub, ButtonLock.IsOpen));
    }

    [Fact]
    public void The_message_that_a_request_to_join_was_sent_does_not_follow_players_who_have_left_the_clubs()
    {
        // The response needs 1.8 seconds. The player has left both pages after about 1 second and
        // is on the dashboard when it arrives, where the message would be out of place.
        _pilot.Execute("tap ClubButton", "wait 1", "tap SEARCH", "wait 0.5", "tap field", "type Habis Makan", "key enter", "wait 1", "tap JoinClubButton", "wait 1",
            "server slow 1.8", "tap JoinButton", "wait 0.5", "key escape", "wait 0.5", "key escape", "wait 2");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, ScreensManager.IsNothingOpen));
        Assert.Null(_pilot.Screen.Find(Text("dialog_request_to_join_sent")));
    }

    [Fact]
    public void A_late_response_to_a_request_to_join_does_not_cause_an_offline_message_in_the_next_level()
    {
        // The player leaves the pages after about 1 second and enters the level after 1.5, so the
        // response is due at 2.5 seconds while the level is open. The last wait is long enough for
        // a timeout to show itself.
        _pilot.Execute("tap ClubButton", "wait 1", "tap SEARCH", "wait 0.5", "tap field", "type Habis Makan", "key enter", "wait 1", "tap JoinClubButton", "wait 1",
            "server slow 2.5", "tap JoinButton", "wait 0.5", "key escape", "wait 0.5", "key escape", "wait 0.5", "tap LEVEL 60", "wait 5");
        Assert.Equal((E_CurrentGameState.game, true), (GameManager.CurrentGameState, ScreensManager.IsNothingOpen));
        Assert.Null(_pilot.Screen.Find(Text("dialog_no_internet_connection")));
    }

    [Fact]
    public void A_double_click_on_Create_creates_only_one_club()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Mooncats", "key enter", "wait 0.5");
        _pilot.Execute("server slow 0.5", "server frames");
        // The second click follows after 0.2 seconds, while the response to the first one is still
        // 0.3 seconds away.
        _pilot.ClickTwice("CreateButton", 0.2f);
        _pilot.Execute("wait for clubOverview 3");
        Assert.Single(Requests.Sent, static request => request.StartsWith("club_create", StringComparison.Ordinal));
    }

    [Fact]
    public void Trying_again_before_a_late_response_creates_no_second_club()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Mooncats", "key enter", "wait 0.5");
        // The response to this request arrives after the tap, and keeps the connection open.
        _pilot.Execute("server slow 1");
        APIManager.ClubsAPI.GetClubsList();
        // The first tap on Create follows after 0.2 seconds and is answered about 4 seconds later.
        // The offline message appears before that, so the second tap happens while the first
        // request is still open.
        _pilot.Execute("wait 0.2", "server slow 4", "server frames", "tap CreateButton", $"wait for {Text("dialog_no_internet_connection")} 4",
            "wait 0.5", "tap OK", "wait 0.5", "tap CreateButton", "wait 4");
        Assert.Equal("Mooncats", Club.PlayersClubData.name);
        // Two taps, but one request: the second tap must not send another one, and the club comes
        // from the late response.
        Assert.Single(Requests.Sent, static request => request.StartsWith("club_create", StringComparison.Ordinal));
    }

    [Fact]
    public void Trying_again_after_a_late_response_creates_no_second_club()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Mooncats", "key enter", "wait 0.5");
        _pilot.Execute("server slow 5", "tap CreateButton", $"wait for {Text("dialog_no_internet_connection")} 4", "wait 0.5", "tap OK", "wait 0.5");
        // The record starts after the first Create. The second tap must open the club that already
        // exists, without any new request to create one.
        _pilot.Execute("server on", "server frames", "tap CreateButton", "wait for clubOverview 3", "wait 1");
        Assert.Equal("Mooncats", Club.PlayersClubData.name);
        Assert.DoesNotContain(Requests.Sent, static request => request.StartsWith("club_create", StringComparison.Ordinal));
    }

    [Fact]
    public void The_emblem_of_a_new_club_is_at_the_same_place_after_the_window_was_wide()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5");
        var emblem = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ClubForm>()[0].Object.GetBehavioursInTree<Emblem>()[0];
        var bounds = emblem.Rect.WorldBounds;
        // The bounds are compared without tolerance, which requires that the second size is the
        // one that the window had at the start.
        _pilot.Execute("size 1280x720", "wait 0.1", "size 540x1170", "wait 0.1");
        Assert.Equal(bounds, emblem.Rect.WorldBounds);
    }

    [Fact]
    public void A_message_appears_if_changes_to_a_club_cannot_be_saved()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Mooncats", "key enter", "wait 0.5",
            "tap CreateButton", "wait for clubOverview 3", "wait 1", "tap MY CLUB", "wait 1", "tap EditClubButton", "wait 1",
            "server silent", "tap SaveButton", $"wait for {Text("dialog_no_internet_connection")} 12");
        // The message must not throw the player out of the club pages.
        Assert.Equal(E_CurrentGameState.clubOverview, GameManager.CurrentGameState);
    }

    [Fact]
    public void Changes_to_a_club_are_kept_and_can_be_continued_while_a_slow_server_saves_them()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Mooncats", "key enter", "wait 0.5",
            "tap CreateButton", "wait for clubOverview 3", "wait 1", "tap MY CLUB", "wait 1", "tap EditClubButton", "wait 1");
        var (color, icon) = (Club.PlayersClubData.emblemColor, Club.PlayersClubData.emblemIcon);
        // The second edit begins 0.8 seconds after the first save, which takes 5 seconds. It must
        // build on the new colour: if it started from the server's old data, saving the new sign
        // would reset the colour.
        _pilot.Execute("server slow 5", "tap NextColor", "tap SaveButton", "wait 0.8", "tap EditClubButton", "wait 1", "tap NextSign", "tap SaveButton", "wait 8");
        Assert.Equal((color + 1, icon + 1), (Club.PlayersClubData.emblemColor, Club.PlayersClubData.emblemIcon));
        Assert.Null(_pilot.Screen.Find(Text("dialog_no_internet_connection")));
    }

    /// <summary>
    /// There are two ways to learn of the removal: a kick message with the player's own id, which
    /// replaces ME below, or a reload that names club 0.
    /// </summary>
    [Theory]
    [InlineData("""{"response":"club_activity","chat_id":"9","chat_type":"kick","user_id":"ME"}""")]
    [InlineData("""{"response":"user_reload","club_id":0}""")]
    public void Players_removed_from_their_club_while_viewing_a_member_return_to_the_dashboard(string push)
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        _pilot.Execute("tap MY CLUB", "wait 1", "tap ClubMemberCellview", "wait for profile 2", "wait 1");
        _pilot.Execute($"server push {push.Replace("ME", DataManager.Instance.UserId)}", "wait 1");
        _pilot.Execute($"wait for {Text("dialog_you_have_been_kicked")} 1", "tap OK", "wait 1");
        // Confirming the message also consumes the pending notification, so it can't appear again
        // later.
        Assert.Equal((E_CurrentGameState.dashboard, false), (GameManager.CurrentGameState, Club.NotifyPlayerWasKicked));
        Assert.False(ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity));
    }

    [Fact]
    public void The_Help_button_shrinks_before_the_Helped_label_replaces_it()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        Chat.AddAsyncMessage(new ChatMessage { chat_id = "Ann", user_id = "Ann", username = "Ann", chat_type = "help" });
        _pilot.Execute("wait 0.2", "tap HelpButton", "wait 0.4");
        // 0.4 seconds after the tap the button must be on its way: smaller than before, but not
        // gone. The label has to be there half a second later.
        Assert.InRange(_pilot.Screen.Find("HelpButton")!.LocalScale.X, 0.1f, 0.9f);
        _pilot.Execute("wait 0.5", $"wait for {Text("helped_capital")} 0");
    }

    [Fact]
    public void A_new_chat_message_does_not_move_the_Helped_label_to_another_help_request()
    {
        // With a delay of 9 seconds, no response can change the chat during this test.
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1", "server slow 9");
        foreach (var name in (string[])["Ann", "Ben"])
            Chat.AddAsyncMessage(new ChatMessage { chat_id = name, user_id = name, username = name, chat_type = "help" });
        _pilot.Execute("wait 0.2", "tap HelpButton", "wait 0.3");
        Chat.AddAsyncMessage(new ChatMessage { chat_id = "Cem", user_id = "Cem", username = "Cem", chat_type = "text" });
        // One request is being answered while a new message shifts the rows. The other request
        // must still offer its button, and must not take over the label.
        _pilot.Execute("wait 0.3", "wait for HelpButton 0");
        Assert.Null(_pilot.Screen.Find(Text("helped_capital")));
    }

    [Fact]
    public void A_request_for_help_stays_in_the_chat_if_the_server_sends_an_older_chat()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        _pilot.Execute("server slow 0.5");
        // This response describes the chat as it was before the request for help. It arrives after
        // 0.5 seconds, when the request made at 0.2 seconds is already in the local chat.
        APIManager.ClubChatAPI.GetChat();
        _pilot.Execute("wait 0.2", "tap RequestHelpButton", "wait 0.4");
        // Checked at about 0.6 seconds, after the older chat has arrived. The request must still
        // be last and unconfirmed, with its waiting time running.
        Assert.Equal((ClubChatSO.UnconfirmedId, true), (Chat.Chats[^1].chat_id, Chat.HelpRequestAvailableTimeLeft > 0));
        // When the server has confirmed the request for help, the game loads the chat again.
        Chat.Chats.Clear();
        _pilot.Execute("wait 1.5");
        // The list was emptied, so this single entry comes from the server. A local copy kept
        // beside it would make two.
        Assert.Single(Chat.Chats, static message => message is { chat_type: "help", self: true });
    }

    /// <summary>The default name is "You", which doesn't fit into sentences such as "Anna asks for help".</summary>
    [Fact]
    public void The_chat_does_not_use_the_default_name_in_sentences_after_a_change_of_the_account()
    {
        // After a change of the account, every player is marked as named.
        Profile.selfPlayerProfileData.playerNameHasBeenSetLocalyAlready = true;
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1",
            "tap RequestHelpButton", "wait 1");
        var ownName = Profile.DisplayName;
        var labels = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<Label>().Select(static label => Markup.RemoveTags(label.Text)).ToList();
        // Finding the bare name proves that the messages are displayed. The two checks after it
        // would also pass in an empty chat.
        Assert.Contains(ownName, labels);
        Assert.DoesNotContain(Text("requested_help", ("username", ownName)), labels);
        Assert.DoesNotContain(Text("club_user_joined", ("username", ownName)), labels);
    }

    [Fact]
    public void The_chat_of_a_former_club_stays_empty_if_the_server_sends_it_late()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        Assert.NotEmpty(Chat.Chats);
        _pilot.Execute("server slow 1");
        // The chat is requested before the player leaves and arrives 0.8 seconds after that. The
        // pushed message comes in between. Neither may fill the chat of a player without a club.
        APIManager.ClubChatAPI.GetChat();
        _pilot.Wait(0.2f);
        APIManager.ClubsAPI.ClubLeave();
        _pilot.Execute("""server push {"response":"club_activity","chat_id":"9","chat_type":"text","user_id":"5"}""", "wait 0.5");
        Assert.Empty(Chat.Chats);
        _pilot.Wait(3);
        Assert.Empty(Chat.Chats);
    }

    [Fact]
    public void Players_who_left_a_club_for_one_that_rejects_them_return_to_the_dashboard()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1",
            "tap SEARCH", "wait 0.5", "tap field", "type a", "key enter", "wait 1");
        ClubNavigation.OpenProfile(Club.clubSearchData.First(static club => club.wisdomRequired > 0).clubId);
        _pilot.Execute("wait 1");
        // Simulate outdated data, according to which the player has enough wisdom to join.
        Club.clubProfileRequestedData.wisdomRequired = 0;
        // YES confirms leaving the current club, after which the new one refuses the player. With
        // no club left, Escape must lead to the dashboard and not to the former club's overview.
        _pilot.Execute("tap JoinButton", "wait 0.5", "tap YES", "wait 1", $"wait for {Text("dialog_not_enough_wisdom_to_join_club")} 0", "tap OK", "wait 0.5",
            "key escape", "wait 1");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, ScreensManager.IsNothingOpen));
    }

    /// <summary>
    /// The balance has to be there 0.3 seconds after the tap. In the last command, "5 000" is the
    /// text and the final 0 allows no further wait.
    /// </summary>
    [Fact]
    public void The_zen_silver_balance_is_shown_as_soon_as_the_profile_editor_opens() =>
        _pilot.Execute("reach 160", "give zen_silver 5000", "open PlayerProfile", "wait 1", "tap EditButton", "wait 0.3", "wait for 5 000 0");

    [Fact]
    public void An_avatar_is_not_granted_if_the_balance_has_fallen_below_its_price_before_the_player_confirms()
    {
        var avatar = OpenDialogToBuyAvatar();
        // Leaves 1 of the 5000 zen silver while the dialog is already open, so the price must be
        // checked again on confirmation.
        Inventory.ReduceZenSilver(4999, save: true);
        _pilot.Execute("tap YES", "wait 0.5", $"wait for {Text("ok_upper")} 0");
        Assert.Equal((false, 1), (PremiumAvatars.IsAvatarPurchased(avatar), Inventory.ZenSilver));
    }

    [Fact]
    public void An_avatar_is_not_paid_again_if_it_was_bought_on_another_computer_before_the_player_confirms()
    {
        var avatar = OpenDialogToBuyAvatar();
        // Adds the avatar behind the open dialog. Confirming must check the ownership before it
        // charges the price, so all 5000 remain.
        PremiumAvatars.AddAvatarToCollection(avatar);
        _pilot.Execute("tap YES", "wait 0.5");
        Assert.Equal(5000, Inventory.ZenSilver);
    }

    [Fact]
    public void A_bought_avatar_is_in_the_collection_when_the_profile_editor_closes()
    {
        OpenDialogToBuyAvatar();
        _pilot.Execute("tap YES", "wait 0.5");
        // Closes the editor directly. The purchase must have reached the collection by then,
        // without restarting or reloading the profile.
        ScreensManager.Instance!.CloseCurrentScreen();
        // The button that leads from the tile sets to the avatars is only visible if the player owns both.
        _pilot.Execute("wait 1", $"tap {Text("collection_upper")}", "wait 0.5", "tap RightArrow", $"wait for {Text("portraits_capital")} 1");
    }

    /// <summary>Opens the dialog that asks whether to buy an avatar. The player has 5000 zen silver.</summary>
    /// <returns>Number of the avatar.</returns>
    private int OpenDialogToBuyAvatar()
    {
        _pilot.Execute("reach 160", "give zen_silver 5000", "open PlayerProfile", "wait 1", "tap EditButton", "wait 0.5");
        var portrait = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<AvatarPortraitEditProfileScreenBox>()[0];
        var avatar = Avatars.PremiumAvatarNumbers.First();
        // Puts a premium avatar into the first box, whatever it showed before, and calls its click
        // handler. This way the helper needs neither scrolling nor a particular order of the
        // portraits.
        portrait.SetAvatar(avatar);
        portrait.AvatarClicked();
        _pilot.Execute("wait 0.5");
        return avatar;
    }

    [Fact]
    public void The_numbers_of_the_players_own_profile_do_not_unfold_again_when_a_slow_server_responds()
    {
        // After 0.7 seconds the local numbers have unfolded, and the response is due 0.3 seconds
        // later, during the frames below.
        _pilot.Execute("server slow 1", "open PlayerProfile", "wait 0.7");
        var numbers = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ProfileStats>()[0].Object;
        for (var frame = 0; frame < 60; frame++)
        {
            _pilot.RunFrame();
            // Checked in each frame, because an animation that starts again would be over by the
            // time of a single check at the end.
            Assert.Equal(1, numbers.LocalScale.Y);
        }
    }

    [Fact]
    public void The_profile_of_a_removed_member_does_not_appear_while_another_one_is_loading()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1");
        var members = Club.clubProfileRequestedData.membersList;
        Profiles.OpenOtherPlayerProfile($"{members[0].userId}");
        _pilot.Execute("wait 1", "key escape", "wait 1", "server slow 1");
        // The first member's profile was loaded and closed before, so its data may still be at
        // hand while the second one takes a second to load.
        Profiles.OpenOtherPlayerProfile($"{members[1].userId}");
        _pilot.Execute("wait 0.5");
        // A removal refreshes open club data. Raised while the response is pending, it must not
        // fill the page with the previous profile.
        APIManager.ClubsAPI.onPlayerWasKicked.Raise();
        Assert.Null(_pilot.Screen.Find(members[0].username));
        _pilot.Execute($"wait for {members[1].username} 2");
    }

    [Fact]
    public void The_animation_of_a_new_crown_waits_until_the_profile_is_visible()
    {
        var season = GoldenTileTournament.CurrentSeason;
        // Loads the picture of the crown in advance, as the server is silent from then on.
        URLSpritesDatabase.Instance.LoadSeasonSprite(season, "3", onSuccess: null);
        _pilot.Execute("wait 2", "server silent");
        Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns = [new() { season = season, level = 3, visible = true }];
        Profile.shouldTriggerSeasonEndCrownEarnedAnimation = true;
        _pilot.Execute("open PlayerProfile", "wait 0.5");
        // The flag is cleared when the animation is shown. It must still be set while the page
        // waits for the server, otherwise the player would miss the animation.
        Assert.True(Profile.shouldTriggerSeasonEndCrownEarnedAnimation);

        // Without a response, the profile appears with local data after the timeout.
        _pilot.Execute("wait 5");
        Assert.Equal((1, false), (Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns.Count, Profile.shouldTriggerSeasonEndCrownEarnedAnimation));
    }

    [Fact]
    public void The_rankings_stay_visible_when_a_window_above_them_closes()
    {
        // The rows must be there while the other window is open and right after Escape, with no
        // time to rebuild them.
        _pilot.Execute("tap LeaderboardsButton", "wait 2", "open MoreGames", "wait 1", "wait for RankingsCellView 0", "key escape");
        Assert.NotNull(_pilot.Screen.Find("RankingsCellView"));
    }

    [Fact]
    public void The_ranking_of_the_month_is_current_after_a_month_has_ended_beside_the_ranking_of_all_time()
    {
        // The month changes while the all-time ranking is shown. Returning to the monthly tab must
        // notice this: keeping the month of the first visit would give 1 instead of 2.
        _pilot.Execute("clock 2027-01-31 12:00", "tap LeaderboardsButton", "wait 2", "tap ALL TIME", "clock 2027-02-01 12:00", "wait 2", "tap THIS MONTH",
            "wait 2");
        Assert.Equal(2, Leaderboards.CurrentMonthDateTime.Month);
    }

    [Fact]
    public void The_rankings_keep_their_scroll_position_while_a_profile_is_viewed()
    {
        _pilot.Execute("tap LeaderboardsButton", "wait 2");
        var list = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ListView>()[0];
        // Half of the list is clearly different from both ends, so a reset to the top or a jump to
        // the end would be noticed.
        list.Progress = 0.5;
        _pilot.Execute("tap RankingsCellView", "wait 2");
        Assert.Equal(E_ScreenName.PlayerProfile, ScreensManager.Instance!.currentScreenName);
        _pilot.Execute("key escape", "wait 2");
        Assert.Equal(0.5, list.Progress, 3);
    }

    [Fact]
    public void The_club_page_shows_no_placeholder_values_before_the_server_responds()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        // The new id makes this another club than the one whose details were loaded before. The
        // silent server then leaves the page with nothing but the name and the numbers given here.
        Club.UpdateClub(Club.PlayersClubData.clubId + 1, "Found again", 1, 1);
        _pilot.Execute("server silent", "tap MY CLUB", "wait 1", "wait for Found again 0");
        // Find accepts names of objects as well as texts, so the last entry also rules out rows
        // for members that are not known yet.
        Assert.All(["-1", "0", ClubCard.FormatMemberCount(0), "ClubMemberCellview"], thing => Assert.Null(_pilot.Screen.Find(thing)));
    }

    [Fact]
    public void The_list_of_club_members_scrolls_to_the_players_new_rank()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1",
            "tap MY CLUB", "wait 1", "key escape", "wait 1");
        // Simulate that the player was the first of the ranking during the last visit, and is the last one now.
        var members = Club.PlayersClubData.membersList;
        var self = members.Single(static member => member.isPlayersProfile == 1);
        // Puts the player at the top of the local list. The server's list, loaded on the next
        // visit, has the player at the end, so the page sees the rank change from first to last.
        members.Remove(self);
        members.Insert(0, self);
        _pilot.Execute("tap ClubButton", "wait 1", "tap MY CLUB", "wait 1");
        var list = _pilot.Screen.Find("ClubMemberCellview")!.GetBehaviourInParents<ListView>()!;
        Assert.Equal(1, list.Progress, 3);

        list.Progress = 0.5;
        // This change does not concern the player's rank, so the list must stay where the player
        // has scrolled to.
        ClubChatAPI.OnMemberListChanged.Raise();
        _pilot.Execute("wait 1");
        Assert.Equal(0.5, list.Progress, 3);
    }

    [Fact]
    public void The_profile_of_a_club_without_members_shows_its_rules()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1");
        const string profile = """
            {"club_name":"Empty","club_description":"","club_color":1,"club_icon":1,"join_type":"anyone","auto_leave":7,"member_count":0,
            "wisdom_required":1234,"club_wisdom":0,"helps":0,"members":[]}
            """;
        Assert.True(JsonData.TryParse(profile, out var response));
        // Passes the response in directly, under the id of the club that the open page has
        // requested last, so that the page takes it as its own.
        Club.ProcessClubProfile(Club.lastClubProfileRequestedId, response);
        _pilot.Execute($"wait for {ClubCard.FormatMemberCount(0)} 0", "wait for 1 234 0");
    }

    [Fact]
    public void A_double_click_on_a_club_member_opens_the_profile_only_once()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1",
            "key escape", "wait 1");
        _pilot.Execute("tap ProfileButton", "wait 1", "tap ClubButton", "wait 1");
        // A closing page shrinks towards its centre, so the row there stays under the pointer longest.
        var memberPixel = _pilot.App.Camera.WorldToScreen(_pilot.Screen.FindAll("ClubMemberCellview").MinBy(static row => Math.Abs(row.Position.Y))!.Position);
        // Presses the same pixel twice, two frames per click, instead of tapping by name. The
        // second click thus hits whatever is there while the page closes.
        for (var i = 0; i < 2; i++)
        {
            _pilot.App.Pointer.Press(memberPixel);
            _pilot.RunFrame();
            _pilot.App.Pointer.Release(memberPixel);
            _pilot.RunFrame();
        }
        _pilot.Execute("wait 1");
        // If both clicks counted, a second profile or a lock that stays closed would be left
        // behind.
        Assert.Equal((E_ScreenName.PlayerProfile, true), (ScreensManager.Instance!.currentScreenName, ButtonLock.IsOpen));
    }

    [Fact]
    public void A_slow_double_click_on_the_back_button_leaves_only_one_place()
    {
        _pilot.Execute("tap LeaderboardsButton", "wait 2", "tap RankingsCellView", "wait 2");
        // The second click comes after 0.45 seconds, possibly on the back button of the next page.
        // Going back twice would end on the dashboard instead of the rankings.
        _pilot.ClickTwice("BackButton", 0.45f);
        _pilot.Execute("wait 1");
        Assert.Equal(E_ScreenName.Leaderboards, ScreensManager.Instance!.currentScreenName);
    }

    [Fact]
    public void A_slow_double_click_on_Accept_accepts_only_one_applicant()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        foreach (var name in (string[])["Ann", "Ben", "Cem"])
            Chat.AddJoinRequest(new JoinRequest { user_id = name, username = name });
        _pilot.Execute("wait for Ann 1");
        // After Ann is accepted, the next applicant moves up under the pointer. The second click,
        // 0.32 seconds later, must not accept Ben.
        _pilot.ClickTwice("AcceptButton", 0.32f);
        _pilot.Execute("wait for Ben 0");
        // A deliberate tap afterwards must work again. It accepts one applicant, so Cem is still
        // waiting.
        _pilot.Execute("tap AcceptButton", "wait for Cem 0");
    }

    /// <summary>
    /// The fixed seeds make a failure repeatable. The minimum count keeps a run from passing that
    /// hardly got anywhere.
    /// </summary>
    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    public void Random_input_on_social_screens_causes_no_errors(int seed) =>
        Assert.True(MonkeyTest.Run(_pilot, seed, 400, "ProfileButton", "ClubButton", "LeaderboardsButton").Count > 5);

    [Fact]
    public void Loading_clubs_can_be_retried_after_the_server_was_unreachable() =>
        _pilot.Execute("server off", "tap ClubButton", "wait for RetryButton 4", "wait 0.5", "server on", "tap RetryButton", "wait for JoinClubButton 4");

    /// <summary>
    /// A silent server first causes a message that must be closed, and the button to retry lies on
    /// the page below. When loading the list of clubs fails, that button appears without such a
    /// message.
    /// </summary>
    [Fact]
    public void A_club_search_can_be_retried_after_the_server_was_unreachable() =>
        _pilot.Execute("tap ClubButton", "wait 1", "tap SEARCH", "wait 0.5", "tap field", "type a", "key enter", "wait for JoinClubButton 2",
            "server silent", "tap SearchButton", "wait for OK 4", "wait 0.5", "tap OK", "wait 0.5", "server on", "tap RetryButton",
            "wait for JoinClubButton 4");

    [Fact]
    public void Results_of_a_club_search_do_not_appear_after_the_player_has_left_the_page()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap SEARCH", "wait 0.5", "tap field", "type a", "server slow 1.5", "key enter", "wait 0.2",
            "key escape", "wait 0.5", "tap ClubButton", "wait 2");
        // The results did arrive, so their absence from the page is not due to a lost response.
        // The page was closed and opened again before the 1.5 seconds were over.
        Assert.NotEmpty(Club.clubSearchData);
        Assert.Throws<PilotException>(() => _pilot.Execute("wait for JoinClubButton 0"));
    }

    [Fact]
    public void News_of_a_club_is_no_longer_marked_after_the_player_has_left_it()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1", "home",
            """server push {"response":"club_activity","chat_id":"9","chat_type":"text","user_id":"5"}""", "wait 0.5");
        Assert.True(ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity));
        // The mark must vanish at once, without waiting for the server's response.
        APIManager.ClubsAPI.ClubLeave();
        Assert.False(ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity));
        // The server may send news until it knows that the player has left.
        _pilot.Execute("""server push {"response":"club_activity","chat_id":"10","chat_type":"text","user_id":"5"}""", "wait 0.5");
        Assert.False(ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity));
    }

    [Fact]
    public void A_long_chat_creates_cells_only_for_visible_messages()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1");
        // Writes to the list directly, which notifies no screen. Display below makes the tab pick
        // up all messages at once.
        for (var i = 0; i < 500; i++)
            Chat.Chats.Add(new ChatMessage { chat_id = $"{i}", chat_type = "text", username = "Lumi", data = new() { data = $"Line {i} :)" } });
        Chat.SendMessage("The last one");
        var tab = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ChatTabController>()[0];
        tab.Display();
        _pilot.Execute("wait 0.1", "wait for The last one 0");
        // The last message stays visible when a join request arrives, and when the window is resized.
        Chat.AddJoinRequest(new JoinRequest { user_id = "Ann", username = "Ann" });
        _pilot.Execute("wait for Ann 1", "wait for The last one 0", "size 900x500", "wait 0.2", "wait for The last one 0");
        var list = tab.Object.GetBehavioursInTree<ListView>()[0];
        // Scrolls from the end to the start in steps of 1 %. Wherever the list stands, at most 12
        // cells may exist for more than 500 messages.
        for (var part = 1.0; part >= 0; part -= 0.01)
        {
            list.Progress = part;
            _pilot.RunFrame();
            Assert.InRange(list.VisibleCells.Count, 1, 12);
        }
    }

    [Fact]
    public void A_new_chat_scrolls_to_every_new_message()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Owls", "tap CreateButton",
            "wait for ChatButton 2");
        for (var i = 0; i < 12; i++)
        {
            Chat.AddAsyncMessage(new ChatMessage { chat_id = $"x{i}", chat_type = "text", username = "Lumi", data = new() { data = $"Line {i}." } });
            _pilot.Execute("wait 0.1", $"wait for Line {i}. 0");
        }
    }

    [Theory]
    [InlineData(0, 0.99)]
    [InlineData(40, 0.5)]
    [InlineData(200, 0.5)]
    public void Older_chat_messages_stay_in_view_when_the_chat_is_loaded_again(int missedMessages, double scrollPosition)
    {
        var list = OpenChatWithMessages();
        list.Progress = scrollPosition;
        _pilot.Execute("wait 0.1");
        var before = GetVisibleLines(list);

        // The server sends 60 messages. With 0 missed they are the same ones, but the help request
        // has 5 helpers and disappears; with 40, messages 40 to 99 overlap the old ones; with 200
        // none do. The lines in view must keep text and position each time.
        LoadChat(missedMessages, helperCount: 5);
        Assert.Equal(before, GetVisibleLines(list));
        // The next number after the loaded ones, for example 100 if 40 were missed and 40 to 99
        // are loaded. It arrives below the view, which must not move as long as the player is not
        // at the end.
        Chat.AddAsyncMessage(CreateMessage(missedMessages + 60));
        _pilot.Execute("wait 0.1");
        Assert.Equal(before, GetVisibleLines(list));

        // Back at the end, the chat follows new messages again.
        list.Progress = 1;
        Chat.AddAsyncMessage(CreateMessage(missedMessages + 61));
        _pilot.Execute("wait 0.1", $"wait for Line {missedMessages + 61}. 0");
    }

    [Fact]
    public void A_new_chat_message_does_not_move_those_below_a_collapsing_help_request()
    {
        var list = OpenChatWithMessages();
        // Message 2 is the help request, so the row that collapses is in view together with those
        // below it.
        list.ScrollToCell(2);
        var request = Chat.Chats[2];
        Chat.Chats.Remove(request);
        ((ChatMessageList)list.Source!).Collapse(request, delaySeconds: 0);
        // Long enough for the collapse to begin, but meant to catch it half way, as a new message
        // is most likely to disturb the layout then.
        _pilot.Execute("wait 0.25");
        var before = GetVisibleLines(list);
        Chat.AddAsyncMessage(CreateMessage(60));
        // No frame runs in between, so the lines must have the same positions immediately.
        // Contains allows further lines to come into view.
        Assert.Contains(before, GetVisibleLines(list));
    }

    [Fact]
    public void The_hint_of_an_empty_chat_appears_when_the_only_help_request_has_collapsed()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Owls", "tap CreateButton",
            "wait for ChatButton 2", "wait 1", "server silent");
        Chat.AddAsyncMessage(new ChatMessage { chat_id = "9", chat_type = "help", user_id = "5", username = "Lumi" });
        _pilot.Execute("wait 0.5", "tap HelpButton", "wait 1.5");
        // The hint must wait until the row has collapsed: it is still missing 1.5 seconds after
        // the tap, and has to appear within the following half second.
        Assert.Null(_pilot.Screen.Find("Quiet"));
        _pilot.Execute("wait for Quiet 0.5");
    }

    /// <summary>Creates a club whose chat has 60 messages, and opens the chat.</summary>
    private ListView OpenChatWithMessages()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Owls", "tap CreateButton",
            "wait for ChatButton 2", "wait 1");
        LoadChat(0);
        // Message 59 is the newest one, so this also ensures that the chat starts at its end, on
        // which the tests with scrolling rely.
        _pilot.Execute("wait for Line 59. 0");
        return ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ChatTabController>()[0].Object.GetBehavioursInTree<ListView>()[0];
    }

    /// <summary>Simulates that the server sends the last 60 messages.</summary>
    /// <param name="helperCount">Number of members who have helped with the help request.</param>
    private void LoadChat(int firstMessage, int helperCount = 0)
    {
        // Takes the way through JSON like a real response. The event afterwards is needed for the
        // open screen to show the new data.
        Chat.UpdateChatData(Json.Write(new ChatData { chats = [.. Enumerable.Range(firstMessage, 60).Select(number => CreateMessage(number, helperCount))] }));
        ClubChatAPI.OnChatDataReceived.Raise();
        _pilot.Execute("wait 0.1");
    }

    /// <summary>Creates a message with its number as text. Message 2 is a help request.</summary>
    private static ChatMessage CreateMessage(int number, int helperCount = 0) => new()
    {
        chat_id = $"{number}", chat_type = number == 2 ? "help" : "text", username = "Lumi", data = new() { data = $"Line {number}.", received = helperCount },
    };

    /// <summary>Returns the text and position of each text message in view.</summary>
    private static string GetVisibleLines(ListView list) => string.Join(", ", list.VisibleCells.SelectMany(cell => cell.Object.GetBehavioursInTree<Label>()
        .Where(label => label.Text.StartsWith("Line", StringComparison.Ordinal)).Select(label => $"{label.Text} {cell.Rect.Position.Y:0.00}")));

    [Theory]
    [InlineData("CHAT", "club_chats")]
    [InlineData("MY CLUB", "club_profile")]
    public void An_open_club_screen_is_updated_once_after_a_reconnect(string tab, string request)
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1",
            $"tap {tab}", "wait 1");
        var name = Club.PlayersClubData.name;
        // Falsifies the name locally and announces the change so that the screen shows it. The
        // real name can only return with data loaded from the server.
        Club.UpdateClub(Club.PlayersClubData.clubId, "Former name", 0, 0);
        Club.OwnClubChanged.Raise();
        _pilot.Execute("wait 1", "server frames");
        APIManager.CloseConnection();
        APIManager.InternetChecker();
        _pilot.Execute("wait 2", $"wait for {name} 0");
        // The open tab decides which data is requested again, and one request is enough. A second
        // one would mean that two parts of the game react to the reconnect.
        Assert.Single(Requests.Sent, sent => sent.StartsWith(request, StringComparison.Ordinal));
    }

    [Fact]
    public void Applicants_can_be_accepted_only_while_the_club_has_room()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Owls", "tap CreateButton",
            "wait for ChatButton 2", "wait 1");
        // Fills the club up to its limit with join messages, as each of them raises the member
        // count by one.
        for (var i = Chat.MemberCount; i < ClubChoices.MaxMembers; i++)
            PostEvent("join");
        Chat.AddJoinRequest(new JoinRequest { user_id = "77", username = "Lumi" });
        // The tap leads to a message that is closed with OK, and no request may be sent.
        _pilot.Execute("wait 0.5", "server frames", "tap AcceptButton", "wait 1", "tap OK", "wait 0.5");
        Assert.DoesNotContain(Requests.Sent, IsAccept);
        // One free place is enough. The applicant must still be in the list after the refused
        // attempt, otherwise the next tap would find no button.
        PostEvent("leave");
        _pilot.Execute("tap AcceptButton", "wait 1");
        Assert.Contains(Requests.Sent, IsAccept);

        static void PostEvent(string kind) => Chat.AddAsyncMessage(new ChatMessage { chat_type = kind, username = "Ada" });
        static bool IsAccept(string request) => request.StartsWith("club_accept", StringComparison.Ordinal);
    }

    [Fact]
    public void The_club_button_shows_the_current_emblem_of_the_club()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton", "wait for clubOverview 2", "wait 1", "home", "wait 1");
        var club = Club.PlayersClubData.clubId;
        var before = Club.PlayersClubData.emblemColor;
        Assert.Equal(ClubEmblems.GetColor(before), GetShieldColor());
        _pilot.Execute($$"""server push {"response":"club_changed","club_id":{{club}},"club_name":"Owls","club_color":{{before + 1}}}""", "wait 0.5");
        Assert.Equal(ClubEmblems.GetColor(before + 1), GetShieldColor());

        // The server does not repeat changes that were missed while disconnected: the emblem must be updated after a reconnect.
        APIManager.CloseConnection();
        APIManager.InternetChecker();
        _pilot.Execute("wait 2");
        // The pushed colour was never stored with the club on the simulated server. Getting the
        // former colour back therefore proves that the emblem was loaded again after the
        // reconnect.
        Assert.Equal(ClubEmblems.GetColor(before), GetShieldColor());

        // Looks up the button on each call, so the result does not depend on an object that was
        // replaced in the meantime.
        Color GetShieldColor() => _pilot.Screen.Find("ClubButton")!.GetBehavioursInTree<Emblem>()[0].Object.GetBehavioursInTree<Image>()[0].Color;
    }

    [Fact]
    public void The_chat_does_not_scroll_while_a_tutorial_explains_one_of_its_buttons()
    {
        var list = OpenChatWithMessages();
        list.ScrollToCell(2, align: 0.5f);
        // The player is still dragging the list when the tutorial opens.
        _pilot.Execute("wait 0.1", "press 600,1200", "hover 600,1300", "wait 0.1");
        var offset = list.Offset;
        var button = (UIRect)_pilot.Screen.Find("HelpButton")!;
        Tutorials.TryOpen(Array.Find(TutorialTable.All, static row => row.Id == TutorialSO.GiveHelp)!, button);
        // Continues the drag that began before the tutorial opened. Neither moving nor releasing
        // the pointer may scroll the list, or the button would slip away from its explanation.
        _pilot.Execute("wait 1", "hover 600,1000", "release", "wait 0.5");
        // A new drag that starts on the highlighted button and the keyboard must have no effect
        // either.
        _pilot.Execute("drag HelpButton to 600,200", "wait 0.5", "hover HelpButton", "key pagedown", "wait 0.5");
        Assert.Equal(offset, list.Offset);
        // Shows that the block ends with the tutorial, and that Page Down does scroll this list
        // when it is allowed to.
        _pilot.Execute("key escape", "wait 0.5", "key pagedown", "wait 0.5");
        Assert.NotEqual(offset, list.Offset);
    }

    [Theory]
    [InlineData("tap ChatButton")]
    [InlineData("tap EmojiButton")]
    [InlineData("tap ClubsInfoButton")]
    public void A_help_request_opens_no_tutorial_above_the_text_field_the_emoji_or_a_window(string action)
    {
        OpenChatWithMessages();
        // The constructor has marked all tutorials as seen. Deleting this mark makes the one about
        // giving help due again.
        _pilot.Execute("pref delete Tutorial_Level_-7_completed", action, "wait 1");
        AddHelpRequest();
        // The lock closes as soon as a tutorial is about to open, so an open lock right after the
        // message shows that none was started. The wait below covers a delayed start.
        Assert.True(ButtonLock.IsOpen);
        _pilot.Execute("wait 2");
        Assert.NotEqual(E_ScreenName.Tutorial, ScreensManager.Instance!.currentScreenName);
        _pilot.Execute("key escape", "wait 1");
        // After Escape has closed the field, the emoji or the window, the same kind of message
        // must start the tutorial. This proves that it was only held back and not used up.
        AddHelpRequest();
        Assert.False(ButtonLock.IsOpen);
        _pilot.Execute("wait for Tutorial 2");

        static void AddHelpRequest() => Chat.AddAsyncMessage(new ChatMessage { chat_id = "90", chat_type = "help", username = "Ada" });
    }

    [Fact]
    public void The_chat_buttons_are_visible_again_after_another_tab_was_opened_while_typing()
    {
        // Tapping ChatButton after the return fails if the button is still hidden. Sending a text
        // then shows that the field works as before.
        OpenChatWithMessages();
        // The press ends the typing. The release opens the other tab while the text field is still moving out of sight.
        _pilot.Execute("tap ChatButton", "wait 1", "type Good", "tap MY CLUB", "wait 1", "tap CHAT", "wait 1", "tap ChatButton", "wait 1",
            "type Good evening", "key enter", "wait for Good evening 1");
    }

    [Fact]
    public void The_help_tutorial_stays_open_when_the_window_was_minimised()
    {
        _pilot.Execute("pref delete Tutorial_Level_-6_completed", "tap ClubButton", "wait 1", "tap JoinClubButton", "wait 1", "tap JoinButton",
            "wait for Tutorial 5", "wait 1", "minimise", "wait 5", "restore", "wait 3");
        // Checks type and id, because another screen or another tutorial might have opened after
        // the window was restored.
        var tutorial = Assert.IsType<TutorialScreenController>(ScreensManager.Instance!.CurrentScreen);
        Assert.Equal(TutorialSO.AskForHelp, tutorial.tutorialId);
    }

    [Fact]
    public void The_help_tutorial_follows_its_button_when_a_message_arrives()
    {
        _pilot.Execute("tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field", "type Owls", "tap CreateButton",
            "wait for ChatButton 2", "wait 1");
        AddMessage("help");
        _pilot.Execute("wait 0.5");
        var button = (UIRect)_pilot.Screen.Find("HelpButton")!;
        // Opens the tutorial for exactly this button, whose position it has to follow from then
        // on.
        Tutorials.TryOpen(Array.Find(TutorialTable.All, static row => row.Id == TutorialSO.GiveHelp)!, button);
        _pilot.Execute("wait 1");
        var before = button.Position.Y;
        AddMessage("text");
        _pilot.Execute("wait 0.5");
        // Takes the first child of the bubble as the light that marks the button.
        var light = ScreensManager.Instance!.FindOrCreate(E_ScreenName.Tutorial)!.Object.GetBehavioursInTree<TutorialBubble>()[0].Rect.Children.First();
        // The new message has to push the button up. Without this check, the comparison of the
        // positions would also pass if nothing had moved.
        Assert.True(button.Position.Y > before);
        Assert.Equal(button.Position.Y, light.Position.Y, 0.01f);

        static void AddMessage(string kind) => Chat.AddAsyncMessage(new ChatMessage { chat_id = kind, chat_type = kind, username = "Lumi" });
    }
}
