using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Content of a gift: a picture with the amount below. It rises out of the open box to its normal position.</summary>
/// <param name="letters">Font size of the amount.</param>
/// <param name="style">Further styling of the amount.</param>
public sealed class GiftContents(float letters, Action<Label>? style = null) : Behaviour
{
    private const float Depth = 130;

    private Image _picture = null!;
    private Label _amount = null!;
    private CanvasGroup _fade = null!, _amountFade = null!;
    private float _top;

    /// <summary>Start of the flight when the reward flies to the player's balance.</summary>
    public SceneObject Place => _picture.Object;

    protected override void OnCreated()
    {
        _fade = Rect.Add<CanvasGroup>();
        _picture = Rect.AddImage(null).Fill();
        _picture.KeepAspect = true;
        _amount = Rect.AddLabel("", Look.Title).Centred(Rect.Width / 2, Rect.Height + 0.72f * letters, 1000, 1.3f * letters);
        _amount.Size = letters;
        style?.Invoke(_amount);
        _amountFade = _amount.Object.Add<CanvasGroup>();
        _top = Rect.AnchoredPosition.Y;
    }

    /// <summary>Hides the content in the box.</summary>
    public void Hide()
    {
        App.Tweens.Kill(this);
        (_fade.Alpha, Rect.LocalScale, Rect.AnchoredPosition) = (0, new(0.5f), Rect.AnchoredPosition with { Y = _top - Depth });
        _amountFade.Alpha = 0;
    }

    public void Show(E_RewardType reward, int amount)
    {
        _picture.Show(RewardSprites.GetRewardSprite(reward));
        _amount.Text = Rewards.Count(reward, amount);
    }

    public void Rise(float delay = 0)
    {
        _fade.FadeTo(1, 0.8f).Delay(delay).On(this);
        // Show the amount later, because the box is still in its place.
        _amountFade.FadeTo(1, 0.3f).Delay(delay + 0.5f).On(this);
        Rect.MoveAnchoredYTo(_top, 0.8f).Ease(Ease.OutBack).Delay(delay).On(this);
        Rect.ScaleTo(1, 0.7f).Ease(Ease.OutBack).Delay(delay).On(this);
    }
}
