/*
 * Runs the page for players without a club, with its three tabs, and the window that explains
 * clubs. ChangeToTabContent switches the tabs, and opening the join tab sends a request for the
 * club list. The answer comes back as an event, whereupon UpdateClubsOnJoinTabList copies
 * Club.clubsOnJoinTabList into _clubs and reloads the rows. A fresh visit goes through InitScreen,
 * while a return from a profile, a join request or a cancellation goes through RefreshLists, which
 * leaves the open tab alone.
 */
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Lets players without a club join, create or search for one.</summary>
public sealed class ClubsFindCreateScreenController : ScreenBase
{
    // Indices of the tabs.
    private const int JoinTab = 0, CreateTab = 1, SearchTab = 2;

    /// <summary>
    /// _clubList is built on this very list, so refill it in place and call Reload. It keeps its
    /// clubs while the screen is closed.
    /// </summary>
    private readonly List<ClubDataOnJoinTab> _clubs = [];
    private Tabs _tabs = null!;
    private UIRect _joinPage = null!, _createPage = null!, _noClubsMessage = null!, _offlineMessage = null!;
    private ListView _clubList = null!;
    private ClubForm _form = null!;
    private ClubSearch _search = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;

    /// <summary>
    /// True until the player selects another tab. Until then, the tab for creating a club opens automatically if there are no clubs to join.
    /// </summary>
    private bool _firstOpen;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        page.AddRibbon(Text("clubs_upper")).At(301, 104, 640);
        page.AddRoundButton(Picture.info, () => ScreensManager.Instance!.ShowScreen(E_ScreenName.ClubsInfo)).Centred(1134, 112).Named("ClubsInfoButton");
        var sheet = page.AddTabbedPage(312, [Text("join_upper"), Text("create_upper"), Text("search_upper")], ChangeToTabContent);
        _tabs = sheet.Tabs;
        _joinPage = sheet.Rect.AddRect("Join").Fill();
        BuildJoinPage(_joinPage);
        _createPage = sheet.Rect.AddRect("Create").Fill();
        BuildCreatePage(_createPage);
        _search = sheet.Rect.AddRect("Search").Fill().Add<ClubSearch>();
    }

    private void BuildJoinPage(UIRect page)
    {
        AddIntroduction(page);
        // The introduction card ends at 36 + 236 = 272, so the list starts at 298 and leaves a gap
        // of 26.
        _clubList = page.AddList<ClubDataOnJoinTab, JoinClubInfoCellview>(_clubs, 212, 12).Fill(new Edges(40, 298, 40, 0));
        _clubList.SpaceAfter = 30;
        _loader = page.AddLoader();
        _offlineMessage = page.AddOfflineMessage(700, retry: () => ChangeToTabContent(JoinTab));
        AddNoClubsMessage(page);
    }

    /// <summary>Adds a card that explains clubs in a few words.</summary>
    private static void AddIntroduction(UIRect page)
    {
        var card = page.AddPicture(Picture.card_lavender).At(40, 36, 1162, 236);
        card.AddEmblem(118).Centred(102, 123).Show(2, 16);
        card.AddEmblem(118).Centred(250, 123).Show(1, 4);
        // Added last, so that it lies over its neighbours: it reaches from 98 to 254, while they
        // end at 161 and begin at 191.
        card.AddEmblem(156).Centred(176, 113).Show(0, 0);
        card.AddLabel(Text("clubs_info_desc"), Theme.StyleText).AutoFit(34, 45).At(350, 16, 770, 196).Align = Align.Left;
    }

    private void AddNoClubsMessage(UIRect page)
    {
        _noClubsMessage = page.AddRect("NoClubs").Fill(new Edges(0, 300, 0, 0));
        var message = _noClubsMessage.AddLabel(Text("no_clubs_to_join"), Theme.StyleText);
        message.FontSize = 50;
        message.BalanceLines().Centred(621, 400, 900);
        _noClubsMessage.AddButton(Theme.Jade, Text("create_upper"), () => ChangeToTabContent(CreateTab)).Centred(621, 640, 560, 180);
    }

    private void BuildCreatePage(UIRect page)
    {
        _form = page.AddRect("Form").Fill(new Edges(40, 40, 40, 300)).Add(new ClubForm(1162, hasAutoLeaveChoice: false));
        _form.SubmitButton = page.AddButton(Theme.Jade, Text("create_upper"), CreateClubButton, fontSize: 88)
            .Centred(621, 2078, 700, 200).Pin(Side.Bottom).Named("CreateButton");
    }

    protected override void OnEnabled()
    {
        Listen(Club.ClubListReceived, UpdateClubsOnJoinTabList);
        Listen(ClubsAPI.onProfileResponseReceived, ShowOfflineMessage);
        Listen(Club.JoinRequested, OnJoinRequested);
        Listen(Club.JoinRequestCancelled, RefreshLists);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        // When the player returns from a club's profile, keep the open tab and the entered text.
        if (open && GameManager.PreviousGameState == E_CurrentGameState.clubProfile)
            RefreshLists();
        else if (open)
            InitScreen();
    }

    private void InitScreen()
    {
        // Must come before ChangeToTabContent, which clears it again if the tab that was left open
        // isn't the join tab.
        _firstOpen = true;
        if (Club.NotifyPlayerWasKicked)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.you_have_been_kicked);
        Club.NotifyPlayerWasKicked = false;
        ExclamationMarks.DisableExclamationMark(ExclamationMarkType.club_activity);
        _search.Clear();
        _form.Show(new ClubData
        {
            emblemColor = App.Random.Range(0, ClubChoices.EmblemColorCount),
            emblemIcon = App.Random.Range(0, ClubChoices.EmblemIconCount),
            wisdomRequired = ClubChoices.WisdomRequirements[0],
        });
        ChangeToTabContent(_tabs.SelectedIndex);
    }

    /// <summary>
    /// Runs for taps on the tabs, for buttons on the join page and for calls from code. Setting
    /// SelectedIndex keeps the tab strip in step in the latter cases.
    /// </summary>
    private void ChangeToTabContent(int tabIndex)
    {
        _tabs.SelectedIndex = tabIndex;
        _joinPage.Active = tabIndex == JoinTab;
        _createPage.Active = tabIndex == CreateTab;
        _search.Object.Active = tabIndex == SearchTab;
        // Also cleared by the automatic switch to the create tab. A player who then goes back to
        // an empty join tab stays there and sees the message, instead of being sent away again.
        if (tabIndex != JoinTab)
            _firstOpen = false;
        _noClubsMessage.Active = false;
        _offlineMessage.Active = false;
        _loader.StopLoader();
        if (tabIndex == JoinTab)
            RequestClubs();
    }

    private void RequestClubs()
    {
        // Clubs from an earlier answer stay visible until the new ones replace them, so the loader
        // is needed only for an empty list.
        if (_clubs.Count == 0)
            _loader.StartLoader(0.3f);
        APIManager.ClubsAPI.GetClubsList();
    }

    private void UpdateClubsOnJoinTabList()
    {
        if (!isScreenOpen)
            return;
        _loader.StopLoader();
        _clubs.Clear();
        _clubs.AddRange(Club.clubsOnJoinTabList);
        _clubList.Reload();
        _noClubsMessage.Active = _clubs.Count == 0;
        _offlineMessage.Active = false;
        // Comes last, as ChangeToTabContent hides the message for an empty list that was activated
        // just above.
        if (_clubs.Count == 0 && _firstOpen)
            ChangeToTabContent(CreateTab);
    }

    /// <summary>Shows an offline message if no clubs could be loaded.</summary>
    private void ShowOfflineMessage()
    {
        _loader.StopLoader();
        // The event also fires when a profile has arrived, so it alone doesn't prove a failure.
        // Loaded clubs, or a visible message that there are none, take precedence over the offline
        // message.
        _offlineMessage.Active = isScreenOpen && _clubs.Count == 0 && !_noClubsMessage.Active;
    }

    /// <summary>
    /// Whether the player left another club makes no difference here, as the lists are requested
    /// anew either way.
    /// </summary>
    private void OnJoinRequested(bool leftAnotherClub) => RefreshLists();

    /// <summary>
    /// Fetches current data without changing tabs or starting the loader. The second branch covers
    /// the create tab as well as the search tab.
    /// </summary>
    private void RefreshLists()
    {
        if (_tabs.SelectedIndex == JoinTab)
            APIManager.ClubsAPI.GetClubsList();
        else
            _search.RepeatSearch();
    }

    public void CreateClubButton()
    {
        if (_form.EditedClub is { } club)
            APIManager.ClubsAPI.CreateClub(club);
    }
}

