using System.Globalization;
using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows numbers that pop up and fade out. So far, only <see cref="DevTools.EffectsDemo"/> uses it.</summary>
public sealed class ScorepopLabelsController : Behaviour
{
    private ScorePopLabelPool _scoreLabelsPool = null!;

    protected override void OnCreated() => _scoreLabelsPool = Object.Add(new ScorePopLabelPool(CreateLabel));

    private ScorePopLabel CreateLabel(SceneObject place) => place.Add(new ScorePopLabel(returnToPool: label => _scoreLabelsPool.RecycleObject(label)));

    /// <param name="position">In world space.</param>
    public void ShowLabel(int amount, Vector2 position) => _scoreLabelsPool.GetObject().ShowScore(amount, position);
}

/// <summary>Number that pops up and fades out within a second.</summary>
/// <param name="returnToPool">Returns the label to the pool.</param>
public sealed class ScorePopLabel(Action<ScorePopLabel> returnToPool) : Behaviour
{
    private Label _textLabel = null!;

    protected override void OnCreated()
    {
        _textLabel = Rect.AddLabel("").Centred();
        _textLabel.FontSize = 90;
        _textLabel.Weight = FontWeight.Black;
        _textLabel.Outline = new Outline(Color.White, 8);
    }

    public void ShowScore(int amount, Vector2 position)
    {
        _textLabel.Text = amount.ToString(CultureInfo.InvariantCulture);
        Object.Position = position;
        Object.LocalScale = Vector2.Zero;
        _textLabel.Color = Theme.Gold;
        App.Tweens.CreateSequence().SetTarget(this)
            .Append(Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBounce))
            .Append(_textLabel.FadeTo(0, 0.5f))
            .OnComplete(() => returnToPool(this));
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);
}

public sealed class ScorePopLabelPool(Func<SceneObject, ScorePopLabel> factory) : GenericPool<ScorePopLabel>(factory);
