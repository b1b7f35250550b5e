namespace Morvane.Base;

/// <summary>
/// A small random number generator (xoshiro128**). The same seed always produces the same numbers, on any machine and runtime. The upper bound is
/// excluded for integers, but included for real numbers.
/// </summary>
public sealed class RandomSource
{
    private uint _a, _b, _c, _d;

    public RandomSource(int seed) => Seed(seed);

    public void Seed(int seed)
    {
        // Use SplitMix64, so that similar seeds produce completely different numbers.
        var z = unchecked((ulong)seed * 0x9E3779B97F4A7C15UL + 0x1234_5678_9ABC_DEF1UL);
        ulong Next()
        {
            z += 0x9E3779B97F4A7C15UL;
            var x = z;
            x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9UL;
            x = (x ^ (x >> 27)) * 0x94D049BB133111EBUL;
            return x ^ (x >> 31);
        }
        var first = Next();
        var second = Next();
        _a = (uint)first;
        _b = (uint)(first >> 32);
        _c = (uint)second;
        _d = (uint)(second >> 32) | 1;
    }

    public uint NextBits()
    {
        var result = uint.RotateLeft(_b * 5, 7) * 9;
        var t = _b << 9;
        _c ^= _a;
        _d ^= _b;
        _b ^= _c;
        _a ^= _d;
        _c ^= t;
        _d = uint.RotateLeft(_d, 11);
        return result;
    }

    /// <summary>A random integer from <paramref name="from"/> (inclusive) to <paramref name="to"/> (exclusive).</summary>
    public int Range(int from, int to) =>
        to <= from ? from : from + (int)(((ulong)NextBits() * (ulong)((long)to - from)) >> 32);

    /// <summary>A random number between both bounds, inclusive.</summary>
    public float Range(float from, float to) => from + (to - from) * Fraction;

    /// <summary>A random number from 0 to 1, inclusive.</summary>
    public float Fraction => (NextBits() >> 8) / (float)0xFFFFFF;

    public bool Chance(float probability) => Fraction < probability;

    /// <summary>Shuffles a list. Every order is equally likely.</summary>
    public void Shuffle<T>(IList<T> items)
    {
        for (var i = 0; i < items.Count - 1; i++)
        {
            var other = Range(i, items.Count);
            (items[i], items[other]) = (items[other], items[i]);
        }
    }

    /// <summary>
    /// Returns different random integers from <paramref name="from"/> (inclusive) to <paramref name="to"/> (exclusive). If there are fewer than
    /// <paramref name="count"/>, returns all of them.
    /// </summary>
    public List<int> PickDistinct(int count, int from, int to)
    {
        List<int> pool = [.. Enumerable.Range(from, Math.Max(0, to - from))];
        List<int> drawn = [];
        while (drawn.Count < count && pool.Count > 0)
        {
            var index = Range(0, pool.Count);
            drawn.Add(pool[index]);
            pool.RemoveAt(index);
        }
        return drawn;
    }
}
