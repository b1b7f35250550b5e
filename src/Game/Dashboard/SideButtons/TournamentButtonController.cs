using System.Globalization;

namespace Morvane.Game;

/// <summary>State of the player's participation in a tournament.</summary>
public enum SocialEventState
{
    /// <summary>The tournament is over, and its results can be viewed.</summary>
    Ended,
    NotInEvent,
    InEvent,
}

public enum E_TournamentType { GoldenTilesTournament, ClubTournament }

/// <summary>Button of a tournament, with the rank of the player or their club, and the time left.</summary>
public sealed class TournamentButtonController(E_TournamentType type, Picture icon, Action tapped) : Behaviour
{
    private const string TweenId = nameof(TournamentButtonController);

    /// <summary>Round stone, with the <see cref="_icon"/> on it.</summary>
    private Image _buttonImage = null!;
    private Image _icon = null!;
    private UIRect _sunRays = null!;
    private Particles _stars = null!;

    private UIRect _positionBadge = null!;
    private Label _positionLabel = null!;

    /// <summary>Replaces the rank while there is no connection.</summary>
    private Image _offlineIcon = null!;

    /// <summary>Plate with the time left. After the tournament, it says that there are results.</summary>
    private UIRect _statusPlate = null!;
    private Label _statusLabel = null!;

    /// <summary>Replaces the time left while the player doesn't take part.</summary>
    private UIRect _newBadge = null!;

    /// <summary>Shows the new rank after the golden tiles have arrived.</summary>
    private TaskSlot _newPositionTask = null!;

    public SocialEventState SocialEventState { get; private set; } = SocialEventState.NotInEvent;
    public UIElementAnimation Animation { get; private set; } = null!;

    /// <summary>Displayed rank: dots if the player doesn't take part, an exclamation mark if there are results.</summary>
    public string PositionText => _positionLabel.Text;

    /// <summary>Whether the button is grey, and shows an offline icon instead of the rank.</summary>
    public bool IsOffline => _offlineIcon.Object.Active;

    private Tournament Tournament => type == E_TournamentType.GoldenTilesTournament ? GoldenTileTournament : ClubTournament;
    private string TimeLeftText => LocalTime.FormatTimeLeft(Tournament.EndDate);

