namespace Morvane.Game;

public static class IListExtensions
{
    /// <summary>Every order is as likely as any other; the game's seed repeats it.</summary>
    public static void Shuffle<T>(this IList<T> ts)
    {
        for (var i = 0; i < ts.Count - 1; i++)
        {
            var other = MorvaneGame.App.Random.Range(i, ts.Count);
            (ts[i], ts[other]) = (ts[other], ts[i]);
        }
    }
}
