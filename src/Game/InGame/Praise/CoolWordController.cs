namespace Morvane.Game;

/// <summary>A word for the second triple while the first still vanishes, once in a level. Players who are cheered for each run don't get it.</summary>
public sealed class CoolWordController : Behaviour
{
    /// <summary>From the middle of the bar towards the board, and how much more while the bar warns there.</summary>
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

    /// <param name="low">The bar warns that it is nearly full.</param>
    public void ShowCoolWord(bool low)
    {
        var way = FromBar + (low ? BehindWarning : 0);
        Rect.AnchoredPosition = new(0, Settings.queueBarOnTop ? -way : way);
        _coolWord.Write(Text("cool_word_capital"));
        // Only in a phone's window there is room between bar and board.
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
