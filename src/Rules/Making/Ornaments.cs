namespace Morvane.Rules.Making;

/// <summary>Chooses an exact number of places by a rule that an eye can see. Left and right stay alike where the picture has it so.</summary>
internal static class Ornaments
{
    /// <summary>Half tiles between two single tiles: a whole one stays free.</summary>
    private const int Apart = 4;

    /// <summary>On a picture with room for them, or on the joints of a thin one.</summary>
    /// <param name="first">Where the first goes: as far as can be from this place.</param>
    public static Storey? On(Storey tiles, Storey taken, int count, bool symmetric, (int X, int Y) first) =>
        Spread(tiles.Inset() - taken.Near, count, symmetric, first)
        ?? Spread(tiles.Inset(0, 1) - taken.Near, count, symmetric, first)
        ?? Spread(tiles.Inset(1, 0) - taken.Near, count, symmetric, first);

    /// <summary>Single tiles, evenly spread: eyes, buttons, jewels.</summary>
    /// <returns>None if there is no room for so many.</returns>
    private static Storey? Spread(Storey room, int count, bool symmetric, (int X, int Y) first) => Choose(room, count, symmetric, Apart,
        (chosen, x, y) => chosen.Count == 0 ? Distance(first, x, y) : chosen.Min(other => Distance(other, x, y)));

    /// <summary>From where a heap grows.</summary>
    public enum Heart { Middle, Top, Bottom, Spine, Sides }

    /// <summary>So many tiles that lie together.</summary>
    public static Storey? Heap(Storey room, int count, bool symmetric, Heart heart) => Choose(room, count, symmetric, 2, (_, x, y) => heart switch
    {
        Heart.Top => -20 * y - Math.Abs(x),
        Heart.Bottom => 20 * y - Math.Abs(x),
        Heart.Spine => -20 * Math.Abs(x) - Math.Abs(y),
        Heart.Sides => 20 * Math.Abs(x) - Math.Abs(y),
        _ => -x * x - y * y,
    });

    private static Storey? Choose(Storey room, int count, bool symmetric, int apart, Func<List<(int X, int Y)>, int, int, int> worth)
    {
        List<(int X, int Y)> chosen = [];
        var places = room.Places.ToList();
        // The odd one stands on the middle line.
        var odd = symmetric && count % 2 == 1;
        while (chosen.Count < count)
        {
            (int X, int Y)? best = null;
            var most = int.MinValue;
            foreach (var (x, y) in places)
            {
                if (symmetric && (odd && chosen.Count == 0 ? x != 0 : x <= 0 || 2 * x < apart || !room[-x, y])
                    || chosen.Exists(other => Distance(other, x, y) < apart)
                    || worth(chosen, x, y) is var value && value <= most)
                    continue;
                (best, most) = ((x, y), value);
            }
            if (best is not { } place)
                return null;
            chosen.Add(place);
            if (symmetric && place.X != 0)
                chosen.Add((-place.X, place.Y));
        }
        return chosen.Count == count ? Storey.Of(chosen) : null;
    }

    private static int Distance((int X, int Y) place, int x, int y) => Math.Max(Math.Abs(place.X - x), Math.Abs(place.Y - y));
}
