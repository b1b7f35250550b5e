namespace Morvane.Game;

// Asks whether the player liked the last level. The question replaces the club button.
public sealed partial class SidebarBottomController
{
    private Label _feedbackText = null!;
    private Button _thumbsUp = null!, _thumbsDown = null!;

    /// <summary>Whether the server has requested feedback on the last level.</summary>
    private bool _levelFeedbackOn;

    public UIElementAnimation feedbackAnimationElement { get; private set; } = null!;

    private void BuildFeedbackQuestion()
    {
        // The text must fit between the buttons on both sides.
        _feedbackText = _buttonRow.AddLabel("", Theme.StyleText).BalanceLines().Centred(621, 2440, 490, 92)
            .AutoFit(24, 40).Pin(Side.Bottom).Named("FeedbackText");
        _feedbackText.Object.Active = false;
        var thumbs = _buttonRow.AddRect("Feedback").Centred(621, 2560, 400, 140).Pin(Side.Bottom);
        _thumbsUp = thumbs.AddRoundButton(Picture.thumbs_up, () => LevelFeedback(liked: true)).Centred(110, 70).Named("ThumbsUp");
        _thumbsDown = thumbs.AddRoundButton(Picture.thumbs_down, () => LevelFeedback(liked: false)).Centred(290, 70).Named("ThumbsDown");
        feedbackAnimationElement = thumbs.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    private void SetFeedbackQuestionX(float x)
    {
        SetX(_feedbackText.Rect, x);
        SetX(feedbackAnimationElement.Rect, x);
    }

    private void OnLevelFeedbackRequested() => EnableFeedbackButtons(true);

    /// <summary>Stops asking for feedback when the next level begins.</summary>
    private void OnMovingToGameScene(E_GameScenes scene)
    {
        if (scene == E_GameScenes.MainGame)
            EnableFeedbackButtons(false);
    }

    public void EnableFeedbackButtons(bool enable)
    {
        _levelFeedbackOn = enable;
        DataStores.Tutorials.IsLevelFeedbackRequested = enable;
        _thumbsUp.SetLocked(!enable);
        _thumbsDown.SetLocked(!enable);
        if (enable)
            _feedbackText.Text = Text("did_you_like_the_last_level");
    }

    private void ShowFeedbackQuestion()
    {
        App.Tweens.Kill("FeedbackText");
        _feedbackText.Object.Active = true;
        _feedbackText.Color = _feedbackText.Color.WithAlpha(0);
        _feedbackText.FadeTo(1, 0.2f).SetId("FeedbackText");
    }

    /// <summary>Sends the player's answer to the server, and replaces the question with a word of thanks for a moment.</summary>
    public void LevelFeedback(bool liked)
    {
        APIManager.GameplayAPI.LevelFeedback(Progress.JustCompletedLevel, liked);
        EnableFeedbackButtons(false);
        feedbackAnimationElement.Show(false);
        App.Tweens.Kill("FeedbackText");
        App.Tweens.CreateSequence().SetId("AfterFeedbackGiven").SetTarget(_feedbackText)
            .Append(_feedbackText.FadeTo(0, 0.5f).OnComplete(() => _feedbackText.Text = Text("thanks")))
            .Append(_feedbackText.FadeTo(1, 0.5f))
            .Append(_feedbackText.FadeTo(0, 0.5f).SetDelay(0.5f))
            .OnComplete(ReplaceQuestionByClubButton);
    }

    private void ReplaceQuestionByClubButton()
    {
        // If clubs aren't unlocked yet, this closes the gap between the other buttons.
        ArrangeButtons(hasFeedbackQuestion: false, seconds: 0.3f);
        SidebarPart.ApplyVisibility(GetPartVisibilityFlags(GameManager.CurrentGameState), _parts);
        // The tutorial about clubs was postponed, because it points at the club button.
        if (Progress.JustCompletedLevel == TutorialSO.Clubs - 1)
            Tutorials.Show(TutorialSO.Clubs);
    }

    /// <summary>Hides the question if it is still visible. Called outside the final result of a level.</summary>
    private void HideFeedbackQuestion()
    {
        App.Tweens.Kill("AfterFeedbackGiven");
        App.Tweens.Kill("FeedbackText");
        if (_feedbackText.Object.Active)
            _feedbackText.FadeTo(0, 0.2f).SetId("FeedbackText").OnComplete(() => _feedbackText.Object.Active = false);
    }
}
