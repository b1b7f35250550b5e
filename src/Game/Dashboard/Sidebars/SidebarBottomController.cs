using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The bottom bar of the dashboard: profile, club and leaderboards. After a level, it may ask for feedback.</summary>
public sealed partial class SidebarBottomController : Sidebar
{
    /// <summary>Sort order of the portrait while it is shown in front of an open place.</summary>
    private const int AvatarInFront = 380;

    private const float FromButtonToButton = 372;

    private readonly List<Label> _captions = [];
    private SidebarPart[] _parts = null!;
    private UIElementAnimation _ground = null!;
    private UIRect _row = null!;
    private UIRect _newLeaderboards = null!;
    private TaskSlot _timedAvatar = null!;
    private double _avatarStaysUntil;
    private bool _clubIsOnVeil, _onResult;

    public UIElementAnimation profileAnimationElement { get; private set; } = null!;

    /// <summary>Whether any button is unlocked. New players have no bottom bar yet.</summary>
    public bool HasButtons => _parts[..3].Any(static part => part.CanBeShown);

    /// <summary>Button of the club. Null until clubs are unlocked.</summary>
    public UIRect? ClubButton => _parts[1].CanBeShown ? _parts[1].Element.Rect : null;

    private static int Level => Progress.LastAvailableLevel;

    protected override void OnCreated()
    {
        base.OnCreated();
        _timedAvatar = new TaskSlot(App);
        _ground = Rect.AddPicture(Picture.bottom_bar).At(0, 2457, 1242, 300).Pin(Side.Bottom | Side.LeftAndRight)
            .AddAnimation(E_ElementAppearAnimationType.moveFromBottom, movingDistance: 320);
        _row = Rect.AddRect("Row").Fill();
        _row.Pivot = new(0.5f, 0);
        Rect.FitBy(FitRow);
        var profile = AddButton("ProfileButton", "profile_upper", Picture.profile, ProfileButtonClicked);
        var club = AddButton("ClubButton", "clubs_upper", Picture.club, OpenClubButton);
        var leaderboards = AddButton("LeaderboardsButton", "leaderboards_upper", Picture.trophy, OpenLeaderboards);
        BuildFaces(profile, club);
        _newLeaderboards = leaderboards.AddBadge().Centred(160, 24).Rect;
        profileAnimationElement = profile;
        BuildFeedback();
        // Keep the same order as in PlaceRow.Bottom.
        _parts =
        [
            new(profile, () => Profile.IsPlayerProfileUnlocked, E_ScreenName.PlayerProfile),
            new(club, () => Level >= FirstLevels.Clubs, E_ScreenName.ClubOverview),
            new(leaderboards, () => Level >= FirstLevels.Rankings, E_ScreenName.Leaderboards),
            new(feedbackAnimationElement),
        ];
        MasterCanvasManager.Instance!.profileRectTransform = profile.Rect;
        MasterCanvasManager.Instance.noProfileRectTransform = Rect.AddRect("Bag").Centred(621, 2600, 10, 10).Pin(Side.Bottom);
    }

    /// <summary>
    /// Adapts the bar to the window. In wide windows, the bar is as wide as the page, and the buttons are in the corner while a result is shown. In
    /// low windows, the buttons below a result shrink with it.
    /// </summary>
    private void FitRow()
    {
        var (ground, beside) = (_ground.Rect, Wide.Is(App) ? (Rect.Width - App.Options.Design.Width) / 2 : 0);
        (ground.OffsetMin, ground.OffsetMax) = (ground.OffsetMin with { X = beside }, ground.OffsetMax with { X = -beside });
        var inCorner = _onResult && Wide.Is(App);
        _row.LocalScale = new(inCorner ? 0.8f : _onResult ? MathF.Min(1, App.Camera.CanvasSize.Y / App.Options.Design.Height) : 1);
        _row.AnchoredPosition = new(inCorner ? -167 - Wide.Beside(App) : 0, 0);
    }

    /// <summary>Places the unlocked buttons side by side in the centre. The feedback question takes the place of the club button.</summary>
    /// <param name="seconds">Duration of the movement; 0 for none.</param>
    private void SpreadButtons(bool withQuestion, float seconds = 0)
    {
        var club = _parts[1];
        var buttons = _parts[..3].Where(part => part.CanBeShown || withQuestion && part == club).ToArray();
        for (var i = 0; i < buttons.Length; i++)
        {
            var x = (i - (buttons.Length - 1) / 2f) * FromButtonToButton;
            if (seconds > 0)
                buttons[i].Element.Rect.MoveAnchoredXTo(x, seconds).Ease(Ease.InOutSine).Id("AfterFeedbackGiven");
            else
                Put(buttons[i].Element.Rect, x);
            if (buttons[i] == club)
                PutQuestion(x);
        }
    }

    private static void Put(UIRect part, float x) => part.AnchoredPosition = part.AnchoredPosition with { X = x };

