namespace Morvane.Game;

// Icons of the buttons: the player's portrait with a crown, and the emblem of the club.
public sealed partial class SidebarBottomController
{
    private ProfileAvatarSetter _avatar = null!;
    private Image _noClub = null!;
    private Emblem _emblem = null!;
    private UIRect _clubNews = null!;

    private void BuildFaces(UIElementAnimation profile, UIElementAnimation club)
    {
        IconOf(profile).Object.Active = false;
        _avatar = profile.AddPortrait(150, givesWay: false).Centred(92, 86);
        _noClub = IconOf(club);
        _emblem = club.AddEmblem(132).Centred(92, 88);
        _clubNews = club.AddBadge().Centred(160, 24).Rect;
    }

    private static Image IconOf(UIElementAnimation button) => ((UIRect)button.Object.Children[0]).Get<Image>()!;

    private void HearOfPeople()
    {
        Hear(PlayerProfileSO.onPlayerProfileUpdated, UpdateAvatar);
        Hear(ClubChatAPI.OnPlayerWasKicked, UpdateClubState);
        Hear(ClubChatAPI.OnPlayerWasAccepted, UpdateClubState);
        Hear(Club.OwnClubChanged, UpdateClubState);
        Hear(APIManager.UserReloadReceived, _ => UpdateClubState());
        Hear(ExclamationMarksSO.MarksChanged, _ => UpdateClubState());
    }

    private void UpdateAvatar()
    {
        _avatar.SetAvatar(true, 0, "", "", 0);
        UpdateProfileButtonCrownState();
    }

    public void UpdateClubState()
    {
        (_noClub.Object.Active, _emblem.Object.Active) = (!Club.IsPlayerInAClub, Club.IsPlayerInAClub);
        if (Club.IsPlayerInAClub)
            _emblem.Show(Club.PlayersClubData.emblemColor, Club.PlayersClubData.emblemIcon);
        _clubNews.Active = ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Updates the crown on the player's portrait. Crowns of earlier seasons aren't shown.</summary>
    public void UpdateProfileButtonCrownState()
    {
        var (own, season) = (Profile, GoldenTileTournament.CurrentSeason);
        var worn = TutorialSO.IsSeen(TutorialSO.GoldenTileTournament) && (own.LastClaimedCrownSeason == season || own.LastClaimedCrownSeason.Length == 0);
        _avatar.SetCrown(worn ? own.LastClaimedCrownLevel : 0);
    }

    /// <summary>
    /// Closes the tournament, and shows how the new crown flies to the player's portrait. If the profile isn't unlocked yet, the crown flies to the
    /// same target as other rewards.
    /// </summary>
    /// <param name="origin">Image that currently shows the crown.</param>
    public void TriggerGoldenTileTournamentEarnedCrownAnimation(Image origin)
    {
        const float flight = 1.2f;
        var sky = MasterCanvasManager.Instance!.canvasCenterTargetTransform;
        var (from, size) = (origin.Object.Position, origin.Rect.Size * origin.Object.Scale / sky.Scale);
        var crown = sky.AddRect("EarnedCrown").Add(new Image { SpriteOnly = true, KeepAspect = true, Sprite = origin.Sprite });
        crown.Sized(size.X, size.Y).Object.Position = from;
        Places.Leave(E_CurrentGameState.golden_tile_tournament);
        _avatar.ShowCrown(false);
        var target = _parts[0].CanBeShown ? _avatar.avatarCrown.Rect : MasterCanvasManager.Instance.noProfileRectTransform!;
        var place = sky.ToLocal(target.Position);
        App.Tweens.Sequence().Id("EarnedCrownAnimation")
            .Append(crown.FadeTo(1, 0.2f).From(0))
            .Insert(0.11f, crown.Object.MoveXTo(place.X, flight).Ease(Ease.OutSine))
            .Insert(0.11f, crown.Object.MoveYTo(place.Y, flight).Ease(Ease.InBack))
            .Insert(0.11f, crown.Rect.SizeTo(_avatar.avatarCrown.Rect.Size, flight))
            .OnComplete(() =>
            {
                crown.Object.Destroy();
                VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target);
                UpdateProfileButtonCrownState();
                profileAnimationElement.Bounce();
            });
    }
}
