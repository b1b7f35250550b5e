using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Content of a gift, which rises out of the open box: a picture of the reward with the amount below it.</summary>
/// <param name="fontSize">Font size of the amount.</param>
/// <param name="style">Changes the style of the amount.</param>
public sealed class GiftContents(float fontSize, Action<Label>? style = null) : Behaviour
{
    private const float HiddenOffset = 130;

    private Image _picture = null!;
    private Label _amountLabel = null!;
    private CanvasGroup _canvasGroup = null!, _amountGroup = null!;

    /// <summary>Vertical position after the content has risen out of the box.</summary>
    private float _finalY;

    /// <summary>The reward's picture. Rewards fly from here to the player's balance.</summary>
    public SceneObject PictureObject => _picture.Object;

    protected override void OnCreated()
    {
        _canvasGroup = Rect.Add<CanvasGroup>();
        _picture = Rect.AddImage(null).Fill();
        _picture.KeepsAspectRatio = true;
        _amountLabel = Rect.AddLabel("", Theme.StyleTitle).Centred(Rect.Width / 2, Rect.Height + 0.72f * fontSize, 1000, 1.3f * fontSize);
        _amountLabel.FontSize = fontSize;
        style?.Invoke(_amountLabel);
        _amountGroup = _amountLabel.Object.Add<CanvasGroup>();
        _finalY = Rect.AnchoredPosition.Y;
    }

    /// <summary>Hides the content, and moves it back to its start position inside the box.</summary>
    public void Hide()
    {
        App.Tweens.Kill(this);
        _canvasGroup.Alpha = 0;
        Rect.LocalScale = new(0.5f);
        Rect.AnchoredPosition = Rect.AnchoredPosition with { Y = _finalY - HiddenOffset };
        _amountGroup.Alpha = 0;
    }

    /// <summary>Sets the picture and the amount, but doesn't change whether they are visible.</summary>
    public void Show(E_RewardType reward, int amount)
    {
        _picture.Show(RewardSprites.GetRewardSprite(reward));
        _amountLabel.Text = Rewards.FormatAmount(reward, amount);
    }

    public void Rise()
    {
        _canvasGroup.FadeTo(1, 0.8f).SetTarget(this);
        Rect.MoveAnchoredYTo(_finalY, 0.8f).SetEase(Ease.OutBack).SetTarget(this);
        Rect.ScaleTo(1, 0.7f).SetEase(Ease.OutBack).SetTarget(this);
        // Show the amount later, because the box still covers its place.
        _amountGroup.FadeTo(1, 0.3f).SetDelay(0.5f).SetTarget(this);
    }
}
