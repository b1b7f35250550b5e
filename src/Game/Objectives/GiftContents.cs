using Morvane.Rules;

namespace Morvane.Game;

/// <summary>What was in a gift: its picture, and below it how many. It rises out of the opened box to where it was placed.</summary>
/// <param name="letters">The number's size.</param>
/// <param name="style">What else is said of its look.</param>
public sealed class GiftContents(float letters, Action<Label>? style = null) : Behaviour
{
    private const float Depth = 130;

    private Image _picture = null!;
    private Label _amount = null!;
    private CanvasGroup _fade = null!, _amountFade = null!;
    private float _top;

    /// <summary>Rewards fly from here.</summary>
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

    /// <summary>Still in the box.</summary>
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
        // Until then the box stands where the number will.
        _amountFade.FadeTo(1, 0.3f).Delay(delay + 0.5f).On(this);
        Rect.MoveAnchoredYTo(_top, 0.8f).Ease(Ease.OutBack).Delay(delay).On(this);
        Rect.ScaleTo(1, 0.7f).Ease(Ease.OutBack).Delay(delay).On(this);
    }
}
