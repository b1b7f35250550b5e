namespace Morvane.World.People;

/// <summary>A random value that depends only on its keys: <c>person.Luck[day]["talk"]</c> is the same in every run and in any order.</summary>
internal readonly struct Luck(ulong bits)
{
    public Luck this[long of] => new(Mix(bits ^ Mix((ulong)of)));

    public Luck this[string of]
    {
        get
        {
            var code = 0L;
            foreach (var letter in of)
                code = code * 31 + letter;
            return this[code];
        }
    }

    /// <summary>Random value from 0 to below 1.</summary>
    public double Part => (bits >> 11) * (1.0 / (1UL << 53));

    /// <summary>Random number from 0 to below <paramref name="end"/>.</summary>
    public int Below(int end) => (int)(Part * end);

    /// <summary>Random number from <paramref name="first"/> to <paramref name="last"/>, both included.</summary>
    public int Between(int first, int last) => first + Below(last + 1 - first);

    public bool Chance(double probability) => Part < probability;

    public T Of<T>(IReadOnlyList<T> items) => items[Below(items.Count)];

    private static ulong Mix(ulong x)
    {
        x += 0x9E3779B97F4A7C15;
        x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9;
        x = (x ^ (x >> 27)) * 0x94D049BB133111EB;
        return x ^ (x >> 31);
    }
}
