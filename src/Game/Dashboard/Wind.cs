using System.Numerics;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Gusts that go through the plants one after another, each the other way than the last, and take the petals along.</summary>
/// <param name="plants">In the order in which they stand.</param>
public sealed class Wind(Particles petals, Image[] plants) : Behaviour, IUpdate
{
    /// <summary>How far a plant leans at most, as a part of its height.</summary>
    private const float Lean = 0.055f;

    /// <summary>Units in a second, in the strongest gust.</summary>
    private const float PetalSpeed = 250;

    private RandomSource _random = null!;

    /// <summary>The plant that the gust comes to first.</summary>
    private int _leader;

    // A source of its own: decoration must not change what the game draws by lot.
    protected override void OnCreated() => _random = new RandomSource(Object.Id);

    protected override void OnEnabled() => Run(C_Blow());

    protected override void OnDisabled()
    {
        foreach (var plant in plants)
        {
            App.Tweens.Kill(plant);
            plant.Bend = 0;
        }
    }

    public void Update(float seconds) =>
        petals.Wind = new Vector2(PetalSpeed * plants[_leader].Bend / (Lean * plants[_leader].Rect.Height), 0);

    private IEnumerator<Wait> C_Blow()
    {
        for (var way = 1; ; way = -way)
            yield return Wait.Seconds(StartGust(way * _random.Range(0.75f, 1f)));
    }

    /// <returns>Seconds until the next one.</returns>
    private float StartGust(float strength)
    {
        _leader = _random.Range(0, plants.Length);
        var (step, time, swings, pause) = (_random.Range(0.1f, 0.3f), _random.Range(1.2f, 1.7f), _random.Range(3, 8), _random.Range(0.5f, 1f));
        for (var i = 0; i < plants.Length; i++)
        {
            var lean = strength * Lean * plants[i].Rect.Height;
            App.Tweens.Sequence().Delay(step * Math.Abs(_leader - i)).On(plants[i])
                .Append(BendTo(plants[i], lean, time))
                .Append(BendTo(plants[i], 0.9f * lean, 0.8f * time).Loops(swings, Loop.YoYo))
                .Append(BendTo(plants[i], 0, 1.5f * time));
        }
        return pause + step * Math.Max(_leader, plants.Length - 1 - _leader) + time * (2.5f + 0.8f * swings);
    }

    private Tween<float> BendTo(Image plant, float bend, float seconds) =>
        App.Tweens.To(plant, static plant => plant.Bend, static (plant, value) => plant.Bend = value, bend, seconds).Ease(Ease.InOutSine);
}
