namespace Morvane.Game;

/// <summary>Draws a part of a screen above the dark veil of a tutorial, where it can be seen and tapped.</summary>
public sealed class UIElementHighlighter : Behaviour
{
    private SortingGroup? _lift;

    public void HighlightElement(string layerName = "UI", int sortingOrder = Heights.Highlight)
    {
        _lift ??= Object.Add(new SortingGroup());
        (_lift.Layer, _lift.Order) = (layerName, sortingOrder);
    }

    public void ResetHighlight()
    {
        _lift?.Destroy();
        _lift = null;
        ScreensManager.OnScreenOpened.Remove(ScreenOpened);
    }

    /// <summary>Ends the highlight as soon as a screen other than the tutorial opens.</summary>
    public void SuscribeToScreenOpened()
    {
        Hear(ScreensManager.OnScreenOpened, ScreenOpened);
    }

    public void ScreenOpened(E_ScreenName screenName)
    {
        if (screenName != E_ScreenName.Tutorial)
            ResetHighlight();
    }
}
