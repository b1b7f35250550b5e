namespace Morvane.Game;

public enum E_ClubTournamentIntroPopupMode { NotInAClub, NotEnoughMembers, CanParticipate }

/// <summary>Introduces the club tournament, or explains why the player can't take part yet.</summary>
public sealed class ClubTournamentIntroPopup : TournamentIntroWindow
{
    private const int MinMembers = 10, Height = 1104;

    /// <summary>Whether the request for the number of club members has ended. If it has failed, the last known number is used.</summary>
    private bool _isMemberCountKnown;

    protected override Tournament Tournament => ClubTournament;

    private static E_ClubTournamentIntroPopupMode CurrentMode
    {
        get
        {
            if (!Club.IsPlayerInAClub)
                return E_ClubTournamentIntroPopupMode.NotInAClub;
            var hasEnoughMembers = Club.PlayersClubData.membersCount >= MinMembers;
            return hasEnoughMembers ? E_ClubTournamentIntroPopupMode.CanParticipate : E_ClubTournamentIntroPopupMode.NotEnoughMembers;
        }
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(ClubsAPI.onProfileResponseReceived, SetNotEnoughMembersOrContinue);
        Listen(APIManager.OnClubNotFoundErrorReceived, SetNotEnoughMembersOrContinue);
    }

    /// <summary>Opens or closes the window. Opening it requests the club's profile, as the number of members may have changed.</summary>
    public override void ShowScreen(bool open)
    {
        _isMemberCountKnown = false;
        base.ShowScreen(open);
        if (!open || !Club.IsPlayerInAClub)
            return;
        Club.lastClubProfileRequestedId = Club.PlayersClubData.clubId;
        APIManager.ClubsAPI.GetClubProfile(showNoInternetPopUp: true);
    }

    /// <summary>Replaces the loading animation with the content. Called when the request for the club's profile has ended, even if it has failed.</summary>
    private void SetNotEnoughMembersOrContinue()
    {
        if (!isScreenOpen || _isMemberCountKnown)
            return;
        _isMemberCountKnown = true;
        Rebuild();
    }

    protected override void BuildWindow(UIRect page)
    {
        var mode = CurrentMode;
        if (mode != E_ClubTournamentIntroPopupMode.NotInAClub && !_isMemberCountKnown)
        {
            page.AddLoader().StartLoader(0.3f);
            return;
        }

        var window = page.AddWindow(Text("club_tournament_upper"), 1030, Height, CloseScreen);
        var stage = window.AddSunburstPanel(Color.FromHex("#9CCFE0"), Color.FromHex("#FBE9B0")).At(44, 44, 942, 560);
        stage.AddEmblem(220).Centred(202, 308).Show(colorIndex: 2, iconIndex: 0);
        stage.AddEmblem(220).Centred(740, 308).Show(colorIndex: 1, iconIndex: 2);
        stage.AddEmblem(310).Centred(471, 308).Show(colorIndex: 4, iconIndex: 1);
        switch (mode)
        {
            case E_ClubTournamentIntroPopupMode.NotInAClub:
                AddText(window, "club_tournament_intro_popup_not_in_a_club");
                AddButton(window, "join_upper", OpenClubSearch);
                break;
            case E_ClubTournamentIntroPopupMode.NotEnoughMembers:
                AddText(window, "club_tournament_intro_popup_not_enough_members");
                AddButton(window, "got_it_upper", CloseScreen);
                break;
            case E_ClubTournamentIntroPopupMode.CanParticipate:
                AddText(window, "club_tournament_intro_popup_message");
                AddTimeLeftLabel(window, 604);
                window.AddWindowLevelButton(E_LevelButtonLocation.ClubTournamentIntroPopup, "Club Tournament Intro", Height);
                break;
        }
    }

    private static void AddText(UIRect window, string textKey)
    {
        var label = window.AddLabel(Text(textKey), Theme.StyleText);
        label.FontSize = 48;
        label.WrapEvenly(860).At(85, 700);
    }

    private static void AddButton(UIRect window, string textKey, Action onTapped) =>
        window.AddButton(Theme.Jade, Text(textKey), onTapped, fontSize: 84).At(205, Height - 140, 620, 190).Pin(Side.Bottom);

    private static void OpenClubSearch()
    {
        ScreensManager.Instance!.CloseAllScreens();
        if (ScreensManager.Instance.Exists(E_ScreenName.ClubsFindCreate))
            Places.Enter(E_CurrentGameState.clubFindCreate);
    }
}
