/*
 * Shows one of three pages on a shared sheet, under a header with the club's name and emblem.
 * Opening the screen and tapping a tab both end in ChangeToTabContent, which draws the club data
 * already held in Club and then requests fresh data for the chat or the member page. Responses
 * come back as events, subscribed to in OnEnabled, and are drawn by ShowClub or DisplayChat. The
 * search page runs its own requests and is only cleared or repeated from here.
 * Club.InitialOverviewTabIndex carries the selected tab from one opening to the next.
 */
namespace Morvane.Game;

/// <summary>The player's own club, with its chat, its members, and a search for other clubs.</summary>
public sealed class ClubOverviewScreenController : ScreenBase
{
    // Indices of the tabs, for ClubDataSO.InitialOverviewTabIndex.
    internal const int ChatTab = 0, MyClubTab = 1, SearchTab = 2;

    private Emblem _emblem = null!;
    private Label _name = null!, _onlineLabel = null!;
    private UIRect _onlinePill = null!, _myClubPage = null!;
    private Tabs _tabs = null!;
    private ChatTabController _chatTab = null!;
    private ClubSearch _search = null!;
    private ClubCard _clubCard = null!;
    private Button _editButton = null!, _leaveButton = null!;
    private ClubMemberList _memberList = null!;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _name = page.AddRibbon("").At(261, 96, 720).Label.AutoFit(24, 74).Fill(new Edges(146, 6, 44, 12));
        _emblem = page.AddEmblem(196, hasRim: true).Centred(286, 172);
        page.AddRoundButton(Picture.info, () => ScreensManager.Instance!.ShowScreen(E_ScreenName.ClubsInfo)).Centred(1134, 112).Named("ClubsInfoButton");
        var online = page.AddPill("", Picture.dot_online).Centred(640, 295);
        _onlinePill = online.Rect;
        _onlineLabel = online.Label;

