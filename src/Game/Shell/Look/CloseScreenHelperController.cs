namespace Morvane.Game;

/// <summary>
/// Closes the current screen. For a moment nothing on its own object can be used then: a second tap would close the next screen, or
/// take a reward twice.
/// </summary>
public sealed class CloseScreenHelperController : Behaviour
{
    private CanvasGroup _canvasGroup = null!;

    protected override void OnCreated() => _canvasGroup = Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();

    public void CloseCurrentScreen()
    {
        ScreensManager.Instance?.CloseCurrentScreen();
        _canvasGroup.Interactable = false;
        App.Tasks.Call(0.5f, () => _canvasGroup.Interactable = true, Object);
    }
}
