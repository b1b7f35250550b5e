namespace Morvane.Game;

/// <summary>Base class for questions that the player has to answer. The back key doesn't close them.</summary>
public abstract class RequiredQuestionScreen : ScreenBase
{
    protected override void OnDisabled()
    {
        base.OnDisabled();
        App.RemoveBackHandler(IgnoreBackKey);
    }

    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(IgnoreBackKey);
        if (open)
            App.AddBackHandler(IgnoreBackKey);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    private static void IgnoreBackKey()
    {
    }
}
