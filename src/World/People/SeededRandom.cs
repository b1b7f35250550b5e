namespace Morvane.World.People;

/// <summary>
/// A random value that only depends on the keys used to find it. <c>player.Random[day]["talk"]</c> is the same in every run, no matter which other
/// values were read before.
/// </summary>
internal readonly struct SeededRandom(ulong bits)
{
    public SeededRandom this[long key] => new(MixBits(bits ^ MixBits((ulong)key)));

    public SeededRandom this[string key]
    {
        get
        {
            var hash = 0L;
            foreach (var letter in key)
                hash = hash * 31 + letter;
            return this[hash];
        }
    }

    /// <summary>Random value from 0 (inclusive) to 1 (exclusive).</summary>
    public double Fraction => (bits >> 11) * (1.0 / (1UL << 53));

    /// <summary>Random number from 0 (inclusive) to <paramref name="end"/> (exclusive).</summary>
    public int GetIntBelow(int end) => (int)(Fraction * end);

    /// <summary>Random number from <paramref name="first"/> to <paramref name="last"/> (both inclusive).</summary>
    public int GetIntBetween(int first, int last) => first + GetIntBelow(last + 1 - first);

    /// <summary>Returns true with this probability, from 0 to 1.</summary>
    public bool Chance(double probability) => Fraction < probability;

    /// <summary>Returns one of the items. All are equally likely.</summary>
    public T Choose<T>(IReadOnlyList<T> items) => items[GetIntBelow(items.Count)];

    private static ulong MixBits(ulong x)
    {
        x += 0x9E3779B97F4A7C15;
        x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9;
        x = (x ^ (x >> 27)) * 0x94D049BB133111EB;
        return x ^ (x >> 31);
    }
}
