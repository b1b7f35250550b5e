using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The bottom bar of the dashboard: profile, club and leaderboards. After a level, it may ask for feedback.</summary>
public sealed class SidebarBottomController : Sidebar
{
    private const float ButtonSpacing = 372;

    private UIElementAnimation _backgroundAnimation = null!;
    private UIRect _buttonRow = null!;
    private SidebarPart _profileButton = null!, _clubButton = null!;

    /// <summary>The buttons for the profile, the club and the leaderboards, from left to right.</summary>
    private SidebarPart[] _buttons = [];

    /// <summary>The buttons and the feedback question.</summary>
    private SidebarPart[] _parts = [];
    private readonly List<Label> _buttonCaptions = [];
    private ProfilePortrait _profilePortrait = null!;
    private ClubButtonIcon _clubIcon = null!;
    private UIRect _leaderboardsBadge = null!;
    private LevelFeedbackQuestion _feedbackQuestion = null!;

    /// <summary>Whether the server has requested feedback on the last level.</summary>
    private bool _levelFeedbackOn;

    /// <summary>Whether a tutorial shows the club button in front of a dark overlay.</summary>
    private bool _isClubHighlighted;

    /// <summary>Whether the bar belongs to the result of a level, instead of the dashboard.</summary>
    private bool _isResultShown;

    /// <summary>Whether any button is unlocked. New players have no bottom bar yet.</summary>
    public bool HasButtons => _buttons.Any(static button => button.CanBeShown);

    /// <summary>The club button. Null until clubs are unlocked.</summary>
    public UIRect? ClubButton => _clubButton.CanBeShown ? _clubButton.Element.Rect : null;

    /// <summary>Caption of the club button, which is the second one.</summary>
    private Label ClubCaption => _buttonCaptions[1];

    private static int LastAvailableLevel => Progress.LastAvailableLevel;

    protected override void OnCreated()
    {
        base.OnCreated();
        _backgroundAnimation = Rect.AddPicture(Picture.bottom_bar).At(0, 2457, 1242, 300).Pin(Side.Bottom | Side.LeftAndRight)
            .AddAnimation(E_ElementAppearAnimationType.moveFromBottom, movingDistance: 320);
        _buttonRow = Rect.AddRect("Row").Fill();
        _buttonRow.Pivot = new(0.5f, 0);
        Rect.AddWindowLayout(FitToWindow);
        AddButtons();
        _feedbackQuestion = new LevelFeedbackQuestion(_buttonRow, LevelFeedback);
        _parts = [.. _buttons, new SidebarPart(BarParts.FeedbackQuestion, _feedbackQuestion.Buttons)];
        MasterCanvasManager.Instance!.profileRectTransform = _profileButton.Element.Rect;
        MasterCanvasManager.Instance.fallbackRewardTarget = Rect.AddRect("Bag").Centred(621, 2600, 10, 10).Pin(Side.Bottom);
    }

    private void AddButtons()
    {
        var profile = AddButton("ProfileButton", "profile_upper", Picture.profile, ProfileButtonClicked);
        var club = AddButton("ClubButton", "clubs_upper", Picture.club, OpenClubButton);
        var leaderboards = AddButton("LeaderboardsButton", "leaderboards_upper", Picture.trophy, OpenLeaderboards);
        _profileButton = new SidebarPart(BarParts.ProfileButton, profile, () => Profile.IsPlayerProfileUnlocked, E_ScreenName.PlayerProfile);
        _clubButton = new SidebarPart(BarParts.ClubButton, club, () => LastAvailableLevel >= UnlockLevels.Clubs, E_ScreenName.ClubOverview);
        var leaderboardsButton = new SidebarPart(BarParts.LeaderboardsButton, leaderboards, () => LastAvailableLevel >= UnlockLevels.Rankings,
            E_ScreenName.Leaderboards);
        _buttons = [_profileButton, _clubButton, leaderboardsButton];

        GetIcon(profile).Object.Active = false;
        _profilePortrait = new ProfilePortrait(_profileButton, leaderboardsButton, bar: Object);
        _clubIcon = new ClubButtonIcon(club, noClubPicture: GetIcon(club));
        _leaderboardsBadge = leaderboards.AddBadge().Centred(160, 24).Rect;
    }

