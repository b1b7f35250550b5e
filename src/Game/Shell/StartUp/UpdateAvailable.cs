namespace Morvane.Game;

/// <summary>
/// Tells the player that there is a newer version of the game. If the server requires that version, this window can't be closed while the game
/// loads.
/// </summary>
public sealed class UpdateAvailable : ScreenBase
{
    private Button _closeButton = null!, _underlayButton = null!;
    private Label _text = null!;
    private Action? _customCallback;

    protected override void Build(UIRect page)
    {
        _underlayButton = darkUnderlayImage!.OnQuietTap(CloseScreen);
        var window = page.AddWindow(Text("update_available_upper"), 1030, 1240);
        _closeButton = page.AddClose(CloseScreen).Centred(1102, 788).Pin(Side.Middle);
        var stage = window.AddStage(Color.Hex("#7FC6E6"), Color.Hex("#CFEBDD")).At(44, 44, 942, 640);
        stage.AddPicture(Picture.logo_stones, 780).Centred(471, 330);
        stage.AddRound(Picture.upgrade_white, 76, Look.Jade).Centred(664, 482);
        _text = window.AddLabel("", Look.Text).With(label => label.Size = 54).Centred(515, 801);
        window.AddPebble(Look.Jade, Text("update_now_upper"), UpdateNowButton, size: 84).At(135, 978, 760, 196);
    }

    /// <param name="action">Called when the player closes the window.</param>
    public void ShowScreen(bool show, E_UpdateType type, Action? action)
    {
        ShowScreen(show);
        _customCallback = action;
        if (show)
            SetPopupSetup(type);
        if (show && type != E_UpdateType.Forced)
            App.TakeBack(CloseScreen);
    }

    public override void ShowScreen(bool open)
    {
        App.LeaveBack(CloseScreen);
        base.ShowScreen(open);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.LeaveBack(CloseScreen);
    }

    private void SetPopupSetup(E_UpdateType type)
    {
        var forced = type == E_UpdateType.Forced;
        _closeButton.Object.Active = !forced;
        _underlayButton.Lock(forced);
        _text.Text = Text(forced ? "update_required_desc" : "update_available_desc");
        _text.Balance(880);
    }

    public override void CloseScreen()
    {
        _customCallback?.Invoke();
        ShowScreen(false);
        _customCallback = null;
    }

    private void UpdateNowButton() => WebPages.Open("update", MorvaneGame.Settings.StorePage);
}
