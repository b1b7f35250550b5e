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
    /// <returns>Numbers of the hard levels, in the same order as in <paramref name="largeLevels"/>.</returns>
    public static int[] SetRandomHardLevels(IReadOnlyList<int> largeLevels, int seed, float fraction = 0.4f)
    {
        var random = new SubtractiveRandom(seed);
        var isHard = new bool[largeLevels.Count];
        for (var left = (int)MathF.Round(largeLevels.Count * fraction); left > 0;)
        {
            var drawn = random.Next(isHard.Length);
            if (isHard[drawn])
                continue;
            isHard[drawn] = true;
            left--;
        }
        return [.. largeLevels.Where((_, index) => isHard[index])];
    }

    /// <summary>
    /// Knuth's subtractive random number generator. Don't replace it: other random numbers would change the hard levels of all players.
    /// </summary>
    private sealed class SubtractiveRandom
    {
        private readonly int[] _state = new int[56];
        private int _stateIndex, _laggedStateIndex = 21;

        public SubtractiveRandom(int seed)
        {
            var last = 161803398 - (seed == int.MinValue ? int.MaxValue : Math.Abs(seed));
            var next = 1;
            _state[55] = last;
            for (var i = 1; i < 55; i++)
            {
                var at = 21 * i % 55;
                _state[at] = next;
                next = WrapToNonNegative(last - next);
                last = _state[at];
            }
            for (var round = 0; round < 4; round++)
                for (var i = 1; i < 56; i++)
                    _state[i] = WrapToNonNegative(_state[i] - _state[1 + (i + 30) % 55]);
        }

        public int Next(int maxValue)
        {
            _stateIndex = _stateIndex % 55 + 1;
            _laggedStateIndex = _laggedStateIndex % 55 + 1;
            var value = _state[_stateIndex] - _state[_laggedStateIndex];
            value = value == int.MaxValue ? value - 1 : WrapToNonNegative(value);
            _state[_stateIndex] = value;
            return (int)((double)value / int.MaxValue * maxValue);
        }

        private static int WrapToNonNegative(int value) => value < 0 ? value + int.MaxValue : value;
    }
}
