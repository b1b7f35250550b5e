namespace Morvane.Game;

/// <summary>Code shared by the shelves for trophies and for crowns.</summary>
internal static class ShelfExtensions
{
    /// <summary>Adds or removes empty shelves at the end, so that the shelves fill the height of the list.</summary>
    public static void UpdateEmptyShelves<T>(this List<T[]> shelves, ListView list)
    {
        shelves.RemoveAll(static shelf => shelf.Length == 0);
        while (shelves.Count < MathF.Round(list.Rect.Height / list.Source!.GetCellSize(0)))
            shelves.Add([]);
    }

    /// <summary>Updates the empty shelves of a list after its height has changed.</summary>
    public static void FitToHeight<T>(this List<T[]> shelves, ListView list)
    {
        var previousCount = shelves.Count;
        shelves.UpdateEmptyShelves(list);
        // Only reload the list if necessary, because this lets the crowns fade in again.
        if (shelves.Count != previousCount)
            list.Reload();
    }
}
