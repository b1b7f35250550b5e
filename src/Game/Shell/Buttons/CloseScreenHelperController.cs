using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Closes the current screen, and for a moment no other: its group then takes no touches.</summary>
public sealed class CloseScreenHelperController : Behaviour
{
    private CanvasGroup? _canvasGroup;

    protected override void OnStart() => _canvasGroup = Object.Get<CanvasGroup>();

    public void CloseCurrentScreen()
    {
        ScreensManager.Instance?.CloseCurrentScreen();
        if (_canvasGroup is not { } group)
            return;
        group.TakesTouch = false;
        App.Tasks.Call(0.5f, () => group.TakesTouch = true, Object);
    }
}
