using System.Numerics;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Gusts of wind that bend the plants one after another, in alternating directions, and carry the petals along.</summary>
/// <param name="plants">Plants that bend, from left to right.</param>
public sealed class Wind(Particles petals, Image[] plants) : Behaviour, IUpdate
{
    /// <summary>Maximum bend of a plant, as a fraction of its height.</summary>
    private const float Lean = 0.055f;

    /// <summary>Speed of the petals in the strongest gust, in units per second.</summary>
    private const float PetalSpeed = 250;

    /// <param name="Strength">Maximum bend, from -1 (left) to 1 (right).</param>
    /// <param name="Leader">Index of the plant that bends first.</param>
    /// <param name="Step">Seconds until the next plant follows.</param>
    /// <param name="Bending">Seconds until a plant is fully bent. The durations of its other movements are multiples of this.</param>
    /// <param name="Pause">Seconds of calm after the gust.</param>
    private sealed record Gust(float Strength, int Leader, float Step, float Bending, int Swings, float Pause)
    {
        private float Swinging => 0.8f * Bending * Swings;

        /// <summary>Total duration in seconds, including the pause.</summary>
        public float Length(int plants) => Step * Math.Max(Leader, plants - 1 - Leader) + 2.5f * Bending + Swinging + Pause;

        /// <summary>Returns the bend of a plant at a time after the gust began. The plant bends, swings a little and straightens up.</summary>
        public float At(int plant, float seconds)
        {
            seconds -= Step * Math.Abs(Leader - plant);
            if (seconds <= Bending)
                return Strength * Soft(seconds / Bending);
            var swing = MathF.Min((seconds - Bending) / (0.8f * Bending), Swings);
            var lean = Strength * (1 - 0.1f * Soft(swing));
            return lean * (1 - Soft(MathF.Min((seconds - Bending - Swinging) / (1.5f * Bending), 1)));
        }
    }

    private RandomSource _random = null!;
    private Gust? _gust;
    private float _blown;

    // Use a separate random source, so that this decoration doesn't change the random numbers of the game.
    protected override void OnCreated() => _random = new RandomSource(Object.Id);

    public void Update(float seconds)
    {
        _blown += seconds;
        if (_gust is null || _blown >= _gust.Length(plants.Length))
            (_gust, _blown) = (Next(_gust is { Strength: > 0 } ? -1 : 1), 0);
        var step = Garden.LeastStep(App);
        for (var i = 0; i < plants.Length; i++)
            plants[i].Bend = step * MathF.Round(Lean * plants[i].Rect.Height * _gust.At(i, _blown) / step);
        petals.Wind = new Vector2(PetalSpeed * _gust.At(_gust.Leader, _blown), 0);
    }

    private Gust Next(int way) => new(way * _random.Range(0.75f, 1f), _random.Range(0, plants.Length), _random.Range(0.1f, 0.3f),
        _random.Range(1.2f, 1.7f), _random.Range(3, 8), _random.Range(0.5f, 1f));

    /// <summary>Smooth curve that rises from 0 to 1 and then swings between both. 0 for negative values.</summary>
    private static float Soft(float part) => part <= 0 ? 0 : 0.5f - 0.5f * MathF.Cos(MathF.PI * part);
}
