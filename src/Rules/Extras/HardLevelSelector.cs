namespace Morvane.Rules;

/// <summary>Content of the file LevelsWith100PlusTiles.json: numbers of the levels with 100 or more tiles, in ascending order.</summary>
public sealed class LevelsFromJson
{
    public int[] levels = [];
}

/// <summary>
/// Selects which of the large levels are hard. The selection depends only on the player's random seed. The seed is stored, so the selection never
/// changes.
/// </summary>
public static class HardLevelSelector
{
    /// <summary>Randomly selects which of the large levels are hard. Only returns the selection, and doesn't store it.</summary>
    /// <returns>Numbers of the hard levels, in the same order as in <paramref name="largeLevels"/>.</returns>
    public static int[] SetRandomHardLevels(IReadOnlyList<int> largeLevels, int seed, float fraction = 0.4f)
    {
        var random = new SubtractiveRandom(seed);
        var hardLevelCount = (int)MathF.Round(largeLevels.Count * fraction);
        HashSet<int> hardIndexes = [];
        while (hardIndexes.Count < hardLevelCount)
            hardIndexes.Add(random.GetRandomIntBelow(largeLevels.Count));
        return [.. largeLevels.Where((_, index) => hardIndexes.Contains(index))];
    }

    /// <summary>
    /// Knuth's subtractive random number generator. Don't replace it: other random numbers would change the hard levels of all players.
    /// </summary>
    private sealed class SubtractiveRandom
    {
        /// <summary>The last 55 random numbers, from index 1. The difference of two of them is the next random number.</summary>
        private readonly int[] _lastRandomNumbers = new int[56];

        /// <summary>Indexes of the two entries in <see cref="_lastRandomNumbers"/> that were subtracted to get the latest random number.</summary>
        private int _minuendIndex, _subtrahendIndex = 21;

        public SubtractiveRandom(int seed)
        {
            var last = 161803398 - (seed == int.MinValue ? int.MaxValue : Math.Abs(seed));
            var next = 1;
            _lastRandomNumbers[55] = last;
            for (var i = 1; i < 55; i++)
            {
                var at = 21 * i % 55;
                _lastRandomNumbers[at] = next;
                next = MakeNonNegative(last - next);
                last = _lastRandomNumbers[at];
            }
            for (var round = 0; round < 4; round++)
                for (var i = 1; i < 56; i++)
                    _lastRandomNumbers[i] = MakeNonNegative(_lastRandomNumbers[i] - _lastRandomNumbers[1 + (i + 30) % 55]);
        }

        public int GetRandomIntBelow(int limit)
        {
            _minuendIndex = _minuendIndex % 55 + 1;
            _subtrahendIndex = _subtrahendIndex % 55 + 1;
            var value = _lastRandomNumbers[_minuendIndex] - _lastRandomNumbers[_subtrahendIndex];
            value = value == int.MaxValue ? value - 1 : MakeNonNegative(value);
            _lastRandomNumbers[_minuendIndex] = value;
            return (int)((double)value / int.MaxValue * limit);
        }

        private static int MakeNonNegative(int value) => value < 0 ? value + int.MaxValue : value;
    }
}
