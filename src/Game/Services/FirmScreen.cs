namespace Morvane.Game;

/// <summary>Base class for questions that the player has to answer. The back key doesn't close them.</summary>
public abstract class FirmScreen : ScreenBase
{
    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.LeaveBack(Stay);
    }

    public override void ShowScreen(bool open)
    {
        App.LeaveBack(Stay);
        if (open)
            App.TakeBack(Stay);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    private static void Stay()
    {
    }
}
