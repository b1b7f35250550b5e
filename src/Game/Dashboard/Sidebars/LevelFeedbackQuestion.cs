namespace Morvane.Game;

/// <summary>The question whether the player liked the last level: a text, and below it two buttons for the answer.</summary>
public sealed class LevelFeedbackQuestion
{
    /// <summary>Id of all animations that follow an answer. <see cref="HideText"/> cancels them.</summary>
    public const string AnsweredTweenId = "AfterFeedbackGiven";

    private const string TextTweenId = "FeedbackText";

    private readonly Button _thumbsUp, _thumbsDown;

    /// <summary>The two buttons. Shown and hidden by the bar, like its other buttons.</summary>
    public UIElementAnimation Buttons { get; }

    public Label Label { get; }

    /// <param name="parent">Row of buttons in the bottom bar.</param>
    /// <param name="answered">Called with true if the player liked the level.</param>
    public LevelFeedbackQuestion(UIRect parent, Action<bool> answered)
    {
        // The text must fit between the buttons on both sides.
        Label = parent.AddLabel("", Theme.StyleText).BalanceLines().Centred(621, 2440, 490, 92)
            .AutoFit(24, 40).Pin(Side.Bottom).Named("FeedbackText");
        Label.Object.Active = false;
        var thumbs = parent.AddRect("Feedback").Centred(621, 2560, 400, 140).Pin(Side.Bottom);
        _thumbsUp = thumbs.AddRoundButton(Picture.thumbs_up, () => answered(true)).Centred(110, 70).Named("ThumbsUp");
        _thumbsDown = thumbs.AddRoundButton(Picture.thumbs_down, () => answered(false)).Centred(290, 70).Named("ThumbsDown");
        Buttons = thumbs.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Enables the buttons for the next answer, or disables them.</summary>
    public void SetEnabled(bool isEnabled)
    {
        _thumbsUp.SetLocked(!isEnabled);
        _thumbsDown.SetLocked(!isEnabled);
        // The text may still be the thanks for the previous answer.
        if (isEnabled)
            Label.Text = Text("did_you_like_the_last_level");
    }

    public void ShowText()
    {
        Label.App.Tweens.Kill(TextTweenId);
        Label.Object.Active = true;
        Label.Color = Label.Color.WithAlpha(0);
        Label.FadeTo(1, 0.2f).SetId(TextTweenId);
    }

    /// <summary>Replaces the question with a word of thanks for a moment.</summary>
    public void ThankPlayer(Action completed)
    {
        Buttons.Show(false);
        Label.App.Tweens.Kill(TextTweenId);
        Label.App.Tweens.CreateSequence().SetId(AnsweredTweenId).SetTarget(Label)
            .Append(Label.FadeTo(0, 0.5f).OnComplete(() => Label.Text = Text("thanks")))
            .Append(Label.FadeTo(1, 0.5f))
            .Append(Label.FadeTo(0, 0.5f).SetDelay(0.5f))
            .OnComplete(completed);
    }

    /// <summary>Hides the text of the question or of the thanks, if it is still visible.</summary>
    public void HideText()
    {
        Label.App.Tweens.Kill(AnsweredTweenId);
        Label.App.Tweens.Kill(TextTweenId);
        if (Label.Object.Active)
            Label.FadeTo(0, 0.2f).SetId(TextTweenId).OnComplete(() => Label.Object.Active = false);
    }
}
