namespace Morvane.Game;

/// <summary>A question that wants an answer: it lies above everything, whatever opens below it, and Escape doesn't close it.</summary>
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
