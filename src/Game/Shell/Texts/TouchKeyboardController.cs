namespace Morvane.Game;

/// <summary>
/// Asks for a text from anywhere, without a field on the screen: a line to write in comes up at the lower edge. Enter or its
/// button sends the text; Escape or a touch beside it gives up.
/// </summary>
public sealed class TouchKeyboardController : Behaviour
{
    private const float Height = 212;

    private InputField _keyboard = null!;
    private UIElementAnimation _plate = null!;

    /// <summary>The player has sent a text. All who listen are forgotten when the line goes, in whatever way.</summary>
    public event Action<string>? onTouchKeyboardFinishEdit;

    protected override void OnCreated()
    {
        var plate = Rect.AddPicture(Picture.bottom_bar).At(0, 2688 - Height, 1242, Height).Pin(Side.Bottom);
        _keyboard = plate.AddField("").At(37, 42, 1168, 146);
        // Below its frame lie other buttons.
        _keyboard.ReachOver(plate).Margin = new Edges(42, 20, 170, 20);
        _keyboard.AddRoundButton(Picture.send_white, () => _keyboard.End(TypingEnd.Done), 56, Look.Jade).Centred(1090, 73);
        _keyboard.TypingEnded += Close;
        _plate = plate.AddAnimation(E_ElementAppearAnimationType.moveFromBottom, movingDistance: Height);
    }

    public void OpenKeyboard(string defaultText = "", int characterLimit = 200)
    {
        (_keyboard.LengthLimit, _keyboard.Text) = (characterLimit, defaultText);
        _plate.Show(true);
        _keyboard.Focus();
    }

    /// <summary>What stands there now; nothing when it is closed.</summary>
    public string GetKeyboardInput() => _keyboard.Typing ? _keyboard.Text : "";

    private void Close(TypingEnd how)
    {
        Log.Debug($"[TouchKeyboardController] [{how}]");
        if (how == TypingEnd.Done)
            onTouchKeyboardFinishEdit?.Invoke(_keyboard.Text);
        onTouchKeyboardFinishEdit = null;
        _plate.Show(false);
    }
}
