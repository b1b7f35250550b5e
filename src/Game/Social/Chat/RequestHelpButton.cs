namespace Morvane.Game;

public enum RequestHelpButtonMode { Ready, Waiting, Collect, Locked }

/// <summary>Button to ask the club for help, which is possible every four hours.</summary>
public sealed class RequestHelpButton(Action tapped) : Behaviour
{
    private Button _ready = null!, _collect = null!;
    private UIRect _waiting = null!;
    private Label _timeLeft = null!;

    public RequestHelpButtonMode Mode { get; private set; }

    protected override void OnCreated()
    {
        var text = Text("request_help_upper");
        _ready = Rect.AddPebble(Look.Gold, text, tapped, Picture.help_clubmate, 52).Fill().Named("RequestHelp");
        _collect = Rect.AddPebble(Look.Gold, Text("collect_upper_exclamation"), tapped, size: 56).Fill().Named("ShowCollectable");
        var waiting = Rect.AddPicture(Look.Sand.Pebble).Fill();
        waiting.AddLabel(text, Look.Text).AutoFit(26, 42).At(36, 12, 417, 58)
            .With(static label => (label.Weight, label.Color) = (Weight.Black, Color.Hex("#8C7558")));
        _timeLeft = waiting.AddLabel("", Look.Text).AutoFit(26, 40).At(36, 66, 417, 54).With(static label => label.Color = Color.Hex("#8C7558"));
        _waiting = waiting.Rect;
    }

    public void UpdateStatus(RequestHelpButtonMode mode)
    {
        Mode = mode;
        _ready.Object.Active = mode is RequestHelpButtonMode.Ready or RequestHelpButtonMode.Locked;
        _ready.Lock(mode == RequestHelpButtonMode.Locked);
        (_waiting.Active, _collect.Object.Active) = (mode == RequestHelpButtonMode.Waiting, mode == RequestHelpButtonMode.Collect);
    }

    public void UpdateTimeLeft(int seconds) =>
        _timeLeft.Text = Text("wait_request_help_time", ("time_value", Notation.ShortDate(seconds)));
}
