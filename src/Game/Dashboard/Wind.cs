using System.Numerics;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Gusts that go through the plants one after another, each the other way than the last, and take the petals along.</summary>
/// <param name="plants">In the order in which they stand.</param>
public sealed class Wind(Particles petals, Image[] plants) : Behaviour, IUpdate
{
    /// <summary>How far a plant leans at most, as a part of its height.</summary>
    private const float Lean = 0.055f;

    /// <summary>Units in a second, in the strongest gust.</summary>
    private const float PetalSpeed = 250;

    /// <param name="Strength">Of the lean; below 0 to the left.</param>
    /// <param name="Leader">The plant that it comes to first.</param>
    /// <param name="Step">Seconds from one plant to the next.</param>
    /// <param name="Bending">Seconds until a plant leans; the rest of its movement follows from it.</param>
    /// <param name="Pause">Seconds after it.</param>
    private sealed record Gust(float Strength, int Leader, float Step, float Bending, int Swings, float Pause)
    {
        private float Swinging => 0.8f * Bending * Swings;

        /// <summary>Seconds until the next one.</summary>
        public float Length(int plants) => Step * Math.Max(Leader, plants - 1 - Leader) + 2.5f * Bending + Swinging + Pause;

        /// <summary>How a plant leans after so many seconds: it bends, swings a little, and comes to rest.</summary>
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

    // A source of its own: decoration must not change what the game draws by lot.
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

    /// <summary>From 0 to 1 and, beyond that, back and forth; nothing before 0.</summary>
    private static float Soft(float part) => part <= 0 ? 0 : 0.5f - 0.5f * MathF.Cos(MathF.PI * part);
}
