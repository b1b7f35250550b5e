namespace Morvane.Game;

/// <summary>Panel from which the player can send one of ten emoji. It grows out of the emoji button.</summary>
public sealed class EmojiPanelController(Action<E_Emoji> sendEmoji) : Behaviour
{
    private const float AnimationSeconds = 0.25f;

    private Image _dimmer = null!;
    private UIRect _panel = null!;
    private UIElementHighlighter _highlighter = null!;

    public bool IsOpen => _dimmer.Object.Active;

    protected override void OnCreated()
    {
        _highlighter = Object.Add<UIElementHighlighter>();
        // Cover the whole window, even if it is wider than the page.
        _dimmer = Rect.AddBox(Color.Black.WithAlpha(0)).Fill(new Edges(-3000, -400));
        _dimmer.MakeSilentButton(ClosePanel);
        var plate = Rect.AddPicture(Picture.plate);
        plate.ReceivesInput = true;
        _panel = plate.Rect;
        // The emoji button is below the lower right corner. The panel is scaled around this corner, as if it grew out of the button.
        _panel.Pivot = new(1, 0);
        _panel.Centred(621, 2203, 1195, 530).Pin(Side.Bottom);
        AddEmojiButtons();
        _dimmer.Object.Active = false;
        _panel.Active = false;
    }

    private void AddEmojiButtons()
    {
        const int columns = 5;
        var emojis = Enum.GetValues<E_Emoji>().Where(static emoji => emoji != E_Emoji.none);
        foreach (var (i, emoji) in emojis.Index())
        {
            var column = i % columns;
            var row = i / columns;
            var button = _panel.AddPicture(Picture.card_white).Centred(145 + 226 * column, 138 + 238 * row, 212, 222).Named($"{emoji}");
            button.MakeButton(() => SelectEmoji(emoji));
            button.AddPicture(Picture.Find($"{emoji}")!).Centred(106, 106, 176, 176);
        }
    }

    public void OpenPanel()
    {
        RemoveBackHandlerAndTweens();
        // Let the back key close the panel, not the club's screen.
        App.AddBackHandler(ClosePanel);
        _dimmer.Object.Active = true;
        _panel.Active = true;
        // Draw the panel and the dimmer in front of the screen's top bar.
        _highlighter.HighlightElement(sortingOrder: SortOrders.TopBar + 1);
        _dimmer.FadeTo(0.75f, AnimationSeconds).SetTarget(this);
        _panel.ScaleTo(1, AnimationSeconds).From(0.12f).SetEase(Ease.OutSine).SetTarget(this);
    }

    public void ClosePanel()
    {
        RemoveBackHandlerAndTweens();
        _dimmer.FadeTo(0, AnimationSeconds).SetTarget(this);
        _panel.ScaleTo(0, AnimationSeconds).SetTarget(this).OnComplete(HideImmediately);
    }

    private void SelectEmoji(E_Emoji emoji)
    {
        sendEmoji(emoji);
        ClosePanel();
    }

    private void RemoveBackHandlerAndTweens()
    {
        App.RemoveBackHandler(ClosePanel);
        App.Tweens.Kill(this);
    }

    protected override void OnDisabled()
    {
        RemoveBackHandlerAndTweens();
        HideImmediately();
    }

    private void HideImmediately()
    {
        _dimmer.Object.Active = false;
        _panel.Active = false;
        _highlighter.ResetHighlight();
    }
}
