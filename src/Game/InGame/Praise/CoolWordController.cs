namespace Morvane.Game;

/// <summary>
/// Praises a player who completes a second triple while the first is still vanishing.
/// Appears once per level, and not for players whom <see cref="ComboDisplayer"/> praises.
/// </summary>
public sealed class CoolWordController : Behaviour
{
    /// <summary>
    /// Distance of the word from the centre of the queue bar, and additional distance while the bar warns that only one slot is left.
    /// </summary>
    private const float FromBar = 191, BehindWarning = 63;

    private const float Stays = 1, Fades = 0.5f;

    private PaintedWord _coolWord = null!;
    private CanvasGroup _fade = null!;
    private Company _glow = null!;
    private TaskSlot _showing = null!;

    protected override void OnCreated()
    {
        _showing = new TaskSlot(App);
        _fade = Object.Add(new CanvasGroup { Alpha = 0, TakesTouch = false });
        Object.Add(Layers.InFrontOfStones);
        _glow = Rect.AddRect("Company").Centred().Add<Company>();
        _coolWord = Rect.AddRect("Word").Add(new PaintedWord(ComboStyle.Good));
    }

    /// <param name="low">Whether the bar warns that it is nearly full.</param>
    public void ShowCoolWord(bool low)
    {
        var way = FromBar + (low ? BehindWarning : 0);
        Rect.AnchoredPosition = new(0, Settings.queueBarOnTop ? -way : way);
        _coolWord.Write(Text("cool_word_capital"));
        // Only phone-shaped windows have space between the queue bar and the board.
        if (MainGameUIController.Instance is { IsTablet: true } level)
        {
            ComboDisplayer.TakePlace(Rect, _coolWord, Stays + Fades);
            Rect.LocalScale /= level.queueBarVisualController.Rect.LocalScale;
        }
        _showing.Run(C_ShowCoolWord, bound: Object);
    }

    private IEnumerator<Wait> C_ShowCoolWord()
    {
        App.Tweens.Kill(this);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_voice_good);
        _fade.Alpha = 1;
        _coolWord.Object.ScaleTo(1, 1).From(0).Ease(Ease.OutElastic).On(this);
        _glow.Come(ComboStyle.Good, _coolWord.Size.X);
        yield return Wait.Seconds(Stays);
        _glow.Go(Fades);
        _fade.FadeTo(0, Fades).On(this);
    }
}
