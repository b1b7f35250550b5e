namespace Morvane.Game;

/// <summary>The icon of the club button: the emblem of the player's club or, for players without a club, a general picture. A badge marks news.</summary>
public sealed class ClubButtonIcon
{
    private readonly Image _noClubPicture;
    private readonly Emblem _emblem;
    private readonly UIRect _badge;

    /// <param name="noClubPicture">Existing picture of the button, which the emblem replaces.</param>
    public ClubButtonIcon(IRect button, Image noClubPicture)
    {
        _noClubPicture = noClubPicture;
        _emblem = button.AddEmblem(132).Centred(92, 88);
        _badge = button.AddBadge().Centred(160, 24).Rect;
    }

    public void Refresh()
    {
        _noClubPicture.Object.Active = !Club.IsPlayerInAClub;
        _emblem.Object.Active = Club.IsPlayerInAClub;
        if (Club.IsPlayerInAClub)
            _emblem.Show(Club.PlayersClubData.emblemColor, Club.PlayersClubData.emblemIcon);
        _badge.Active = ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity);
    }
}
