namespace Morvane.Game;

/// <summary>Lets the leader edit the club. Changes take effect when the server accepts them.</summary>
public sealed class ClubEditScreenController : ScreenBase
{
    private ClubForm _form = null!;

    protected override void Build(UIRect page)
    {
        var panel = page.AddPanel().At(44, 214, 1154, 2446).Pin(Side.TopAndBottom);
        _form = panel.Rect.AddRect("Form").Fill(new Edges(40, 110, 40, 290)).Add(new ClubForm(1074, hasAutoLeaveChoice: true));
        _form.SubmitButton = panel.AddButton(Theme.Jade, Text("save_upper"), ConfirmButtonClicked, fontSize: 84)
            .Centred(577, 2290, 640, 192).Pin(Side.Bottom).Named("SaveButton");
        page.AddRibbon(Text("edit_club_upper")).At(241, 140, 760);
    }

    protected override void OnVisibilityChanged(bool open)
    {
        if (open)
            _form.Show(APIManager.ClubsAPI.GetClubToEdit());
    }

    public void ConfirmButtonClicked()
    {
        if (_form.EditedClub is not { } club)
            return;
        // Close this screen first. If the request fails, the offline message only appears on the screen that was open when the request was sent.
        SidebarTopController.CloseClubEdit();
        APIManager.ClubsAPI.EditClub(club);
        ButtonLock.HoldFor(0.5f, "club");
    }
}
