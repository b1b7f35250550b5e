namespace Morvane.Game;

/// <summary>Tells the player why nothing can be saved. Also says so if saving works again while this screen is open.</summary>
public sealed class NothingSavedScreen : ScreenBase
{
    private Label _why = null!;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().Sized(1030, 1010).Centred().Rect;
        panel.AddStage(Color.Hex("#DDF1F7"), Color.Hex("#A8D7E6")).At(44, 44, 942, 450).AddPicture(Picture.nothing_saved).Sized(480, 384).Centred();
        _why = panel.AddLabel("", Look.Text).Even().Centred(515, 630, 880, 210).AutoFit(34, 50);
        panel.AddPebble(Look.Jade, Text("ok_upper"), CloseScreen, size: 76).At(265, 768, 500, 176).Named("OK");
    }

    protected override void OnEnabled() => App.Storage.ObstacleChanged += Explain;

    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.Storage.ObstacleChanged -= Explain;
        App.LeaveBack(CloseScreen);
    }

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            Explain();
            // The storage reports no error, because the game's own small files still fitted on the disk. Something larger didn't.
            if (App.Storage.Obstacle is null)
                _why.Text = Text("fault_disk_full");
            App.TakeBack(CloseScreen);
        }
        else
            App.LeaveBack(CloseScreen);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    private void Explain() => _why.Text = App.Storage switch
    {
        { Obstacle: null } when APIManager.IsWorldStuck => Text("fault_disk_full"),
        { Obstacle: null } => Text("fault_saving_again"),
        { IsFull: true } => Text("fault_disk_full"),
        var storage => Text("fault_folder_locked", ("folder", Markup.Escape(storage.Home))),
    };
}
