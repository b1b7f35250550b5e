namespace Morvane.Game;

/// <summary>What all cabinets of a profile have in common.</summary>
internal static class Shelves
{
    /// <summary>Adds empty shelves to few filled ones, so that a cabinet is as high as its page.</summary>
    public static void AddEmpty<T>(this List<T[]> shelves, ListView cabinet)
    {
        while (shelves.Count < MathF.Round(cabinet.Rect.Height / cabinet.Source!.SizeOf(0)))
            shelves.Add([]);
    }
}
