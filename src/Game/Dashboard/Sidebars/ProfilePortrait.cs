using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// The player's portrait on the profile button of the bottom bar, with the crown from the tournament. New crowns and other rewards fly to it.
/// </summary>
public sealed class ProfilePortrait
{
    private const string NewCrownTweenId = "EarnedCrownAnimation";

    private readonly SidebarPart _button, _leaderboardsButton;
    private readonly SceneObject _bar;
    private readonly ProfileAvatarSetter _avatar;

    private readonly TaskSlot _showTask;
    private double _hideAtSeconds;

    /// <summary>Raised when a new crown starts to fly to the portrait.</summary>
    public static Signal CrownFlightStarted { get; } = new();

    public static bool IsCrownFlying => MorvaneGame.App.Tweens.IsRunning(NewCrownTweenId);

    public ProfilePortrait(SidebarPart button, SidebarPart leaderboardsButton, SceneObject bar)
    {
        _button = button;
        _leaderboardsButton = leaderboardsButton;
        _bar = bar;
        _avatar = button.Element.AddPortrait(150, makesRoomForCrown: false).Centred(92, 86);
        _showTask = new TaskSlot(bar.App);
    }

    public void Refresh()
    {
        _avatar.SetAvatar(Profile.selfPlayerProfileData.PlayerAvatarIndex);
        // A new crown that is still flying to the portrait appears when it arrives.
        if (!IsCrownFlying)
            RefreshCrown();
    }

    /// <summary>Shows the current crown. Crowns of earlier seasons aren't shown.</summary>
    private void RefreshCrown()
    {
        var showsCrown = TutorialSO.IsSeen(TutorialSO.GoldenTileTournament);
        _avatar.SetCrown(showsCrown ? Profile.CurrentCrownLevel : 0);
    }

    /// <summary>
    /// Closes the tournament screen, and shows the new crown flying to the portrait. If the profile isn't unlocked yet, the crown flies to the button of the
    /// leaderboards, which also show the player with the crown.
    /// </summary>
    /// <param name="origin">Image that currently shows the crown.</param>
    public void ReceiveCrown(Image origin)
    {
        // Copy the crown before its screen closes.
        var canvasCentre = MasterCanvasManager.Instance!.canvasCenterTargetTransform;
        var crown = CopyCrown(origin, canvasCentre);
        Places.Leave(golden_tile_tournament);
        _avatar.ShowCrown(false);

        const float duration = 1.2f;
        var button = _button.CanBeShown ? _button : _leaderboardsButton;
        var target = _button.CanBeShown ? _avatar.avatarCrown.Rect : _leaderboardsButton.Element.Rect;
        var targetPosition = canvasCentre.WorldToLocal(target.Position);
        _bar.App.Tweens.CreateSequence().SetId(NewCrownTweenId)
            .Append(crown.FadeTo(1, 0.2f).From(0))
            .Insert(0.11f, crown.Object.MoveXTo(targetPosition.X, duration).SetEase(Ease.OutSine))
            .Insert(0.11f, crown.Object.MoveYTo(targetPosition.Y, duration).SetEase(Ease.InBack))
            .Insert(0.11f, crown.Rect.SizeTo(_avatar.avatarCrown.Rect.Size, duration))
            .OnComplete(() =>
            {
                crown.Object.Destroy();
                VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target);
                RefreshCrown();
                button.Element.Bounce();
            });
        CrownFlightStarted.Raise();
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
    /// Shows the profile button in front of the current screen for some seconds, so that rewards can fly to it. Calling this method again restarts the
    /// time. Does nothing if the profile isn't unlocked.
    /// </summary>
    public void ShowTimed(float seconds)
    {
        if (!_button.CanBeShown)
            return;
        _hideAtSeconds = _bar.App.Clock.ElapsedSeconds + seconds;
        _showTask.Run(C_ShowInFront, OverlapMode.Drop, _bar);
    }

    private IEnumerator<Wait> C_ShowInFront()
    {
        var element = _button.Element;
        var highlighter = element.Object.Add<UIElementHighlighter>();
        highlighter.HighlightElement();
        highlighter.SuscribeToScreenOpened();
        element.Show(true);
        yield return Wait.Until(() => _bar.App.Clock.ElapsedSeconds >= _hideAtSeconds);
        var isPartOfScreen = GameManager.CurrentGameState is dashboard or game_result or game_result_final;
        if (!isPartOfScreen || !_button.CanBeShown)
            element.Show(false);
        yield return Wait.Seconds(element.animationDuration);
        highlighter.ResetHighlight();
        highlighter.Destroy();
    }
}