    protected override void OnCreated()
    {
        _newPositionTask = new TaskSlot(App);
        Rect.Sized(170, 170);
        _sunRays = Rect.AddPicture(Picture.sun_rays).Sized(420, 420).Centred().Rect;
        _buttonImage = Rect.AddRoundButton(icon, tapped, 85).Fill().Object.GetBehaviour<Image>()!;
        _icon = _buttonImage.Object.Children[0].GetBehaviour<Image>()!;
        AddPositionBadge();
        _offlineIcon = Rect.AddPicture(Picture.wifi_off).Centred(146, 26, 72, 72);
        AddName();
        _statusLabel = AddPlateLabel(Theme.Ink, 222);
        _statusPlate = (UIRect)_statusLabel.Object.Parent!;
        var newLabel = AddPlateLabel(Theme.Coral, 222);
        newLabel.Text = Text("new_upper");
        _newBadge = (UIRect)newLabel.Object.Parent!;
        _stars = Rect.AddEffect(Emissions.Explosion);
        SetOnlineStatus(true);
        SunrayAnimation(false);
        Animation = Rect.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    private void AddPositionBadge()
    {
        var badge = _buttonImage.AddBox(Theme.Gold.MainColor, 37);
        badge.BorderWidth = 6;
        badge.BorderColor = Theme.Paper;
        badge.ReceivesInput = true;
        _positionLabel = badge.AddLabel("", Theme.StyleText);
        _positionLabel.Color = Color.White;
        _positionLabel.FontSize = 44;
        _positionLabel.Weight = FontWeight.Black;
        _positionBadge = badge.SizeToContent(new Edges(20, 10), minWidth: 74).Centred(140, 24).Rect;
    }

    private void AddName()
    {
        var nameLabel = AddPlateLabel(Theme.Violet, 178);
        nameLabel.Text = Text(type == E_TournamentType.GoldenTilesTournament ? "side_golden_upper" : "side_club_upper");
        // Shrink long names, otherwise they would reach beyond the edge of the window.
        nameLabel.FontSize *= MathF.Min(1, 176 / nameLabel.Measure(float.PositiveInfinity).X);
    }

    /// <summary>Adds a label on a coloured plate, which is as wide as its text.</summary>
    private Label AddPlateLabel(Color color, float y)
    {
        var plate = _buttonImage.AddBox(color, 21);
        plate.ReceivesInput = true;
        var label = plate.AddLabel("", Theme.StyleText);
        label.Color = Color.White;
        label.FontSize = 30;
        plate.SizeToContent(new Edges(20, 3)).Centred(85, y);
        return label;
    }

    protected override void OnEnabled() => Listen(GoldenTileTournamentSO.TournamentTicked, UpdateTimeLeft);

    protected override void OnDisabled()
    {
        SunrayAnimation(false);
        App.Tweens.Kill(Rect);
    }

    public void SetButton()
    {
        // The light belongs to the result of a level. OnDisabled removes it, but the button can stay active until the dashboard appears.
        if (GameManager.CurrentGameState == E_CurrentGameState.dashboard)
            SunrayAnimation(false);
        var tournament = Tournament;
        if (tournament.HasPendingRewards)
            SetTournamentButton(SocialEventState.Ended, position: 0);
        else if (!tournament.PlayerIsParticipating)
            SetTournamentButton(SocialEventState.NotInEvent, position: 0);
        else
        {
            // Begin the result of a level with the previous rank, so that the player sees the improvement.
            var showsImprovement = tournament.PlayerHasReachedNewPosition && GameManager.CurrentGameState == E_CurrentGameState.game_result;
            var position = showsImprovement ? tournament.PlayerPreviousPosition : tournament.Position;
            SetTournamentButton(SocialEventState.InEvent, position);
        }
    }

    /// <param name="position">Rank to show. Only used during the player's participation.</param>
    private void SetTournamentButton(SocialEventState state, int position)
    {
        Log.Debug($"{Object.Name} state {state}, place {position}");
        SocialEventState = state;
        _newBadge.Active = state == SocialEventState.NotInEvent;
        _statusPlate.Active = state != SocialEventState.NotInEvent;
        _positionLabel.Text = state switch
        {
            SocialEventState.InEvent => position.ToString(CultureInfo.InvariantCulture),
            SocialEventState.Ended => "!",
            _ => "...",
        };
        _statusLabel.Text = state == SocialEventState.Ended ? Text("results_upper") : TimeLeftText;
    }

    private void UpdateTimeLeft()
    {
        if (SocialEventState != SocialEventState.InEvent)
            return;
        _statusLabel.Text = TimeLeftText;
        if (LocalTime.GetSecondsUntil(Tournament.EndDate) <= 0)
            SetTournamentButton(SocialEventState.Ended, position: 0);
    }

    public void SetOnlineStatus(bool online)
    {
        _positionBadge.Active = online;
        _offlineIcon.Object.Active = !online;
        _buttonImage.IsGrey = !online;
        _icon.IsGrey = !online;
    }

    /// <summary>Enlarges the button while golden tiles arrive, and then shows the player's new rank.</summary>
    public void TriggerIncreaseAnimation(float p_bounceAnimationDuration, bool p_playerReachedNewPosition, int p_newPosition)
    {
        if (p_bounceAnimationDuration > 0)
        {
            App.Tweens.Kill(Rect);
            Rect.ScaleTo(1.2f, p_bounceAnimationDuration).SetTarget(Rect).SetId(TweenId)
                .OnComplete(() => Rect.ScaleTo(1, 0.25f).SetTarget(Rect).SetId(TweenId));
        }
        if (p_playerReachedNewPosition)
            _newPositionTask.Run(() => C_ShowNewPosition(p_bounceAnimationDuration + 0.5f, p_newPosition), owner: Object);
    }

    private IEnumerator<Wait> C_ShowNewPosition(float delay, int newPosition)
    {
        yield return Wait.Seconds(delay);
        ShowNewPosition(newPosition);
    }

    /// <summary>
    /// Immediately shows the new rank of the player or their club, with an animation. Cancels the delayed animation that
    /// <see cref="TriggerIncreaseAnimation"/> may have started for it.
    /// </summary>
    public void NewPositionReached(int p_newPosition)
    {
        _newPositionTask.Kill();
        ShowNewPosition(p_newPosition);
    }

    private void ShowNewPosition(int newPosition)
    {
        _positionLabel.Text = newPosition.ToString(CultureInfo.InvariantCulture);
        _positionBadge.PunchScale(0.4f, 0.6f, vibrato: 3);
        _stars.Play();
    }

    /// <summary>Shows or hides rays of light behind the button.</summary>
    public void SunrayAnimation(bool show) => _sunRays.Active = show;

    public void Bounce() => Animation.Bounce(0.3f, 1.3f);
}
