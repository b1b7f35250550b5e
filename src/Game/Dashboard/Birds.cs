using System.Numerics;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>A few birds that cross the sky from time to time.</summary>
public sealed class Birds : Behaviour, IUpdate
{
    private const int Most = 5;
    private const float Speed = 95, Climb = 4, Flaps = 1.9f, Outside = 250;

    private readonly List<Image> _flock = [];
    private RandomSource _random = null!;
    private float _way, _flown, _pause;

    // Use a separate random source, so that this decoration doesn't change the random numbers of the game.
    protected override void OnCreated()
    {
        _random = new RandomSource(Object.Id);
        for (var i = 0; i < Most; i++)
            _flock.Add(Rect.AddPicture(Picture.bird));
        Rest(3);
    }

    public void Update(float seconds)
    {
        if (_pause > 0)
        {
            _pause -= seconds;
            if (_pause <= 0)
                SetOut();
            return;
        }
        _flown += seconds;
        for (var i = 0; i < Most; i++)
        {
            var bird = _flock[i].Object;
            bird.LocalPosition += seconds * new Vector2(_way * Speed, Climb);
            // Each bird flaps at its own speed.
            var wings = MathF.Cos(MathF.Tau * Flaps * (1 + 0.07f * i) * _flown + i);
            bird.LocalScale = bird.LocalScale with { Y = bird.LocalScale.X * (0.35f + 0.65f * wings) };
        }
        if (_flown * Speed > Rect.Width + 2 * Outside)
            Rest(_random.Range(6f, 16f));
    }

    private void Rest(float seconds)
    {
        _pause = seconds;
        _flock.ForEach(static bird => bird.Object.Active = false);
    }

    /// <summary>Starts the flight of a flock in a loose V formation.</summary>
    private void SetOut()
    {
        (_way, _flown) = (_random.Chance(0.5f) ? 1 : -1, 0);
        var (count, height) = (_random.Range(3, Most + 1), Rect.Height * _random.Range(-0.3f, 0.3f));
        for (var i = 0; i < count; i++)
        {
            var (bird, row) = (_flock[i].Object, (i + 1) / 2);
            bird.Active = true;
            bird.LocalScale = new Vector2(_random.Range(0.42f, 0.6f));
            bird.LocalPosition = new Vector2(-_way * (Rect.Width / 2 + 60 + 62 * row), height + (i % 2 == 0 ? 26 : -26) * row);
        }
    }
}
