namespace Morvane.Game;

/// <summary>Code shared by the shelves for trophies and for crowns.</summary>
internal static class Shelves
{
    /// <summary>Adds empty shelves until they fill the height of the list.</summary>
    public static void AddEmpty<T>(this List<T[]> shelves, ListView cabinet)
    {
        while (shelves.Count < MathF.Round(cabinet.Rect.Height / cabinet.Source!.SizeOf(0)))
            shelves.Add([]);
    }
}
