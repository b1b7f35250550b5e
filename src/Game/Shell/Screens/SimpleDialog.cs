namespace Morvane.Game;

/// <summary>Message box with a text and up to two buttons. Opens above all screens.</summary>
public sealed class SimpleDialog : ScreenBase
{
    private const float Height = 580, TextWidth = 780, TextHeight = 190, ButtonWidth = 410, WideButtonMargin = 50;

    private sealed record DialogRequest(Action? OnYes, Action? OnNo, Action? FollowUpAction, DialogRow Row);

    private UIRect _panel = null!, _spinner = null!;
    private Label _message = null!;
    private Button _affirmativeButton = null!, _negativeButton = null!;
    private DialogRequest _request = null!;

    /// <summary>Raised when a message box has opened or closed.</summary>
    public static Signal VisibilityChanged { get; } = new();

    /// <summary>Type of the open message, or of the last message if none is open.</summary>
    public E_SimpleDialogType CurrentDialogType { get; private set; }

    protected override void Build(UIRect page)
    {
        darkUnderlayImage!.MakeSilentButton(DarkUnderlayBackgroundButton);
        _panel = page.AddPicture(Picture.plate).Sized(1000, Height).Centred().Rect;
        var messagePanel = _panel.AddDarkTextPanel("").At(36, 36, 928, 282).Pin(Side.All);
        _message = messagePanel.AddLabel("", StyleMessage).Centred(464, 149, TextWidth).Pin(Side.Middle);
        _panel.AddRoundIcon(Picture.lotus, 66).Centred(500, 0).Pin(Side.Top);

        var buttons = _panel.AddRow(spacing: 40).At(36, 352, 928, 162).Pin(Side.Bottom);
        _negativeButton = buttons.AddButton(Theme.Lavender, "", () => Answer(_request.OnNo)).Sized(ButtonWidth, 162).Named("No");
        _affirmativeButton = buttons.AddButton(Theme.Jade, "", Confirm).Sized(ButtonWidth, 162).Named("Yes");
        _spinner = buttons.AddPicture(Picture.spinner).Sized(100, 100).Rect;
        _spinner.Add<LoadingIconRotation>();
    }

    private static void StyleMessage(Label label)
    {
        label.FontSize = 50;
        label.LineSpacing = 1.12f;
        label.Color = Color.White;
    }

    /// <summary>Sets the message. Can also be called while another message is shown.</summary>
    /// <param name="p_affirmativeButtonEvent">Called when the player presses "yes" or the only button, before the box closes.</param>
    /// <param name="p_negativeButtonEvent">Called when the player presses "no", before the box closes.</param>
    public void SetSimpleDialog(E_SimpleDialogType p_dialogType, Action? p_affirmativeButtonEvent = null, Action? p_negativeButtonEvent = null)
    {
        CurrentDialogType = p_dialogType;
        var row = DialogTable.GetRow(p_dialogType);
        _message.Text = DialogTable.GetText(p_dialogType);
        SetButtonText(_affirmativeButton, row.YesTextKey);
        SetButtonText(_negativeButton, row.NoTextKey);
        _spinner.Active = row.YesTextKey is null;
        AdjustVerticalSize();

        _request = new DialogRequest(p_affirmativeButtonEvent, p_negativeButtonEvent, row.CreateFollowUpAction?.Invoke(), row);
    }

    private static void SetButtonText(Button button, string? key)
    {
        button.Object.Active = key is not null;
        button.Label!.Text = key is null ? "" : Text(key);
    }

    /// <summary>Makes the box taller for long messages, and the buttons wider for long words.</summary>
    private void AdjustVerticalSize()
    {
        var neededTextHeight = _message.WrapEvenly(TextWidth).Measure().Y;
        _panel.Height = Height + MathF.Max(neededTextHeight - TextHeight, 0);
        foreach (var button in new[] { _affirmativeButton, _negativeButton })
        {
            var width = button.Label!.Measure().X;
            button.Rect.Width = width > ButtonWidth ? width + WideButtonMargin : ButtonWidth;
        }
    }

    /// <summary>Answers with "yes", or presses the only button.</summary>
    public void Confirm() => Answer(_request.OnYes, _request.FollowUpAction);

    /// <summary>Answers with "no". If the box has no such button, just closes it.</summary>
    public void Decline() => Answer(_request.OnNo);

    private void Answer(Action? beforeClosing, Action? afterClosing = null)
    {
        if (!isScreenOpen)
            return;
        var request = _request;
        beforeClosing?.Invoke();
        // The callback may have set another message, which has to stay open. Compare references, because the new message may be equal to the old one.
        if (ReferenceEquals(_request, request))
            CloseSimpleDialog();
        afterClosing?.Invoke();
    }

    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(Decline);
        // The back key closes the dialog of the PopUpsManager. While the game loads, there is no such manager, so the dialog handles the key itself.
        if (open && PopUpsManager.Instance is null)
            App.AddBackHandler(Decline);
        base.ShowScreen(open);
        VisibilityChanged.Raise();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.RemoveBackHandler(Decline);
    }

    public void CloseSimpleDialog()
    {
        Log.Debug("[SimpleDialog] Closing Screen");
        ShowScreen(false);
    }

    /// <summary>Called when the player taps outside of the box.</summary>
    private void DarkUnderlayBackgroundButton()
    {
        if (!_request.Row.ClosesOnOutsideTap)
            return;
        var followUpAction = _request.Row.OutsideTapRunsFollowUpAction ? _request.FollowUpAction : null;
        Answer(beforeClosing: null, followUpAction);
    }

    public override void CloseScreen() => CloseSimpleDialog();
}
