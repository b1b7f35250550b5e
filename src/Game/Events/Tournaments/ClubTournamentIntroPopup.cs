namespace Morvane.Game;

public enum E_ClubTournamentIntroPopupMode { NotInAClub, NotEnoughMembers, CanParticipate }

/// <summary>Introduces the club tournament, or explains why the player can't take part yet.</summary>
public sealed class ClubTournamentIntroPopup : TournamentIntroWindow
{
    private const int MinMembers = 10, Height = 1104;

    /// <summary>Whether the request for the number of club members has ended. If it has failed, the last known number is used.</summary>
    private bool _isMemberCountKnown;

    private static E_ClubTournamentIntroPopupMode CurrentMode => Club is not { IsPlayerInAClub: true } clubs ? E_ClubTournamentIntroPopupMode.NotInAClub
        : clubs.PlayersClubData.membersCount < MinMembers ? E_ClubTournamentIntroPopupMode.NotEnoughMembers
        : E_ClubTournamentIntroPopupMode.CanParticipate;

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
        foreach (var (x, size, color, icon) in ((float, float, int, int)[])[(202, 220, 2, 0), (740, 220, 1, 2), (471, 310, 4, 1)])
            stage.AddEmblem(size).Centred(x, 308).Show(color, icon);
        window.AddLabel(Text(mode switch
        {
            E_ClubTournamentIntroPopupMode.NotInAClub => "club_tournament_intro_popup_not_in_a_club",
            E_ClubTournamentIntroPopupMode.NotEnoughMembers => "club_tournament_intro_popup_not_enough_members",
            _ => "club_tournament_intro_popup_message",
        }), Theme.StyleText).With(static label => label.FontSize = 48).WrapEvenly(860).At(85, 700);
        if (mode == E_ClubTournamentIntroPopupMode.CanParticipate)
        {
            AddTimeLeftLabel(window, 604);
            window.AddWindowLevelButton(E_LevelButtonLocation.ClubTournamentIntroPopup, "Club Tournament Intro", Height);
        }
        else if (mode == E_ClubTournamentIntroPopupMode.NotInAClub)
            AddButton(window, "join_upper", OpenClubSearch);
        else
            AddButton(window, "got_it_upper", CloseScreen);
    }

    private static void AddButton(UIRect window, string textKey, Action onTapped) =>
        window.AddButton(Theme.Jade, Text(textKey), onTapped, fontSize: 84).At(205, Height - 140, 620, 190).Pin(Side.Bottom);

    private static void OpenClubSearch()
    {
        ScreensManager.Instance!.CloseAllScreens();
        if (ScreensManager.Instance.Exists(E_ScreenName.ClubsFindCreate))
            Places.Enter(E_CurrentGameState.clubFindCreate);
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

    private void SetNotEnoughMembersOrContinue()
    {
        if (!isScreenOpen || _isMemberCountKnown)
            return;
        _isMemberCountKnown = true;
        Rebuild();
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(ClubsAPI.onProfileResponseReceived, SetNotEnoughMembersOrContinue);
        Listen(APIManager.OnClubNotFoundErrorReceived, SetNotEnoughMembersOrContinue);
    }
}
