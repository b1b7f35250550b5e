namespace Morvane.Game;

/// <summary>
/// Tells the player that a newer version of the game is available. If the server requires the update, the player can't close
/// the window on the loading screen. After that, the window can always be closed, because offline features stay available.
/// </summary>
public sealed class UpdateAvailable : ScreenBase
{
    private Button _closeButton = null!, _underlayButton = null!;
    private Label _text = null!;
    private Action? _customCallback;

    protected override void Build(UIRect page)
    {
        _underlayButton = darkUnderlayImage!.MakeSilentButton(CloseScreen);
        var window = page.AddWindow(Text("update_available_upper"), 1030, 1240);
        _closeButton = page.AddCloseButton(CloseScreen).Centred(1102, 788).Pin(Side.Middle);
        var stage = window.AddSunburstPanel(Color.FromHex("#7FC6E6"), Color.FromHex("#CFEBDD")).At(44, 44, 942, 640);
        stage.AddPicture(Picture.logo_stones, 780).Centred(471, 330);
        stage.AddRoundIcon(Picture.upgrade_white, 76, Theme.Jade).Centred(664, 482);
        _text = window.AddLabel("", Theme.StyleText).With(label => label.FontSize = 54).Centred(515, 801);
        window.AddButton(Theme.Jade, Text("update_now_upper"), UpdateNowButton, fontSize: 84).At(135, 978, 760, 196);
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.RemoveBackHandler(CloseScreen);
    }

    /// <param name="onClosed">Called when the player closes the window.</param>
    public void ShowScreen(bool show, E_UpdateType type, Action? onClosed)
    {
        ShowScreen(show);
        _customCallback = onClosed;
        if (!show)
            return;
        SetPopupSetup(type);
        if (type != E_UpdateType.Forced)
            App.AddBackHandler(CloseScreen);
    }

    private void SetPopupSetup(E_UpdateType type)
    {
        var isForced = type == E_UpdateType.Forced;
        _closeButton.Object.Active = !isForced;
        _underlayButton.SetLocked(isForced);
        _text.Text = Text(isForced ? "update_required_desc" : "update_available_desc");
        _text.WrapEvenly(880);
    }

    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(CloseScreen);
        base.ShowScreen(open);
    }

    public override void CloseScreen()
    {
        _customCallback?.Invoke();
        ShowScreen(false);
        _customCallback = null;
    }

    private void UpdateNowButton() => WebPages.Open("update", MorvaneGame.Settings.StorePage);
}
