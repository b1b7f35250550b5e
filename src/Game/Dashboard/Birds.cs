using System.Numerics;
using Morvane.Base;

namespace Morvane.Game;

/// <summary>Small flock of birds that crosses the sky from time to time.</summary>
public sealed class Birds : Behaviour, IUpdate
{
    private const int MaxBirdCount = 5;

    /// <summary>Speed of the flock in design units per second.</summary>
    private const float Speed = 95, ClimbSpeed = 4;

    private const float FlapsPerSecond = 1.9f;

    /// <summary>A flight is longer than the width of the sky by twice this distance, so that no bird disappears in sight.</summary>
    private const float OffscreenMargin = 250;

    private readonly List<Image> _flock = [];
    private RandomSource _random = null!;

    /// <summary>1 for a flight to the right, -1 for a flight to the left.</summary>
    private float _flightDirection;
    private float _secondsInFlight;

    /// <summary>Seconds until the next flight. 0 or less during a flight.</summary>
    private float _pauseSecondsLeft;

    protected override void OnCreated()
    {
        // Use a separate random source. Otherwise this decoration would affect the game's random numbers.
        _random = new RandomSource(Object.Id);
        for (var i = 0; i < MaxBirdCount; i++)
            _flock.Add(Rect.AddPicture(Picture.bird));
        StartPause(3);
    }

    public void Update(float seconds)
    {
        if (_pauseSecondsLeft > 0)
        {
            _pauseSecondsLeft -= seconds;
            if (_pauseSecondsLeft <= 0)
                StartFlight();
        }
        else
        {
            Fly(seconds);
            if (_secondsInFlight * Speed > Rect.Width + 2 * OffscreenMargin)
                StartPause(_random.Range(6f, 16f));
        }
    }

    private void Fly(float seconds)
    {
        _secondsInFlight += seconds;
        for (var i = 0; i < MaxBirdCount; i++)
        {
            var bird = _flock[i].Object;
            bird.LocalPosition += seconds * new Vector2(_flightDirection * Speed, ClimbSpeed);
            // Each bird flaps at its own speed.
            var wingSpread = MathF.Cos(MathF.Tau * FlapsPerSecond * (1 + 0.07f * i) * _secondsInFlight + i);
            bird.LocalScale = bird.LocalScale with { Y = bird.LocalScale.X * (0.35f + 0.65f * wingSpread) };
        }
    }

    private void StartPause(float seconds)
    {
        _pauseSecondsLeft = seconds;
        _flock.ForEach(static bird => bird.Object.Active = false);
    }

    /// <summary>Starts the flight of a flock in a loose V formation.</summary>
    private void StartFlight()
    {
        _flightDirection = _random.Chance(0.5f) ? 1 : -1;
        _secondsInFlight = 0;
        var count = _random.Range(3, MaxBirdCount + 1);
        var height = Rect.Height * _random.Range(-0.3f, 0.3f);
        for (var i = 0; i < count; i++)
        {
            var bird = _flock[i].Object;
            bird.Active = true;
            bird.LocalScale = new Vector2(_random.Range(0.42f, 0.6f));
            // The first bird flies at the tip. The others follow in pairs, one above it and one below.
            var row = (i + 1) / 2;
            var rowHeight = i % 2 == 0 ? 26 : -26;
            var x = -_flightDirection * (Rect.Width / 2 + 60 + 62 * row);
            bird.LocalPosition = new Vector2(x, height + rowHeight * row);
        }
    }
}
