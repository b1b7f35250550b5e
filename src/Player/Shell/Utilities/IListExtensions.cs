namespace Morvane.Player;

public static class IListExtensions
{
    /// <inheritdoc cref="Base.RandomSource.Shuffle"/>
    public static void Shuffle<T>(this IList<T> ts) => MorvaneGame.App.Random.Shuffle(ts);
}
