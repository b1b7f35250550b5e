namespace Morvane.Game;

/// <summary>Code shared by the shelves for trophies and for crowns.</summary>
internal static class ShelfExtensions
{
    /// <summary>Adds empty shelves until they fill the height of the list.</summary>
    public static void AddEmptyShelves<T>(this List<T[]> shelves, ListView list)
    {
        while (shelves.Count < MathF.Round(list.Rect.Height / list.Source!.GetCellSize(0)))
            shelves.Add([]);
    }
}
