using System.Numerics;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Gusts of wind that bend the plants one after another, in alternating directions, and carry the petals along.</summary>
/// <param name="plants">Plants that bend, from left to right.</param>
public sealed class Wind(Particles petals, Image[] plants) : Behaviour, IUpdate
{
    /// <summary>Maximum bend of a plant, as a fraction of its height.</summary>
    private const float MaxBend = 0.055f;

    /// <summary>Horizontal speed that the strongest gust adds to the petals, in design units per second.</summary>
    private const float MaxPetalSpeed = 250;

    /// <param name="Strength">How far the gust bends a plant: from -1 (<see cref="MaxBend"/> to the left) to 1 (<see cref="MaxBend"/> to the right).</param>
    /// <param name="FirstPlant">Index of the plant that bends first.</param>
    /// <param name="PlantDelay">Seconds until the next plant follows.</param>
    /// <param name="BendDuration">Seconds until a plant is fully bent. The durations of its other movements are multiples of this value.</param>
    /// <param name="SwingCount">Number of small movements while a plant is bent, alternately back and forth.</param>
    /// <param name="Pause">Seconds of calm after the gust.</param>
    private sealed record Gust(float Strength, int FirstPlant, float PlantDelay, float BendDuration, int SwingCount, float Pause)
    {
        // Durations of the other movements, as multiples of BendDuration.
        private const float SwingFactor = 0.8f, StraighteningFactor = 1.5f;

        private float SwingDuration => SwingFactor * BendDuration;

        /// <summary>Seconds during which a plant stays bent.</summary>
        private float BentDuration => SwingDuration * SwingCount;

        private float StraighteningDuration => StraighteningFactor * BendDuration;

        /// <summary>Returns the seconds until the next gust begins. Plants bend one after another, so more plants take longer.</summary>
        public float GetDurationSeconds(int plantCount) =>
            PlantDelay * Math.Max(FirstPlant, plantCount - 1 - FirstPlant) + (1 + StraighteningFactor) * BendDuration + BentDuration + Pause;

        /// <summary>
        /// Returns the bend of a plant, from -1 (left) to 1 (right). The plant bends, swings a little, and straightens up.
        /// </summary>
        /// <param name="seconds">Seconds since the start of the gust.</param>
        public float GetBend(int plantIndex, float seconds)
        {
            seconds -= PlantDelay * Math.Abs(FirstPlant - plantIndex);
            if (seconds <= BendDuration)
                return Strength * EaseInOut(seconds / BendDuration);
            var secondsSinceBent = seconds - BendDuration;
            var swing = MathF.Min(secondsSinceBent / SwingDuration, SwingCount);
            var straightening = MathF.Min((secondsSinceBent - BentDuration) / StraighteningDuration, 1);
            var bend = Strength * (1 - 0.1f * EaseInOut(swing));
            return bend * (1 - EaseInOut(straightening));
        }
    }

    private RandomSource _random = null!;
    private Gust? _gust;
    private float _secondsSinceGustStart;

    protected override void OnCreated()
    {
        // Use a separate random source. Otherwise this decoration would affect the game's random numbers.
        _random = new RandomSource(Object.Id);
    }

    public void Update(float seconds)
    {
        _secondsSinceGustStart += seconds;
        if (_gust is null || _secondsSinceGustStart >= _gust.GetDurationSeconds(plants.Length))
        {
            var wasRightward = _gust is { Strength: > 0 };
            _gust = CreateGust(direction: wasRightward ? -1 : 1);
            _secondsSinceGustStart = 0;
        }
        var step = Garden.GetMinAnimationDistance(App);
        for (var i = 0; i < plants.Length; i++)
        {
            var skew = MaxBend * plants[i].Rect.Height * _gust.GetBend(i, _secondsSinceGustStart);
            plants[i].Skew = step * MathF.Round(skew / step);
        }
        petals.Wind = new Vector2(MaxPetalSpeed * _gust.GetBend(_gust.FirstPlant, _secondsSinceGustStart), 0);
    }

    private Gust CreateGust(int direction) => new(
        Strength: direction * _random.Range(0.75f, 1f),
        FirstPlant: _random.Range(0, plants.Length),
        PlantDelay: _random.Range(0.1f, 0.3f),
        BendDuration: _random.Range(1.2f, 1.7f),
        SwingCount: _random.Range(3, 8),
        Pause: _random.Range(0.5f, 1f));

    /// <summary>Smooth curve that rises from 0 to 1 and then swings between both. 0 for negative values.</summary>
    private static float EaseInOut(float progress) => progress <= 0 ? 0 : 0.5f - 0.5f * MathF.Cos(MathF.PI * progress);
}
