namespace Morvane.Game;

/// <summary>
/// Closes the screen that this behaviour was added to. Also disables the screen's buttons for half a second, otherwise a second tap could claim a
/// reward twice.
/// </summary>
public sealed class CloseScreenHelperController : Behaviour
{
    private CanvasGroup _canvasGroup = null!;

    protected override void OnCreated() => _canvasGroup = Object.GetBehaviour<CanvasGroup>() ?? Object.Add<CanvasGroup>();

    public void CloseCurrentScreen()
    {
        ScreensManager.Instance?.Close(Object.GetBehaviour<ScreenBase>()!.cachedScreenName);
        _canvasGroup.Interactable = false;
        App.Tasks.RunDelayed(0.5f, () => _canvasGroup.Interactable = true, Object);
    }
}
