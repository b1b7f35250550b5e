namespace Morvane.Game;

public enum RequestHelpButtonMode
{
    /// <summary>The player can ask for help.</summary>
    Ready,

    /// <summary>The player has recently asked for help. The button shows the time until they can ask again.</summary>
    Waiting,

    /// <summary>Enough members have helped. The button scrolls to the request, where the player can collect the reward.</summary>
    Collect,

    /// <summary>The time until the next request isn't known yet.</summary>
    Locked,
}

/// <summary>Button to ask the club for help, which is possible every four hours.</summary>
public sealed class RequestHelpButton(Action tapped) : Behaviour
{
    private Button _requestButton = null!, _collectButton = null!;
    private UIRect _waitingView = null!;
    private Label _timeLeftLabel = null!;

    public RequestHelpButtonMode Mode { get; private set; }

    protected override void OnCreated()
    {
        var text = Text("request_help_upper");
        _requestButton = Rect.AddButton(Theme.Gold, text, tapped, Picture.help_clubmate, 52).Fill().Named("RequestHelp");
        _collectButton = Rect.AddButton(Theme.Gold, Text("collect_upper_exclamation"), tapped, fontSize: 56).Fill().Named("ShowCollectable");
        AddWaitingView(text);
    }

    private void AddWaitingView(string text)
    {
        var textColor = Color.FromHex("#8C7558");
        _waitingView = Rect.AddPicture(Theme.Sand.ButtonPicture).Fill().Rect;
        var caption = _waitingView.AddLabel(text, Theme.StyleText).AutoFit(26, 42).At(36, 12, 417, 58);
        caption.Weight = FontWeight.Black;
        caption.Color = textColor;
        _timeLeftLabel = _waitingView.AddLabel("", Theme.StyleText).AutoFit(26, 40).At(36, 66, 417, 54);
        _timeLeftLabel.Color = textColor;
    }

    public void UpdateStatus(RequestHelpButtonMode mode)
    {
        Mode = mode;
        _requestButton.Object.Active = mode is RequestHelpButtonMode.Ready or RequestHelpButtonMode.Locked;
        _requestButton.SetLocked(mode == RequestHelpButtonMode.Locked);
        _waitingView.Active = mode == RequestHelpButtonMode.Waiting;
        _collectButton.Object.Active = mode == RequestHelpButtonMode.Collect;
    }

    public void UpdateTimeLeft(int seconds) =>
        _timeLeftLabel.Text = Text("wait_request_help_time", ("time_value", Notation.ShortDate(seconds)));
}
