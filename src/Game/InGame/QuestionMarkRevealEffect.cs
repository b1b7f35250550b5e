using System.Numerics;

namespace Morvane.Game;

/// <summary>Question mark that grows and fades when a picked tile shows its icon instead of a question mark.</summary>
public sealed class QuestionMarkRevealEffect : Behaviour
{
    private static readonly Color _hiddenColor = Color.White.WithAlpha(0), _maxShownColor = Color.White.WithAlpha(0.75f);
    private SpriteView _questionMarkIcon = null!;

    protected override void OnCreated() => _questionMarkIcon = Object.Add(new SpriteView { Color = _hiddenColor });

    public void Animate()
    {
        App.Tweens.Kill(Object);
        App.Tweens.Kill(_questionMarkIcon);
        _questionMarkIcon.Sprite = StonesLocaldatabase.GetQuestionMarkIcon() ?? StonesLocaldatabase.GetQuestionMarkTileSprite();
        _questionMarkIcon.Color = _hiddenColor;
        Object.LocalScale = Vector2.Zero;
        Object.ScaleTo(1.325f, 0.5f).SetEase(Ease.OutCubic);
        App.Tweens.CreateSequence().Append(_questionMarkIcon.ColorTo(_maxShownColor, 0.2f)).Append(_questionMarkIcon.ColorTo(_hiddenColor, 0.3f));
    }
}

public sealed class QuestionMarkRevealVFXPool(Func<SceneObject, QuestionMarkRevealEffect> factory) : GenericPool<QuestionMarkRevealEffect>(factory);
