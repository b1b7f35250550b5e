namespace Morvane.Game;

public static class ImprovedRandom
{
    /// <summary>Different numbers from <paramref name="minValue"/> up to, but without, <paramref name="maxValue"/>, in the order drawn.</summary>
    /// <param name="count">Of a range with fewer numbers, all come.</param>
    public static List<int> GenerateRandomNumbers(int count, int minValue, int maxValue)
    {
        var pool = new List<int>();
        for (var number = minValue; number < maxValue; number++)
            pool.Add(number);
        var drawn = new List<int>();
        while (drawn.Count < count && pool.Count > 0)
        {
            var index = MorvaneGame.App.Random.Range(0, pool.Count);
            drawn.Add(pool[index]);
            pool.RemoveAt(index);
        }
        return drawn;
    }
}
