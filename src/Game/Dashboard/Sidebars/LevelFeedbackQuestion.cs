namespace Morvane.Game;

/// <summary>The question whether the player liked the last level: a text, and below it two buttons for the answer.</summary>
public sealed class LevelFeedbackQuestion
{
    /// <summary>Id of all animations that follow an answer. <see cref="HideText"/> cancels them.</summary>
    public const string AnsweredTweenId = "AfterFeedbackGiven";

    private const string TextTweenId = "FeedbackText";

    private readonly Label _text;
    private readonly Button _thumbsUp, _thumbsDown;

    /// <param name="parent">Row of buttons in the bottom bar.</param>
    /// <param name="answered">Called with true if the player liked the level.</param>
    public LevelFeedbackQuestion(UIRect parent, Action<bool> answered)
    {
        // The text must fit between the buttons on both sides.
        _text = parent.AddLabel("", Theme.StyleText).BalanceLines().Centred(621, 2440, 490, 92)
            .AutoFit(24, 40).Pin(Side.Bottom).Named("FeedbackText");
        _text.Object.Active = false;
        var thumbs = parent.AddRect("Feedback").Centred(621, 2560, 400, 140).Pin(Side.Bottom);
        _thumbsUp = thumbs.AddRoundButton(Picture.thumbs_up, () => answered(true)).Centred(110, 70).Named("ThumbsUp");
        _thumbsDown = thumbs.AddRoundButton(Picture.thumbs_down, () => answered(false)).Centred(290, 70).Named("ThumbsDown");
        Buttons = thumbs.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>The two buttons. Shown and hidden by the bar, like its other buttons.</summary>
    public UIElementAnimation Buttons { get; }

    public Label Label => _text;

    /// <summary>Enables the buttons for the next answer, or disables them.</summary>
    public void SetEnabled(bool isEnabled)
    {
        _thumbsUp.SetLocked(!isEnabled);
        _thumbsDown.SetLocked(!isEnabled);
        // The text may still be the thanks for the previous answer.
        if (isEnabled)
            _text.Text = Text("did_you_like_the_last_level");
    }

    public void ShowText()
    {
        _text.App.Tweens.Kill(TextTweenId);
        _text.Object.Active = true;
        _text.Color = _text.Color.WithAlpha(0);
        _text.FadeTo(1, 0.2f).SetId(TextTweenId);
    }

    /// <summary>Replaces the question with a word of thanks for a moment.</summary>
    public void ThankPlayer(Action completed)
    {
        Buttons.Show(false);
        _text.App.Tweens.Kill(TextTweenId);
        _text.App.Tweens.CreateSequence().SetId(AnsweredTweenId).SetTarget(_text)
            .Append(_text.FadeTo(0, 0.5f).OnComplete(() => _text.Text = Text("thanks")))
            .Append(_text.FadeTo(1, 0.5f))
            .Append(_text.FadeTo(0, 0.5f).SetDelay(0.5f))
            .OnComplete(completed);
    }

    /// <summary>Hides the text of the question or of the thanks, if it is still visible.</summary>
    public void HideText()
    {
        _text.App.Tweens.Kill(AnsweredTweenId);
        _text.App.Tweens.Kill(TextTweenId);
        if (_text.Object.Active)
            _text.FadeTo(0, 0.2f).SetId(TextTweenId).OnComplete(() => _text.Object.Active = false);
    }
}
