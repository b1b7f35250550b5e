using System.Globalization;
using System.Numerics;

namespace Morvane.Game;

/// <summary>Shows numbers that pop up and fade out.</summary>
public sealed class ScorepopLabelsController : Behaviour
{
    private ScorePopLabelPool _scoreLabelsPool = null!;

    protected override void OnCreated() =>
        _scoreLabelsPool = Object.Add(new ScorePopLabelPool(place => place.Add(new ScorePopLabel(label => _scoreLabelsPool.RecycleObject(label)))));

    /// <param name="position">In world space.</param>
    public void ShowLabel(int amount, Vector2 position) => _scoreLabelsPool.GetObject().Pop(amount, position);
}

/// <summary>Number that pops up and fades out within a second.</summary>
/// <param name="done">Returns the label to the pool.</param>
public sealed class ScorePopLabel(Action<ScorePopLabel> done) : Behaviour
{
    private Label _textLabel = null!;

    protected override void OnCreated()
    {
        _textLabel = Rect.AddLabel("").With(label => (label.Size, label.Weight, label.Color) = (90, Weight.Black, Look.Gold)).Centred();
        _textLabel.Outline = new Outline(Color.White, 8);
    }

    public void Pop(int amount, Vector2 position)
    {
        (_textLabel.Text, Object.Position, Object.LocalScale) = (amount.ToString(CultureInfo.InvariantCulture), position, Vector2.Zero);
        _textLabel.Color = Look.Gold;
        App.Tweens.Sequence().On(this).Append(Object.ScaleTo(1, 0.5f).Ease(Ease.OutBounce)).Append(_textLabel.FadeTo(0, 0.5f)).OnComplete(() => done(this));
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);
}

public sealed class ScorePopLabelPool(Func<SceneObject, ScorePopLabel> template) : GenericPool<ScorePopLabel>(template);
