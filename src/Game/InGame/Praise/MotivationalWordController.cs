using System.Numerics;

namespace Morvane.Game;

/// <summary>Word of praise that can appear anywhere: two stars move in from the sides of the window, and the word grows where they meet.</summary>
public sealed class MotivationalWordController : Behaviour
{
    private const float Sweep = 0.25f, Shows = 1;

    private readonly List<Image> _stars = [];
    private PaintedWord _coolLabel = null!;
    private Image _sunray = null!;
    private Particles _explotionParticles = null!;
    private CanvasGroup _fade = null!;
    private TaskSlot _showing = null!;

    protected override void OnCreated()
    {
        _showing = new TaskSlot(App);
        _fade = Object.Add(new CanvasGroup { Alpha = 0, TakesTouch = false });
        _sunray = Rect.AddPicture(Picture.praise_rays).Sized(1100, 1100).Centred();
        foreach (var side in (float[])[-1, 1])
        {
            _stars.Add(Rect.AddPicture(Picture.star_trail).Centred());
            _stars[^1].Object.LocalScale = new Vector2(-side, 1);
        }
        _explotionParticles = Rect.AddRect("Sparks").Centred().Add(new Particles { Emission = Emissions.ClearSparks });
        _coolLabel = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Excellent));
    }

    /// <param name="position">In world space.</param>
    public void ShowMotivationalWord(Vector2 position)
    {
        Object.Position = position;
        _showing.Run(C_CoolAnimation, bound: Object);
    }

    private IEnumerator<Wait> C_CoolAnimation()
    {
        App.Tweens.Kill(this);
        _coolLabel.Write(Text("motivational_word_capital"));
        _coolLabel.Object.LocalScale = _sunray.Object.LocalScale = Vector2.Zero;
        _fade.Alpha = 1;
        foreach (var (i, star) in _stars.Index())
        {
            star.Object.Active = true;
            star.Rect.LocalPosition = new Vector2((i == 0 ? -1 : 1) * App.Camera.CanvasSize.X / 2, 0);
            star.Object.MoveXTo(0, Sweep).Ease(Ease.OutExpo).On(this);
        }
        yield return Wait.Seconds(Sweep);
        _stars.ForEach(static star => star.Object.Active = false);
        _explotionParticles.Play();
        _coolLabel.Object.ScaleTo(1, Shows).Ease(Ease.OutElastic).On(this);
        App.Tweens.Sequence().On(this).Append(_sunray.Object.ScaleTo(1, 0.2f)).Append(_sunray.Object.ScaleTo(0, 0.8f));
        yield return Wait.Seconds(Shows);
        _fade.FadeTo(0, Shows).On(this);
    }
}