    private UIElementAnimation AddButton(string name, string textKey, Picture icon, Action tapped)
    {
        var button = _buttonRow.AddRoundButton(icon, tapped, 92).Centred(621, 2496).Pin(Side.Bottom).Named(name);
        var caption = button.AddLabel(Text(textKey), Theme.StyleText).AutoFit(24, 36).Centred(92, 216, 330, 60);
        caption.ReceivesInput = true;
        _buttonCaptions.Add(caption);
        return button.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    private static Image GetIcon(UIElementAnimation button) => ((UIRect)button.Object.Children[0]).GetBehaviour<Image>()!;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(APIManager.GameplayAPI.LevelFeedbackRequested, () => EnableFeedbackButtons(true));
        Listen(PlayerProfileSO.onPlayerProfileUpdated, _profilePortrait.Refresh);
        Listen(ClubChatAPI.OnPlayerWasKicked, _clubIcon.Refresh);
        Listen(ClubChatAPI.OnPlayerWasAccepted, _clubIcon.Refresh);
        Listen(Club.OwnClubChanged, _clubIcon.Refresh);
        Listen(APIManager.UserReloadReceived, _ => RefreshProfileAndClub());
        Listen(ExclamationMarksSO.MarksChanged, _ => _clubIcon.Refresh());
        Listen(GameSceneManager.MovingToGameScene, OnMovingToGameScene);
    }

