using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

// Icons of the buttons: the player's portrait with a crown, and the emblem of the club.
public sealed partial class SidebarBottomController
{
    /// <summary>Sort order of the player's portrait while it is shown in front of another screen.</summary>
    private const int RaisedAvatarSortOrder = 380;

    private ProfileAvatarSetter _avatar = null!;
    private Image _noClubIcon = null!;
    private Emblem _clubEmblem = null!;
    private UIRect _clubBadge = null!;

    private TaskSlot _showAvatarTask = null!;
    private double _hideAvatarAtSeconds;

    private void BuildIcons(UIElementAnimation profile, UIElementAnimation club)
    {
        _showAvatarTask = new TaskSlot(App);
        GetButtonIcon(profile).Object.Active = false;
        _avatar = profile.AddPortrait(150, makesRoomForCrown: false).Centred(92, 86);
        _noClubIcon = GetButtonIcon(club);
        _clubEmblem = club.AddEmblem(132).Centred(92, 88);
        _clubBadge = club.AddBadge().Centred(160, 24).Rect;
    }

    private static Image GetButtonIcon(UIElementAnimation buttonAnimation) => ((UIRect)buttonAnimation.Object.Children[0]).GetBehaviour<Image>()!;

    private void SubscribeToProfileAndClubChanges()
    {
        Listen(PlayerProfileSO.onPlayerProfileUpdated, UpdateAvatar);
        Listen(ClubChatAPI.OnPlayerWasKicked, UpdateClubState);
        Listen(ClubChatAPI.OnPlayerWasAccepted, UpdateClubState);
        Listen(Club.OwnClubChanged, UpdateClubState);
        Listen(APIManager.UserReloadReceived, _ => UpdateClubState());
        Listen(ExclamationMarksSO.MarksChanged, _ => UpdateClubState());
    }

    private void UpdateAvatar()
    {
        _avatar.SetAvatar(true, 0, "", "", 0);
        UpdateProfileButtonCrownState();
    }

    public void UpdateClubState()
    {
        _noClubIcon.Object.Active = !Club.IsPlayerInAClub;
        _clubEmblem.Object.Active = Club.IsPlayerInAClub;
        if (Club.IsPlayerInAClub)
            _clubEmblem.Show(Club.PlayersClubData.emblemColor, Club.PlayersClubData.emblemIcon);
        _clubBadge.Active = ExclamationMarks.HasActiveExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Updates the crown on the player's portrait. Crowns of earlier seasons aren't shown.</summary>
    public void UpdateProfileButtonCrownState()
    {
        var crownSeason = Profile.LastClaimedCrownSeason;
        var isCrownCurrent = crownSeason == GoldenTileTournament.CurrentSeason || crownSeason.Length == 0;
        var showsCrown = isCrownCurrent && TutorialSO.IsSeen(TutorialSO.GoldenTileTournament);
        _avatar.SetCrown(showsCrown ? Profile.LastClaimedCrownLevel : 0);
    }

    /// <summary>
    /// Closes the tournament screen, and shows the new crown flying to the player's portrait. If the profile isn't unlocked yet, the crown flies to
    /// the same target as other rewards.
    /// </summary>
    /// <param name="origin">Image that currently shows the crown.</param>
    public void TriggerGoldenTileTournamentEarnedCrownAnimation(Image origin)
    {
        // Copy the crown before its screen closes.
        var canvasCentre = MasterCanvasManager.Instance!.canvasCenterTargetTransform;
        var crown = CopyCrown(origin, canvasCentre);
        Places.Leave(golden_tile_tournament);
        _avatar.ShowCrown(false);

        const float duration = 1.2f;
        var target = _profileButton.CanBeShown ? _avatar.avatarCrown.Rect : MasterCanvasManager.Instance.fallbackRewardTarget!;
        var targetPosition = canvasCentre.WorldToLocal(target.Position);
        App.Tweens.CreateSequence().SetId("EarnedCrownAnimation")
            .Append(crown.FadeTo(1, 0.2f).From(0))
            .Insert(0.11f, crown.Object.MoveXTo(targetPosition.X, duration).SetEase(Ease.OutSine))
            .Insert(0.11f, crown.Object.MoveYTo(targetPosition.Y, duration).SetEase(Ease.InBack))
            .Insert(0.11f, crown.Rect.SizeTo(_avatar.avatarCrown.Rect.Size, duration))
            .OnComplete(() =>
            {
                crown.Object.Destroy();
                VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target);
                UpdateProfileButtonCrownState();
                profileAnimationElement.Bounce();
            });
    }

    /// <summary>Adds a copy of an image to another parent, with the same position and size on the screen.</summary>
    private static Image CopyCrown(Image origin, UIRect parent)
    {
        var size = origin.Rect.Size * origin.Object.Scale / parent.Scale;
        var crown = parent.AddRect("EarnedCrown").Add(new Image { HidesWithoutSprite = true, KeepsAspectRatio = true, Sprite = origin.Sprite });
        crown.Sized(size.X, size.Y).Object.Position = origin.Object.Position;
        return crown;
    }

    /// <summary>
    /// Shows the player's portrait in front of the current screen for some seconds, so that rewards can fly to it. Calling this method again
    /// extends the time. Does nothing if the profile isn't unlocked.
    /// </summary>
    public void ShowAvatarTimed(float seconds)
    {
        if (!_profileButton.CanBeShown)
            return;
        _hideAvatarAtSeconds = App.Clock.ElapsedSeconds + seconds;
        _showAvatarTask.Run(C_ShowAvatar, OverlapMode.Drop, Object);
    }

    private IEnumerator<Wait> C_ShowAvatar()
    {
        var highlighter = profileAnimationElement.Object.Add<UIElementHighlighter>();
        highlighter.HighlightElement(sortingOrder: RaisedAvatarSortOrder);
        profileAnimationElement.Show(true);
        yield return Wait.Until(() => App.Clock.ElapsedSeconds >= _hideAvatarAtSeconds);
        var isPartOfScreen = GameManager.CurrentGameState is dashboard or game_result or game_result_final;
        if (!isPartOfScreen || !_profileButton.CanBeShown)
            profileAnimationElement.Show(false);
        yield return Wait.Seconds(profileAnimationElement.animationDuration);
        highlighter.ResetHighlight();
        highlighter.Destroy();
    }
}
