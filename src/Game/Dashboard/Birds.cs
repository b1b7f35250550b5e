using System.Numerics;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>A few birds that cross the sky now and then.</summary>
public sealed class Birds : Behaviour
{
    private const int Most = 5;
    private const float Speed = 95, Flap = 0.24f, Outside = 80;

    private readonly List<Image> _flock = [];
    private RandomSource _random = null!;

    // A source of its own: decoration must not change what the game draws by lot.
    protected override void OnCreated()
    {
        _random = new RandomSource(Object.Id);
        for (var i = 0; i < Most; i++)
            _flock.Add(Rect.AddPicture(Picture.bird));
    }

    protected override void OnEnabled()
    {
        _flock.ForEach(static bird => bird.Object.Active = false);
        Run(C_FlyNowAndThen());
    }

    private IEnumerator<Wait> C_FlyNowAndThen()
    {
        yield return Wait.Seconds(_random.Range(2f, 5f));
        while (true)
            yield return Wait.Seconds(Fly() + _random.Range(6f, 16f));
    }

    /// <returns>Seconds until all are gone.</returns>
    private float Fly()
    {
        var (way, height, count) = (_random.Chance(0.5f) ? 1 : -1, _random.Range(0.2f, 0.8f) * Rect.Height, _random.Range(3, Most + 1));
        var (length, longest) = (Rect.Width + 2 * Outside, 0f);
        for (var i = 0; i < count; i++)
        {
            var (bird, size) = (_flock[i].Rect, _random.Range(0.42f, 0.6f));
            // Side by side in a loose wedge behind the first.
            var start = new Vector2(way * (-length / 2 - 62 * ((i + 1) / 2)), height - Rect.Height / 2 + (i % 2 == 0 ? 1 : -1) * 26 * ((i + 1) / 2));
            var time = (length + 200) / Speed;
            longest = MathF.Max(longest, time);
            (bird.Active, bird.LocalScale, bird.LocalPosition) = (true, new Vector2(size), start);
            bird.MoveLocalTo(start + new Vector2(way * (length + 200), _random.Range(20f, 90f)), time).Ease(Ease.Linear)
                .OnComplete(() => bird.Active = false);
            bird.ScaleYTo(-0.35f * size, Flap * _random.Range(0.9f, 1.15f)).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo);
        }
        return longest;
    }
}