/// <summary>Explains what clubs are for.</summary>
public sealed class ClubsInfoScreenController : ScreenBase
{
    protected override void Build(UIRect page)
    {
        // Leave space for a note that some players are simulated, so that nobody mistakes them for real people.
        var noteHeight = APIManager.HasSimulatedPlayers ? 104 : 0;
        // With the note, the window grows from 1010 to 1114 and the button's centre moves from 856
        // to 960. The button's top edge is then at 960 - 92 = 868, below the note, which ends at
        // 736 + 80 = 816.
        var window = page.AddWindow(Text("clubs_info_upper"), 1030, 1010 + noteHeight, CloseScreen);
        AddEmblems(window);
        window.AddLabel(Text("clubs_info_desc"), Theme.StyleText).BalanceLines().AutoFit(38, 50).At(90, 500, 850, 230);
        if (APIManager.HasSimulatedPlayers)
            AddNoteAboutSimulatedPlayers(window);
        window.AddButton(Theme.Jade, Text("got_it_upper"), CloseScreen, fontSize: 76).Centred(515, 856 + noteHeight, 560, 184).Pin(Side.Bottom);
    }

    private static void AddEmblems(UIRect window)
    {
        var panel = window.AddSunburstPanel(Color.FromHex("#8CCBE8"), Color.FromHex("#FFE9C4")).At(44, 44, 942, 440);
        panel.AddEmblem(210, hasRim: true).Centred(231, 262).Show(2, 16);
        panel.AddEmblem(210, hasRim: true).Centred(711, 262).Show(1, 4);
        panel.AddEmblem(280, hasRim: true).Centred(471, 246).Show(0, 0);
    }

    private static void AddNoteAboutSimulatedPlayers(UIRect window)
    {
        var text = Text(MorvaneGame.Settings.HasRemoteServer ? "people_simulated_server" : "people_simulated");
        window.AddLabel(text, Theme.StyleText).BalanceLines().AutoFit(28, 36).At(60, 736, 910, 80).Color = Theme.SoftInk;
    }
}
