namespace Morvane.Game;

/// <summary>Message box with a text and up to two buttons. Opens above all screens.</summary>
public sealed class SimpleDialog : ScreenBase
{
    private const float Height = 580, TextWidth = 780, TextHeight = 190, ButtonWidth = 410, WideButtonMargin = 50;

    private sealed record Asked(Action? Yes, Action? No, Action? Then, DialogRow Row);

    private UIRect _panel = null!, _spinner = null!;
    private Label _message = null!;
    private Button _affirmative = null!, _negative = null!;
    private Asked _asked = null!;

    /// <summary>Raised when a message box has opened or closed.</summary>
    public static Signal Changed { get; } = new();

    /// <summary>The current or last message.</summary>
    public E_SimpleDialogType CurrentDialogType { get; private set; }

    protected override void Build(UIRect page)
    {
        darkUnderlayImage!.OnQuietTap(DarkUnderlayBackgroundButton);
        _panel = page.AddPicture(Picture.plate).Sized(1000, Height).Centred().Rect;
        var well = _panel.AddWell("").At(36, 36, 928, 282).Pin(Side.All);
        _message = well.AddLabel("", Words).Centred(464, 149, TextWidth).Pin(Side.Middle);
        _panel.AddRound(Picture.lotus, 66).Centred(500, 0).Pin(Side.Top);

        var buttons = _panel.AddRow(spacing: 40).At(36, 352, 928, 162).Pin(Side.Bottom);
        _negative = buttons.AddPebble(Look.Lavender, "", () => Answer(_asked.No)).Sized(ButtonWidth, 162).Named("No");
        _affirmative = buttons.AddPebble(Look.Jade, "", Agree).Sized(ButtonWidth, 162).Named("Yes");
        _spinner = buttons.AddPicture(Picture.spinner).Sized(100, 100).Rect;
        _spinner.Add<LoadingIconRotation>();
    }

    private static void Words(Label label) => (label.Size, label.LineSpacing, label.Color) = (50, 1.12f, Color.White);

    /// <summary>Sets the message. Can also be called while another message is shown.</summary>
    /// <param name="p_affirmativeButtonEvent">Called when the player presses "yes" or the only button, before the box closes.</param>
    /// <param name="p_negativeButtonEvent">Called when the player presses "no", before the box closes.</param>
    public void SetSimpleDialog(E_SimpleDialogType p_dialogType, Action? p_affirmativeButtonEvent = null, Action? p_negativeButtonEvent = null)
    {
        CurrentDialogType = p_dialogType;
        var row = DialogTable.Of(p_dialogType);
        _message.Text = DialogTable.TextOf(p_dialogType);
        Write(_affirmative, row.Yes);
        Write(_negative, row.No);
        _spinner.Active = row.Yes is null;
        AdjustVerticalSize();

        _asked = new Asked(p_affirmativeButtonEvent, p_negativeButtonEvent, row.Appears?.Invoke(), row);
    }

    private static void Write(Button button, string? key)
    {
        button.Object.Active = key is not null;
        button.Label!.Text = key is null ? "" : Text(key);
    }

    /// <summary>Makes the box higher for long messages, and the buttons wider for long words.</summary>
    private void AdjustVerticalSize()
    {
        _panel.Height = Height + MathF.Max(_message.Balance(TextWidth).Measure().Y - TextHeight, 0);
        foreach (var button in new[] { _affirmative, _negative })
        {
            var width = button.Label!.Measure().X;
            button.Rect.Width = width > ButtonWidth ? width + WideButtonMargin : ButtonWidth;
        }
    }

    /// <summary>Answers with "yes", or presses the only button.</summary>
    public void Agree() => Answer(_asked.Yes, _asked.Then);

    /// <summary>Answers with "no". Only closes the box if it has no such button.</summary>
    public void Decline() => Answer(_asked.No);

    private void Answer(Action? answer, Action? then = null)
    {
        if (!isScreenOpen)
            return;
        var asked = _asked;
        answer?.Invoke();
        // The callback may have set another message, which has to stay open.
        if (_asked == asked)
            CloseSimpleDialog();
        then?.Invoke();
    }

    public override void ShowScreen(bool open)
    {
        base.ShowScreen(open);
        Changed.Raise();
    }

    public void CloseSimpleDialog()
    {
        Log.Debug("[SimpleDialog] Closing Screen");
        ShowScreen(false);
    }

    /// <summary>Called when the player taps outside of the box.</summary>
    private void DarkUnderlayBackgroundButton()
    {
        if (_asked.Row.TapCloses)
            Answer(null, _asked.Row.TapGoesOn ? _asked.Then : null);
    }

    public override void CloseScreen() => CloseSimpleDialog();
}
