using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Shows a word of praise anywhere on the screen. Two stars move in from the sides of the window, and the word grows where they meet.
/// So far, only <see cref="DevTools.EffectsDemo"/> uses it.
/// </summary>
public sealed class MotivationalWordController : Behaviour
{
    private const float SweepDuration = 0.25f, ShowDuration = 1;

    private CollidingStars _stars = null!;
    private PaintedWord _coolLabel = null!;
    private Image _sunray = null!;
    private CanvasGroup _canvasGroup = null!;
    private TaskSlot _showTask = null!;

    protected override void OnCreated()
    {
        _showTask = new TaskSlot(App);
        _canvasGroup = Object.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
        _sunray = Rect.AddPicture(Picture.praise_rays).Sized(1100, 1100).Centred();
        _stars = new CollidingStars(Rect);
        _coolLabel = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Excellent));
    }

    /// <param name="position">In world space.</param>
    public void ShowMotivationalWord(Vector2 position)
    {
        Object.Position = position;
        _showTask.Run(C_CoolAnimation, owner: Object);
    }

    private IEnumerator<Wait> C_CoolAnimation()
    {
        App.Tweens.Kill(this);
        _coolLabel.SetText(Text("motivational_word_capital"));
        _coolLabel.Object.LocalScale = Vector2.Zero;
        _sunray.Object.LocalScale = Vector2.Zero;
        _canvasGroup.Alpha = 1;
        yield return Wait.For(_stars.C_Collide(startDistance: App.Camera.CanvasSize.X / 2, SweepDuration, Ease.OutExpo));
        _coolLabel.Object.ScaleTo(1, ShowDuration).SetEase(Ease.OutElastic).SetTarget(this);
        App.Tweens.CreateSequence().SetTarget(this).Append(_sunray.Object.ScaleTo(1, 0.2f)).Append(_sunray.Object.ScaleTo(0, 0.8f));
        yield return Wait.Seconds(ShowDuration);
        _canvasGroup.FadeTo(0, ShowDuration).SetTarget(this);
    }
}
