using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises the player for emptying a well-filled queue: two stars move in from the ends of the queue bar,
/// and a word appears where they meet. The animation is in front of the slots, but behind arriving tiles.
/// </summary>
public sealed class ClearQueueBarAnimationController : Behaviour
{
    private const float Sweep = 0.6f, Stays = 1, Edge = QueueBarVisualController.Width / 2 - 90;

    private readonly List<Image> _stars = [];
    private PaintedWord _clearLabelText = null!;
    private Image _sunraySprite = null!, _flash = null!;
    private Particles _explotion = null!;
    private CanvasGroup _fade = null!;
    private TaskSlot _showing = null!;

    /// <summary>Raised when the animation begins.</summary>
    public event Action? OnClearQueueAnimationTriggered;

    protected override void OnCreated()
    {
        _showing = new TaskSlot(App);
        _fade = Object.Add(new CanvasGroup { TakesTouch = false });
        Object.Add(Layers.BehindTilesInBar);
        var behind = Rect.AddRect("Rays").Centred();
        behind.Add(Layers.BehindStones);
        _sunraySprite = behind.AddPicture(Picture.praise_rays).Sized(900, 900).Centred();
        _flash = Rect.AddPicture(Picture.glow).Sized(460, 190).Centred();
        foreach (var side in (float[])[-1, 1])
        {
            var star = Rect.AddPicture(Picture.star_trail).Centred();
            star.Object.LocalScale = new Vector2(-side, 1);
            _stars.Add(star);
        }
        _explotion = Rect.AddRect("Sparks").Centred().Add(new Particles { Emission = Emissions.ClearSparks });
        _clearLabelText = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Clear, widest: 1000));
        _fade.Alpha = 0;
    }

    public void ShowClearWord() => _showing.Run(C_ClearWordAnimation, bound: Object);

    private IEnumerator<Wait> C_ClearWordAnimation()
    {
        App.Tweens.Kill(this);
        OnClearQueueAnimationTriggered?.Invoke();
        _clearLabelText.Write(Text("clear_word_capital"));
        _clearLabelText.Object.LocalScale = _sunraySprite.Object.LocalScale = _flash.Object.LocalScale = Vector2.Zero;
        _fade.Alpha = 1;
        foreach (var (i, star) in _stars.Index())
        {
            star.Object.Active = true;
            star.Rect.LocalPosition = new Vector2(i == 0 ? -Edge : Edge, 0);
            star.Object.MoveXTo(0, Sweep).Ease(Ease.InOutSine).On(this);
            star.FadeTo(1, 0.1f).From(0).On(this);
        }
        yield return Wait.Seconds(Sweep);
        _stars.ForEach(static star => star.Object.Active = false);
        _explotion.Play();
        _flash.Object.ScaleTo(1, 0.12f).On(this);
        _flash.FadeTo(0, 0.5f).From(1).On(this);
        _clearLabelText.Object.ScaleTo(1, 0.5f).Ease(Ease.OutBack).On(this);
        _sunraySprite.Object.ScaleTo(1, 0.2f).On(this);
        _sunraySprite.FadeTo(0, 0.8f).From(0.8f).Delay(0.2f).On(this);
        yield return Wait.Seconds(Stays);
        _fade.FadeTo(0, 0.25f).On(this);
    }
}
