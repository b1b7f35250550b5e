namespace Morvane.Game;

/// <summary>
/// Text input for screens without an input field of their own. A field appears at the lower edge of the window. Enter or the field's button sends
/// the text; Escape or a tap beside the field cancels.
/// </summary>
public sealed class TouchKeyboardController : Behaviour
{
    private const float Height = 212;

    private InputField _keyboard = null!;
    private UIElementAnimation _plate = null!;

    /// <summary>Raised with the text that the player has sent. All listeners are removed when the field closes, even if it was cancelled.</summary>
    public event Action<string>? onTouchKeyboardFinishEdit;

    protected override void OnCreated()
    {
        var plate = Rect.AddPicture(Picture.bottom_bar).At(0, 2688 - Height, 1242, Height).Pin(Side.Bottom);
        _keyboard = plate.AddField("").At(37, 42, 1168, 146);
        // Let the field react to taps on its whole frame. Otherwise they could press buttons behind the frame.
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

    /// <summary>Text typed so far; empty while the field is closed.</summary>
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
