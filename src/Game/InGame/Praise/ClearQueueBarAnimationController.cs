using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises the player for emptying a queue that held tiles of at least three types. Two stars move in from the ends of the queue
/// bar, and a word appears where they meet. The animation is in front of the bar's slots, but behind its tiles.
/// </summary>
public sealed class ClearQueueBarAnimationController : Behaviour
{
    private const float SweepDuration = 0.6f, VisibleDuration = 1, StarStartX = QueueBarVisualController.Width / 2 - 90;

    private CollidingStars _stars = null!;
    private PaintedWord _clearLabelText = null!;
    private Image _sunraySprite = null!, _flash = null!;
    private CanvasGroup _canvasGroup = null!;
    private TaskSlot _showTask = null!;

    /// <summary>Raised when the animation begins.</summary>
    public event Action? OnClearQueueAnimationTriggered;

    protected override void OnCreated()
    {
        _showTask = new TaskSlot(App);
        _canvasGroup = Object.Add(new CanvasGroup { ReceivesInput = false });
        Object.Add(Layers.BehindTilesInBar);
        var rays = Rect.AddRect("Rays").Centred();
        rays.Add(Layers.BehindAllTiles);
        _sunraySprite = rays.AddPicture(Picture.praise_rays).Sized(900, 900).Centred();
        _flash = Rect.AddPicture(Picture.glow).Sized(460, 190).Centred();
        _stars = new CollidingStars(Rect);
        _clearLabelText = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Clear, maxWidth: 1000));
        _canvasGroup.Alpha = 0;
    }

    public void ShowClearWord() => _showTask.Run(C_ClearWordAnimation, owner: Object);

    private IEnumerator<Wait> C_ClearWordAnimation()
    {
        App.Tweens.Kill(this);
        OnClearQueueAnimationTriggered?.Invoke();
        _clearLabelText.SetText(Text("clear_word_capital"));
        _clearLabelText.Object.LocalScale = Vector2.Zero;
        _sunraySprite.Object.LocalScale = Vector2.Zero;
        _flash.Object.LocalScale = Vector2.Zero;
        _canvasGroup.Alpha = 1;
        yield return Wait.For(_stars.C_Collide(StarStartX, SweepDuration, Ease.InOutSine, fadeInSeconds: 0.1f));
        _flash.Object.ScaleTo(1, 0.12f).SetTarget(this);
        _flash.FadeTo(0, 0.5f).From(1).SetTarget(this);
        _clearLabelText.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetTarget(this);
        _sunraySprite.Object.ScaleTo(1, 0.2f).SetTarget(this);
        _sunraySprite.FadeTo(0, 0.8f).From(0.8f).SetDelay(0.2f).SetTarget(this);
        yield return Wait.Seconds(VisibleDuration);
        _canvasGroup.FadeTo(0, 0.25f).SetTarget(this);
    }
}