    /// <summary>Stops asking for feedback when the next level begins.</summary>
    private void OnMovingToGameScene(E_GameScenes scene)
    {
        if (scene == E_GameScenes.MainGame)
            EnableFeedbackButtons(false);
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current != game_result_final)
            _feedbackQuestion.HideText();
        if (previous == game && current == dashboard)
        {
            // Zoom in on the garden until the bar appears. Otherwise the player would see the lower edge of the garden, which the bar covers.
            Garden.GetOrCreate(App).Zoom = Garden.LoadingZoom;
            yield return Wait.Seconds(BoardHideDuration);
        }
        // Don't move or recolour the buttons while they disappear.
        var (shownParts, unchangedParts) = GetPartVisibility(current);
        if (current == game_result || shownParts != BarParts.None)
            UpdateButtonLayout(current);
        UpdateBackground(current);
        SidebarPart.ApplyVisibility(_parts, shownParts, unchangedParts);
        if (ShouldAskForFeedback(current))
            _feedbackQuestion.ShowText();
        if (current is dashboard or game_result_final)
            UpdateIconsAndBadges();
    }

    /// <summary>Returns which parts to show, and which to leave as they are. All others must be hidden.</summary>
    private (BarParts Shown, BarParts Unchanged) GetPartVisibility(E_CurrentGameState state)
    {
        if (ShouldAskForFeedback(state))
            // The club button was hidden during the level. It stays hidden, because the question takes its place.
            return (BarParts.ProfileButton | BarParts.LeaderboardsButton | BarParts.FeedbackQuestion, BarParts.ClubButton);
        return Places.Find(state) is { } place
            ? (place.ShownParts & BarParts.BottomBar, place.UnchangedParts)
            : (BarParts.None, BarParts.BottomBar);
    }

    private bool ShouldAskForFeedback(E_CurrentGameState state) => state == game_result_final && _levelFeedbackOn;

    private void UpdateButtonLayout(E_CurrentGameState state)
    {
        _isResultShown = state is game_result or game_result_final;
        FitToWindow();
        ArrangeButtons(ShouldAskForFeedback(state));
        AdaptTextToBackground(_feedbackQuestion.Label);
        foreach (var caption in _buttonCaptions)
            AdaptTextToBackground(caption);
    }

    /// <summary>
    /// Adapts the bar to the window. In wide windows, the bar is as wide as the page, and the buttons move to the lower left corner while the result of a
    /// level is shown. In other windows that are too short for the result, the buttons shrink together with it.
    /// </summary>
    private void FitToWindow()
    {
        var isWide = WideLayout.IsActive(App);
        var designSize = App.Options.DesignSize;
        var bar = _backgroundAnimation.Rect;
        var sideMargin = isWide ? (Rect.Width - designSize.Width) / 2 : 0;
        bar.OffsetMin = bar.OffsetMin with { X = sideMargin };
        bar.OffsetMax = bar.OffsetMax with { X = -sideMargin };

        var buttonScale = 1f;
        var buttonOffset = 0f;
        if (_isResultShown && isWide)
        {
            buttonScale = 0.8f;
            buttonOffset = -167 - WideLayout.GetSideMargin(App);
        }
        else if (_isResultShown)
            buttonScale = MathF.Min(1, App.Camera.CanvasSize.Y / designSize.Height);
        _buttonRow.LocalScale = new(buttonScale);
        _buttonRow.AnchoredPosition = new(buttonOffset, 0);
    }

    /// <summary>Places the unlocked buttons side by side in the centre. The feedback question takes the place of the club button.</summary>
    /// <param name="seconds">Duration of the movement; 0 for none.</param>
    private void ArrangeButtons(bool hasFeedbackQuestion, float seconds = 0)
    {
        var buttons = Array.FindAll(_buttons, button => button.CanBeShown || hasFeedbackQuestion && button == _clubButton);
        for (var i = 0; i < buttons.Length; i++)
        {
            var button = buttons[i].Element.Rect;
            var x = (i - (buttons.Length - 1) / 2f) * ButtonSpacing;
            if (seconds > 0)
                button.MoveAnchoredXTo(x, seconds).SetEase(Ease.InOutSine).SetId(LevelFeedbackQuestion.AnsweredTweenId);
            else
                SetX(button, x);
            if (buttons[i] == _clubButton)
            {
                SetX(_feedbackQuestion.Label.Rect, x);
                SetX(_feedbackQuestion.Buttons.Rect, x);
            }
        }
    }

    private static void SetX(UIRect part, float x) => part.AnchoredPosition = part.AnchoredPosition with { X = x };

    /// <summary>
    /// Adapts the colour of a label to the background. While the result of a level is shown, dark text also gets a pale outline, because many landscapes
    /// have bushes behind the buttons.
    /// </summary>
    private void AdaptTextToBackground(Label label)
    {
        var isOnDarkOverlay = _isClubHighlighted && label == ClubCaption;
        var isLandscapeDark = _isResultShown && BackgroundsController.Instance is { IsDark: true };
        var isDark = isOnDarkOverlay || isLandscapeDark;
        label.StyleForScenery(isDark);
        label.Outline = _isResultShown && !isDark ? new Outline(Theme.Paper.WithAlpha(0.7f), 8) : null;
    }

    /// <summary>
    /// Shows or hides the background of the bar, and zooms the garden so that it ends at the bar or, without a bar, at the lower edge of the window.
    /// </summary>
    private void UpdateBackground(E_CurrentGameState state)
    {
        _backgroundAnimation.Show(state == dashboard && HasButtons);
        if (state == dashboard)
            Garden.GetOrCreate(App).ZoomTo(HasButtons ? 1 : Garden.LoadingZoom, BoardHideDuration);
    }

    private void UpdateIconsAndBadges()
    {
        _leaderboardsBadge.Active = !TutorialSO.IsSeen(TutorialSO.Leaderboard);
        RefreshProfileAndClub();
    }

    private void RefreshProfileAndClub()
    {
        _profilePortrait.Refresh();
        _clubIcon.Refresh();
    }

    /// <summary>Asks for feedback on the last level as soon as its final result is shown, or stops asking.</summary>
    public void EnableFeedbackButtons(bool enable)
    {
        _levelFeedbackOn = enable;
        DataStores.Tutorials.IsLevelFeedbackRequested = enable;
        _feedbackQuestion.SetEnabled(enable);
    }

    /// <summary>Sends the player's answer to the server. After a word of thanks, the club button returns.</summary>
    private void LevelFeedback(bool liked)
    {
        APIManager.GameplayAPI.LevelFeedback(Progress.JustCompletedLevel, liked);
        EnableFeedbackButtons(false);
        _feedbackQuestion.ThankPlayer(ReplaceQuestionByClubButton);
    }

    private void ReplaceQuestionByClubButton()
    {
        // If clubs aren't unlocked yet, this closes the gap between the other buttons.
        ArrangeButtons(hasFeedbackQuestion: false, seconds: 0.3f);
        var (shownParts, unchangedParts) = GetPartVisibility(GameManager.CurrentGameState);
        SidebarPart.ApplyVisibility(_parts, shownParts, unchangedParts);
        // The tutorial about clubs was postponed, because it points at the club button.
        if (Progress.JustCompletedLevel == TutorialSO.Clubs - 1)
            Tutorials.Show(TutorialSO.Clubs);
    }

    /// <inheritdoc cref="ProfilePortrait.ShowTimed"/>
    public void ShowAvatarTimed(float seconds) => _profilePortrait.ShowTimed(seconds);

    /// <inheritdoc cref="ProfilePortrait.ReceiveCrown"/>
    public void TriggerGoldenTileTournamentEarnedCrownAnimation(Image origin) => _profilePortrait.ReceiveCrown(origin);

    /// <summary>
    /// Gives the caption of the club button a light colour while a tutorial shows the button in front of a dark overlay. Called when the tutorial opens
    /// and closes.
    /// </summary>
    public void HighlightClub(bool isHighlighted)
    {
        _isClubHighlighted = isHighlighted;
        AdaptTextToBackground(ClubCaption);
    }

    public void ProfileButtonClicked() => Profiles.OpenSelfPlayerProfile();

    public void OpenLeaderboards()
    {
        if (GameManager.CurrentGameState == leaderboard)
            return;
        Leaderboards.NormalizedScrollerPosition = 0;
        OpenScreenForState(leaderboard);
    }

    public void OpenClubButton()
    {
        Club.InitialOverviewTabIndex = 0;
        Chat.NormalizedScrollerPosition = 0;
        OpenScreenForState(Club.IsPlayerInAClub ? clubOverview : clubFindCreate);
    }

    private static void OpenScreenForState(E_CurrentGameState state)
    {
        ButtonLock.HoldFor(0.2f, $"{state}");
        Places.Enter(state);
    }
}
