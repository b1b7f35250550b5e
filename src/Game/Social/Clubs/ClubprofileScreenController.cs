using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Profile of a club, with its members and a button to join.</summary>
public sealed class ClubprofileScreenController : ScreenBase
{
    private UIRect _content = null!;
    private Emblem _emblem = null!;
    private Label _name = null!;
    private ClubCard _clubCard = null!;
    private Button _joinButton = null!;
    private ClubMemberList _memberList = null!;

    /// <summary>Loading animation.</summary>
    private LoaderController _loader = null!;

    /// <summary>True after the server has refused to let the player join, until the club's updated profile arrives and shows the reason.</summary>
    private bool _wasJoinRefused;

    private static bool IsOwnClub => Club.IsPlayerInAClub && Club.lastClubProfileRequestedId == Club.PlayersClubData.clubId;

    protected override Gradient BackgroundTint => Backdrop.Mist;

    protected override void Build(UIRect page)
    {
        _content = page.AddRect("Content").Fill();
        _content.AddPicture(Picture.glow).Sized(800, 800).Centred(621, 270).Color = Color.FromHex("#FFF3D6");
        _emblem = _content.AddEmblem(316, hasRim: true).Centred(621, 214);
        _name = _content.AddRibbon("").At(221, 346, 800).Label;
        _clubCard = _content.AddPicture(Picture.plate).At(40, 540, 1162, 596).Rect.Add<ClubCard>();
        _joinButton = _content.AddButton(Theme.Jade, "", JoinClubButton, fontSize: 92).At(311, 1180, 620, 196).Named("JoinButton");
        var sheet = _content.AddBox(Theme.Paper).Fill(new Edges(0, 1435, 0, 0));
        sheet.Shadow = new Shadow(Theme.Ink.WithAlpha(0.3f), new(0, 6), 22);
        _memberList = sheet.Rect.AddClubMemberList(30);
        _loader = page.AddLoader();
    }

    protected override void OnEnabled()
    {
        Listen(Club.ClubProfileReceived, OnClubProfileReceived);
        Listen(ClubsAPI.onProfileResponseReceived, UnlockJoinButton);
        Listen(ClubsAPI.JoinRefused, RequestUpdatedProfile);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        _loader.StopLoader();
        if (!open)
            return;
        _wasJoinRefused = false;
        _memberList.OnPageOpened();
        _joinButton.SetLocked(false);
        _content.Active = IsOwnClub;
        if (IsOwnClub)
            Show(Club.PlayersClubData);
        else
            _loader.StartLoader(0.5f);
        APIManager.ClubsAPI.GetClubProfile(showNoInternetPopUp: !IsOwnClub);
    }

    private void OnClubProfileReceived()
    {
        if (!isScreenOpen || Club.clubProfileRequestedData.clubId != Club.lastClubProfileRequestedId)
            return;
        Show(Club.clubProfileRequestedData);
        if (_wasJoinRefused && JoinRefusalDialog is { } dialog)
            PopUpsManager.Instance!.ShowSimpleDialog(dialog);
        _wasJoinRefused = false;
    }

    /// <summary>Called when the server has refused to let the player join. Requests the club's current profile, which shows the reason.</summary>
    private void RequestUpdatedProfile()
    {
        _wasJoinRefused = true;
        APIManager.ClubsAPI.GetClubProfile(showNoInternetPopUp: false);
    }

    private void Show(ClubData club)
    {
        _loader.StopLoader();
        _content.Active = true;
        _emblem.Show(club.emblemColor, club.emblemIcon);
        _name.Text = Markup.Escape(club.name);
        _clubCard.Show(club);
        _joinButton.Object.Active = !IsOwnClub;
        _joinButton.Label!.Text = Text(club.joinType == E_ClubJoinType.by_request ? "request_upper" : "join_upper");
        _memberList.Show(club);
    }

    /// <summary>
    /// Called when the club's profile has arrived, or any request about clubs has failed. Unlocks the join button, so that the player can try again.
    /// </summary>
    private void UnlockJoinButton()
    {
        _joinButton.SetLocked(false);
        _loader.StopLoader();
    }

    public void JoinClubButton()
    {
        if (JoinRefusalDialog is { } dialog)
            PopUpsManager.Instance!.ShowSimpleDialog(dialog);
        else if (Club.IsPlayerInAClub)
            PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.leave_current_club_and_join, SwitchClub);
        else
            SendJoinRequest(leftAnotherClub: false);
    }

    /// <summary>Asks the server to let the player join the club, and disables the join button until the response arrives.</summary>
    private void SendJoinRequest(bool leftAnotherClub)
    {
        _joinButton.SetLocked(true, delay: 0.3f);
        APIManager.ClubsAPI.ClubJoin(leftAnotherClub);
    }

    /// <summary>Message that explains why the player can't join the club. Null if nothing prevents it.</summary>
    private static E_SimpleDialogType? JoinRefusalDialog
    {
        get
        {
            var club = Club.clubProfileRequestedData;
            if (Club.MustWaitToRejoin)
                return E_SimpleDialogType.you_cannot_join_this_club_try_again;
            if (club.membersCount >= ClubChoices.MaxMembers)
                return E_SimpleDialogType.club_is_full;
            if (Inventory.Wisdom < club.wisdomRequired)
                return E_SimpleDialogType.not_enough_wisdom_to_join_club;
            return null;
        }
    }

    /// <summary>
    /// Leaves the current club and joins the new one. Checks the connection first, otherwise the player could end up without a club.
    /// </summary>
    private void SwitchClub() => APIManager.InternetChecker(_ =>
    {
        APIManager.ClubsAPI.ClubLeave();
        SendJoinRequest(leftAnotherClub: true);
    });
}
