namespace Morvane.Game;

/// <summary>Draws an element in front of the dark overlay of a window or tutorial, so that the player can see and tap it.</summary>
public sealed class UIElementHighlighter : Behaviour
{
    private SortingGroup? _sortingGroup;

    public void HighlightElement(string layerName = "UI", int sortingOrder = SortOrders.Highlight)
    {
        _sortingGroup ??= Object.Add(new SortingGroup());
        _sortingGroup.SortingLayer = layerName;
        _sortingGroup.SortingOrder = sortingOrder;
    }

    public void ResetHighlight()
    {
        _sortingGroup?.Destroy();
        _sortingGroup = null;
        ScreensManager.OnScreenOpened.Remove(ScreenOpened);
    }

    /// <summary>Ends the highlight as soon as a screen other than the tutorial opens.</summary>
    public void SuscribeToScreenOpened()
    {
        Listen(ScreensManager.OnScreenOpened, ScreenOpened);
    }

    public void ScreenOpened(E_ScreenName screenName)
    {
        if (screenName != E_ScreenName.Tutorial)
            ResetHighlight();
    }
}