        // The order of these titles must match ChatTab, MyClubTab and SearchTab, because the
        // tapped position arrives in OnTabTapped as the tab index.
        var sheet = page.AddTabbedPage(352, [Text("chat_upper"), Text("my_club_upper"), Text("search_upper")], OnTabTapped);
        _tabs = sheet.Tabs;
        _myClubPage = sheet.Rect.AddRect("MyClub").Fill();
        BuildMyClub(_myClubPage);
        _search = sheet.Rect.AddRect("Search").Fill().Add<ClubSearch>();
        _chatTab = sheet.Rect.AddRect("ChatTab").Fill().Add(new ChatTabController(page));
    }

    private void BuildMyClub(UIRect page)
    {
        var card = page.AddPicture(Picture.card_lavender).At(40, 34, 1162, 720);
        _clubCard = card.Rect.Add<ClubCard>();
        // The row holds two buttons of 529 with a gap of 24, so 529 + 24 + 529 = 1082. ShowClub
        // gives the leave button that whole width when the edit button is hidden.
        var buttons = card.AddRow(spacing: 24).At(40, 570, 1082, 126);
        _editButton = buttons.AddRowButton(Theme.Blue, Text("edit_club_upper"), EditClubButton, Picture.edit_pencil, 50);
        _editButton.Sized(529, 126).Named("EditClubButton");
        _leaveButton = buttons.AddRowButton(Theme.Stone, Text("leave_club_upper"), LeaveClubButton, Picture.door_exit, 50);
        _leaveButton.Sized(529, 126).Named("LeaveClubButton");
        _leaveButton.Label!.Color = Theme.Coral.EdgeColor;
        _memberList = page.AddClubMemberList(772);
    }

    /// <summary>
    /// These events can also arrive while the screen is closed, so the handlers that draw, fetch or
    /// show a dialog check isScreenOpen themselves. Repeating the search has no such check, but
    /// does nothing if there was no earlier search.
    /// </summary>
    protected override void OnEnabled()
    {
        Listen(ClubChatAPI.OnChatDataReceived, DisplayChat);
        Listen(ClubChatSO.OnMessageReceived, UpdateChatIfEnabled);
        Listen(ClubChatAPI.OnMemberListChanged, OnMemberJoinedOrLeaved);
        Listen(APIManager.OnSoftErrorReceivedEvent, RequestNotFoundPopup);
        Listen(SoftHardCloseManager.OnAfterSoftClose, OnAfterSoftClose);
        Listen(APIManager.OnGameGotConnected, ReloadTab);
        Listen(Club.ClubProfileReceived, OnClubProfileReceived);
        Listen(Club.OwnClubChanged, ReloadTab);
        Listen(Club.JoinRequested, OnJoinRequested);
        Listen(Club.JoinRequestCancelled, RepeatSearch);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
            return;
        if (!Club.IsPlayerInAClub)
        {
            // The player has left this club to join another one, but couldn't join it. There is no club to show, so close the screen.
            App.Tasks.RunDelayed(0, ClubNavigation.CloseClubScreens, Object);
            return;
        }
        // Coming back from a club's profile keeps the search text and results, so that the player
        // can look at the next club found.
        if (GameManager.PreviousGameState != E_CurrentGameState.clubProfile)
            _search.Clear();
        // Has to run before ChangeToTabContent, which shows the member list: a reset only affects
        // the next time the list is shown.
        _memberList.OnPageOpened();
        ChangeToTabContent(Club.InitialOverviewTabIndex);
    }

    /// <summary>
    /// A tap starts the page afresh, so both scroll positions are reset before the content is
    /// shown. Opening the screen skips these resets and can therefore restore a position.
    /// </summary>
    private void OnTabTapped(int tabIndex)
    {
        Chat.NormalizedScrollerPosition = 0;
        _memberList.ResetScrollPosition();
        ChangeToTabContent(tabIndex);
    }

    /// <summary>
    /// Also stores the index, so the screen reopens on this tab unless other code sets a different
    /// one first.
    /// </summary>
    public void ChangeToTabContent(int tabIndex)
    {
        Club.InitialOverviewTabIndex = tabIndex;
        _tabs.SelectedIndex = tabIndex;
        _chatTab.Object.Active = tabIndex == ChatTab;
        _myClubPage.Active = tabIndex == MyClubTab;
        _search.Object.Active = tabIndex == SearchTab;
        ShowClub();
        // Stays hidden until DisplayChat has member counts to show, which happens only on the chat
        // tab.
        _onlinePill.Active = false;
        if (tabIndex == ChatTab)
            OpenChat();
        else if (tabIndex == MyClubTab)
            FetchClub();
    }

    private void OpenChat()
    {
        _chatTab.Initialize();
        FetchChat();
    }

    private static void FetchChat()
    {
        ExclamationMarks.DisableExclamationMark(ExclamationMarkType.club_activity);
        APIManager.ClubChatAPI.GetChat();
    }

    /// <summary>
    /// The id is set before the request, which takes no club id as an argument. The answer arrives
    /// through OnClubProfileReceived.
    /// </summary>
    private static void FetchClub()
    {
        Club.lastClubProfileRequestedId = Club.PlayersClubData.clubId;
        APIManager.ClubsAPI.GetClubProfile(showNoInternetPopUp: false);
    }

    private void ShowClub()
    {
        var club = Club.PlayersClubData;
        _emblem.Show(club.emblemColor, club.emblemIcon);
        // Players choose club names, so markup characters in them are escaped to appear as plain
        // text.
        _name.Text = Markup.Escape(club.name);
        _clubCard.Show(club);
        _editButton.Object.Active = Club.IsPlayerClanLeader;
        // Without the button for editing, there is more space for this one.
        _leaveButton.Sized(Club.IsPlayerClanLeader ? 529 : 1082);
        _memberList.Show(club);
    }

    private void OnClubProfileReceived()
    {
        if (isScreenOpen)
            ShowClub();
    }

    private void DisplayChat()
    {
        // A chat response may arrive after the player has switched tabs. Without this check, the
        // online count would appear above another page.
        if (!isScreenOpen || _tabs.SelectedIndex != ChatTab)
            return;
        // With 3 of 40 members online, the text is "3/40".
        var memberCounts = $"{Notation.SpacedNumber(Chat.OnlineCount)}/{Notation.SpacedNumber(Chat.MemberCount)}";
        _onlinePill.Active = Chat.MemberCount > 0;
        _onlineLabel.Text = Text("club_members_online", ("num_of_members", memberCounts));
        _chatTab.Display();
    }

    /// <summary>Called when the player has closed the tutorial about requesting help. Continues with the tutorial about giving help.</summary>
    internal static void ContinueHelpTutorial()
    {
        if (ScreensManager.Instance?.CurrentScreen is ClubOverviewScreenController { isScreenOpen: true } club)
            club._chatTab.CheckMessagesForGiveHelpTutorial();
    }

    private void UpdateChatIfEnabled(bool isOwn) => DisplayChat();

    /// <summary>
    /// Reloads the open tab, as its content may be outdated after a change of the club, a reconnect or a stay in the background. For example, a new
    /// leader now sees the join requests above the chat's buttons. The old content stays visible until the response arrives, so that the player can go
    /// on reading, and a tutorial about one of the chat's buttons doesn't close.
    /// </summary>
    private void ReloadTab()
    {
        if (!isScreenOpen)
            return;
        ShowClub();
        // Calls FetchChat instead of OpenChat, so the chat tab isn't initialized again while the
        // player is using it.
        if (_tabs.SelectedIndex == ChatTab)
            FetchChat();
        // Checks for the member tab itself, so a reload sends at most one of the two requests, and
        // none on the search tab.
        OnMemberJoinedOrLeaved();
    }

    private void OnMemberJoinedOrLeaved()
    {
        if (isScreenOpen && _tabs.SelectedIndex == MyClubTab)
            FetchClub();
    }

    private void OnJoinRequested(bool leftAnotherClub) => RepeatSearch();
    private void RepeatSearch() => _search.RepeatSearch();

    /// <summary>
    /// ReloadTab checks isScreenOpen when the delay ends, so nothing is reloaded if the player has
    /// closed the screen by then.
    /// </summary>
    private void OnAfterSoftClose(bool dueToAd) => App.Tasks.RunDelayed(0.75f, ReloadTab, Object);

    private void RequestNotFoundPopup(E_APIError error)
    {
        // Errors other than these three give null, and this screen shows no dialog for them.
        E_SimpleDialogType? message = error switch
        {
            E_APIError.help_is_full => E_SimpleDialogType.help_is_full,
            E_APIError.help_not_found => E_SimpleDialogType.help_not_found,
            E_APIError.request_not_found => E_SimpleDialogType.join_request_not_found,
            _ => null,
        };
        if (isScreenOpen && message is { } dialog)
            PopUpsManager.Instance!.ShowSimpleDialog(dialog);
    }

    private static void EditClubButton() => Places.Enter(E_CurrentGameState.clubEdit);

    /// <summary>
    /// The question is asked from the callback of the connection check, and LeaveClub is handed to
    /// the dialog as its action.
    /// </summary>
    private static void LeaveClubButton() => APIManager.InternetChecker(static _ =>
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.do_you_want_to_leave_club, LeaveClub));

    private static void LeaveClub()
    {
        ButtonLock.HoldFor(0.4f, "way out of the club");
        APIManager.ClubsAPI.ClubLeave();
        ClubNavigation.CloseClubScreens();
    }
}