    private UIElementAnimation AddButton(string name, string key, Picture icon, Action tapped)
    {
        var button = _row.AddRoundButton(icon, tapped, 92).Centred(621, 2496).Pin(Side.Bottom).Named(name);
        var caption = button.AddLabel(Text(key), Look.Text).AutoFit(24, 36).Centred(92, 216, 330, 60);
        caption.TakesTouch = true;
        _captions.Add(caption);
        return button.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(APIManager.GameplayAPI.LevelFeedbackWanted, AskForFeedback);
        HearOfPeople();
        Hear(GameSceneManager.MovingToGameScene, ForgetFeedback);
    }

    /// <summary>Returns the parts to show, in the format of <see cref="PlaceRow.Bottom"/>. The feedback question replaces the club button.</summary>
    private string SignsOf(E_CurrentGameState state) =>
        state == game_result_final && _levelFeedbackOn ? "+.++" : Places.Of(state)?.Bottom ?? "....";

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current != game_result_final)
            ResetFeedback();
        if ((previous, current) == (game, dashboard))
        {
            // Zoom in on the garden until the bar appears, to hide the part that the bar will cover.
            Garden.Behind(App).Zoom = Garden.Near;
            yield return Wait.Seconds(BoardLeaves);
        }
        // Keep the layout if all buttons disappear, so that their position and colours don't change meanwhile.
        if (current == game_result || SignsOf(current).Contains('+'))
        {
            _onResult = current is game_result or game_result_final;
            FitRow();
            SpreadButtons(withQuestion: current == game_result_final && _levelFeedbackOn);
            foreach (var label in _captions.Append(_feedbackText))
                Color(label);
        }
        ShowGround(current);
        SidebarPart.Follow(SignsOf(current), _parts);
        if (current is not (dashboard or game_result_final))
            yield break;
        if (current == game_result_final && _levelFeedbackOn)
            ShowQuestion();
        _newLeaderboards.Active = !TutorialSO.IsSeen(TutorialSO.Leaderboard);
        UpdateAvatar();
        UpdateClubState();
        UpdateProfileButtonCrownState();
    }

    /// <summary>
    /// Makes the caption of the club button light while a tutorial highlights the button. Called when the highlight begins and ends.
    /// </summary>
    public void LiftClub(bool lifted)
    {
        _clubIsOnVeil = lifted;
        Color(_captions[1]);
    }

    /// <summary>Makes a label readable. Dark text below a result gets a pale outline, because many landscapes have bushes there.</summary>
    private void Color(Label label)
    {
        var isDark = _clubIsOnVeil && label == _captions[1] || _onResult && BackgroundsController.Instance is { IsDark: true };
        label.OnLandscape(isDark);
        label.Outline = _onResult && !isDark ? new Outline(Look.Paper.WithAlpha(0.7f), 8) : null;
    }

    /// <summary>
    /// Shows or hides the background of the bar, and zooms the garden to end at the bar. Without a bar, the garden ends at the lower edge of the
    /// window.
    /// </summary>
    private void ShowGround(E_CurrentGameState state)
    {
        _ground.Show(state == dashboard && HasButtons);
        if (state == dashboard)
            Garden.Behind(App).ZoomTo(HasButtons ? 1 : Garden.Near, BoardLeaves);
    }

    public void ProfileButtonClicked() => Profiles.OpenSelfPlayerProfile();

    public void OpenLeaderboards()
    {
        if (GameManager.CurrentGameState == leaderboard)
            return;
        Leaderboards.NormalizedScrollerPosition = 0;
        Enter(leaderboard);
    }

    public void OpenClubButton()
    {
        (Club.OpenedOverviewTab, Chat.NormalizedScrollerPosition) = (0, 0);
        Enter(Club.IsPlayerInAClub ? clubOverview : clubFindCreate);
    }

    private static void Enter(E_CurrentGameState place)
    {
        Gate.HoldFor(0.2f, $"{place}");
        Places.Enter(place);
    }

    /// <summary>
    /// Shows the player's portrait in front of the open place for some seconds, as the target of flying rewards. Does nothing if the profile isn't
    /// unlocked. Another call only changes the remaining time.
    /// </summary>
    public void ShowAvatarTimed(float seconds)
    {
        if (!_parts[0].CanBeShown)
            return;
        _avatarStaysUntil = App.Clock.Seconds + seconds;
        _timedAvatar.Run(C_ShowAvatar, Busy.Drop, Object);
    }

    private IEnumerator<Wait> C_ShowAvatar()
    {
        var lift = profileAnimationElement.Object.Add<UIElementHighlighter>();
        lift.HighlightElement(sortingOrder: AvatarInFront);
        profileAnimationElement.Show(true);
        yield return Wait.Until(() => App.Clock.Seconds >= _avatarStaysUntil);
        if (GameManager.CurrentGameState is not (dashboard or game_result or game_result_final) || !_parts[0].CanBeShown)
            profileAnimationElement.Show(false);
        yield return Wait.Seconds(profileAnimationElement.animationDuration);
        lift.ResetHighlight();
        lift.Destroy();
    }
}
