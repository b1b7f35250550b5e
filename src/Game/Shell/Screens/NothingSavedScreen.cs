namespace Morvane.Game;

/// <summary>Tells the player why nothing can be saved, and updates the text if saving works again.</summary>
public sealed class NothingSavedScreen : ScreenBase
{
    private Label _reasonLabel = null!;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().Sized(1030, 1010).Centred().Rect;
        panel.AddSunburstPanel(Color.FromHex("#DDF1F7"), Color.FromHex("#A8D7E6")).At(44, 44, 942, 450)
            .AddPicture(Picture.nothing_saved).Sized(480, 384).Centred();
        _reasonLabel = panel.AddLabel("", Theme.StyleText).BalanceLines().Centred(515, 630, 880, 210).AutoFit(34, 50);
        panel.AddButton(Theme.Jade, Text("ok_upper"), CloseScreen, fontSize: 76).At(265, 768, 500, 176).Named("OK");
    }

    protected override void OnEnabled() => App.Storage.SaveErrorChanged += UpdateReason;

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.Storage.SaveErrorChanged -= UpdateReason;
        App.RemoveBackHandler(CloseScreen);
    }

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            UpdateReason();
            // The disk is almost full if the storage reports no error: small files were saved, and only a larger one failed, such as a help page.
            if (App.Storage.SaveError is null)
                _reasonLabel.Text = Text("fault_disk_full");
            App.AddBackHandler(CloseScreen);
        }
        else
            App.RemoveBackHandler(CloseScreen);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    private void UpdateReason() => _reasonLabel.Text = GetReason();

    private string GetReason()
    {
        var storage = App.Storage;
        if (storage.SaveError is null)
            return Text(APIManager.HasServerDataFileError ? "fault_disk_full" : "fault_saving_again");
        if (storage.IsDiskFull)
            return Text("fault_disk_full");
        return Text("fault_folder_locked", ("folder", Markup.Escape(storage.Home)));
    }
}
