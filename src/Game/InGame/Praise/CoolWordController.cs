using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Praises a player who completes a second triple before the first one has vanished. This praise appears
/// only once per level, and never in the A/B test groups that see the <see cref="ComboDisplayer"/>.
/// </summary>
public sealed class CoolWordController : Behaviour
{
    /// <summary>Distance between the centres of the word of praise and the queue bar.</summary>
    private const float DistanceFromQueueBar = 191;

    /// <summary>Additional distance between the word and the queue bar while the bar shows the warning that only one slot is left.</summary>
    private const float AdditionalDistanceForWarning = 63;

    private const float VisibleDuration = 1, FadeDuration = 0.5f;

    private PaintedWord _coolWord = null!;
    private CanvasGroup _canvasGroup = null!;
    private WordDecorations _decorations = null!;
    private TaskSlot _showTask = null!;

    protected override void OnCreated()
    {
        _showTask = new TaskSlot(App);
        _canvasGroup = Object.Add(new CanvasGroup { Alpha = 0, ReceivesInput = false });
        Object.Add(Layers.InFrontOfTiles);
        _decorations = Rect.AddRect("Company").Centred().Add<WordDecorations>();
        _coolWord = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Good));
    }

    /// <param name="isLowOnSpace">Whether the bar shows the warning that only one slot is left.</param>
    public void ShowCoolWord(bool isLowOnSpace)
    {
        var distance = DistanceFromQueueBar + (isLowOnSpace ? AdditionalDistanceForWarning : 0);
        Rect.AnchoredPosition = new Vector2(0, Settings.queueBarOnTop ? -distance : distance);
        _coolWord.SetText(Text("cool_word_capital"));
        // Only phone-shaped windows have space between the queue bar and the board.
        if (TabletLayout.IsActive(App) && MainGameUIController.Instance is { } gameUI)
        {
            PraisePlacement.Place(Rect, _coolWord, VisibleDuration + FadeDuration);
            Rect.LocalScale /= gameUI.queueBarVisualController.Rect.LocalScale;
        }
        _showTask.Run(C_ShowCoolWord, owner: Object);
    }

    private IEnumerator<Wait> C_ShowCoolWord()
    {
        App.Tweens.Kill(this);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_voice_good);
        _canvasGroup.Alpha = 1;
        _coolWord.Object.ScaleTo(1, 1).From(0).SetEase(Ease.OutElastic).SetTarget(this);
        _decorations.Show(ComboStyle.Good, _coolWord.Size.X);
        yield return Wait.Seconds(VisibleDuration);
        _decorations.FadeOut(FadeDuration);
        _canvasGroup.FadeTo(0, FadeDuration).SetTarget(this);
    }
}
