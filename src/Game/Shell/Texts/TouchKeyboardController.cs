namespace Morvane.Game;

/// <summary>
/// Input field at the lower edge of the window, for screens without a field of their own. Enter or the button in the field sends the text. Escape or a
/// tap outside the field cancels.
/// </summary>
public sealed class TouchKeyboardController : Behaviour
{
    private const float Height = 212;

    private InputField _inputField = null!;
    private UIElementAnimation _panelAnimation = null!;

    public bool IsOpen => _inputField.IsTyping;

    /// <summary>Raised with the text that the player has sent. All listeners are removed when the field closes.</summary>
    public event Action<string>? onTouchKeyboardFinishEdit;

    protected override void OnCreated()
    {
        var plate = Rect.AddPicture(Picture.bottom_bar).At(0, 2688 - Height, 1242, Height).Pin(Side.Bottom);
        _inputField = plate.AddInputField("").At(37, 42, 1168, 146);
        // Make the field react to taps anywhere on its frame. Otherwise they could press buttons behind the frame.
        _inputField.ExtendTapArea(plate).Padding = new Edges(42, 20, 170, 20);
        _inputField.AddRoundButton(Picture.send_white, () => _inputField.EndTyping(TypingEndReason.Done), 56, Theme.Jade).Centred(1090, 73);
        _inputField.TypingEnded += Close;
        _panelAnimation = plate.AddAnimation(E_ElementAppearAnimationType.moveFromBottom, movingDistance: Height);
    }

    /// <summary>
    /// Hides the field at once if its page closes. That stops the animation, so the field would otherwise still cover the buttons on the next visit, and
    /// nobody would receive a text that is sent from there.
    /// </summary>
    protected override void OnDisabled() => _panelAnimation.SetToHiddenState();

    public void OpenKeyboard(string defaultText = "", int characterLimit = 200)
    {
        _inputField.MaxLength = characterLimit;
        _inputField.Text = defaultText;
        _panelAnimation.Show(true);
        _inputField.Focus();
    }

    /// <summary>Returns the text typed so far. Empty while the field is closed.</summary>
    public string GetKeyboardInput() => _inputField.IsTyping ? _inputField.Text : "";

    private void Close(TypingEndReason reason)
    {
        Log.Debug($"[TouchKeyboardController] [{reason}]");
        if (reason == TypingEndReason.Done)
            onTouchKeyboardFinishEdit?.Invoke(_inputField.Text);
        onTouchKeyboardFinishEdit = null;
        _panelAnimation.Show(false);
    }
}
