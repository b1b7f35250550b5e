using System.Numerics;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// Emitter of a particle effect, in the world or in the user interface. If its object becomes inactive, the effect doesn't reappear with the object,
/// unless <see cref="ParticleSettings.ContinuesWhenShownAgain"/> is set.
/// </summary>
public sealed class Particles : Visual, IUpdate
{
    /// <summary>Number of steps in which a particle changes its colour. Kept small, because each step needs its own colour filter.</summary>
    private const float ColorSteps = 24;

    private struct Particle
    {
        public Vector2 Position, Velocity;
        public float Age, Lifetime, Size, Rotation, RotationSpeed;
        public short SpriteIndex, ColorIndex;
    }

    private Particle[] _particles = new Particle[16];
    private RandomSource _random = null!;
    private float _pendingParticleCount, _playSeconds;

    /// <summary>While particles exist, new settings must have at least as many sprites and colours as the old ones.</summary>
    public ParticleSettings Settings { get; set; } = new();

    /// <summary>Additional velocity of all particles, in units per second.</summary>
    public Vector2 Wind { get; set; }

    /// <summary>Whether new particles are emitted.</summary>
    public bool IsPlaying { get; private set; }
    public int Count { get; private set; }

    public override Box Bounds => Object is UIRect rect ? rect.Bounds : Box.FromCentre(Vector2.Zero, Settings.AreaSize ?? Vector2.Zero);

    // Use a separate random source, otherwise effects would change the random numbers of the game.
    protected override void OnCreated() => _random = new RandomSource(Id);

    /// <summary>Ends an effect that was hidden with its object, or was started on the inactive object.</summary>
    protected override void OnEnabled()
    {
        if (IsPlaying && Settings.ContinuesWhenShownAgain)
            return;
        Stop();
        Clear();
    }

    /// <summary>Starts the effect. On an inactive object, only effects that continue when shown again become visible later.</summary>
    public void Play()
    {
        IsPlaying = true;
        _pendingParticleCount = 0;
        _playSeconds = 0;
        Emit(Settings.BurstCount);
    }

    /// <summary>Stops emitting new particles. Existing ones stay until the end of their life.</summary>
    public void Stop() => IsPlaying = false;

    public void Clear() => Count = 0;

    public void Emit(int count)
    {
        if (Count + count > _particles.Length)
            Array.Resize(ref _particles, Math.Max(Count + count, _particles.Length * 2));
        for (; count > 0; count--)
            _particles[Count++] = CreateParticle();
    }

    private Particle CreateParticle()
    {
        var settings = Settings;
        var bounds = Bounds;
        var centre = bounds.Centre;
        var from = GetRandomPoint(settings) * (settings.AreaSize ?? bounds.Size) / 2;
        var degrees = PickRandom(settings.Direction);
        if (settings.UsesRadialDirection && from != Vector2.Zero)
            degrees += MathF.Atan2(from.Y, from.X) * 180 / MathF.PI;
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        var particle = new Particle
        {
            Position = centre + from,
            Velocity = new Vector2(cos, sin) * PickRandom(settings.Speed),
            Lifetime = MathF.Max(PickRandom(settings.Lifetime), 0.001f),
            Size = PickRandom(settings.Size),
            Rotation = PickRandom(settings.Rotation),
            RotationSpeed = PickRandom(settings.RotationSpeed),
            SpriteIndex = (short)_random.Range(0, settings.Sprites.Count),
            ColorIndex = (short)_random.Range(0, settings.Colors.Count),
        };
        if (!settings.UsesWorldSpace)
            return particle;
        var toWorld = Object.WorldMatrix;
        particle.Position = Vector2.Transform(particle.Position, toWorld);
        particle.Velocity = Vector2.TransformNormal(particle.Velocity, toWorld);
        particle.Size *= Object.Scale.Y;
        return particle;
    }

    /// <summary>Random point in the emission area, with coordinates from -1 to 1.</summary>
    private Vector2 GetRandomPoint(ParticleSettings settings)
    {
        if (settings.HasRoundArea)
        {
            var (sin, cos) = MathF.SinCos(_random.Fraction * MathF.Tau);
            return new Vector2(cos, sin) * (settings.EmitsFromEdge ? 1 : MathF.Sqrt(_random.Fraction));
        }
        var at = new Vector2(_random.Range(-1f, 1f), _random.Range(-1f, 1f));
        if (!settings.EmitsFromEdge)
            return at;
        var side = _random.Chance(0.5f) ? 1 : -1;
        return _random.Chance(0.5f) ? at with { X = side } : at with { Y = side };
    }

    private float PickRandom(FloatRange range) => range.Min == range.Max ? range.Min : _random.Range(range.Min, range.Max);

    public void Update(float seconds)
    {
        var settings = Settings;
        var dragFactor = MathF.Exp(-settings.Drag * seconds);
        var aliveCount = 0;
        for (var i = 0; i < Count; i++)
        {
            ref var particle = ref _particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Lifetime)
                continue;
            particle.Velocity = particle.Velocity * dragFactor + settings.Gravity * seconds;
            particle.Position += (particle.Velocity + Wind) * seconds;
            particle.Rotation += particle.RotationSpeed * seconds;
            _particles[aliveCount++] = particle;
        }
        Count = aliveCount;
        if (!IsPlaying)
            return;
        _playSeconds += seconds;
        _pendingParticleCount += settings.ParticlesPerSecond * seconds;
        var dueCount = (int)_pendingParticleCount;
        _pendingParticleCount -= dueCount;
        Emit(dueCount);
        if (settings.PlaySeconds > 0 && _playSeconds >= settings.PlaySeconds)
            Stop();
    }

    protected internal override void Draw(Painter painter)
    {
        if (Count == 0)
            return;
        var settings = Settings;
        if (settings.UsesWorldSpace && Matrix3x2.Invert(Object.WorldMatrix, out var toLocal))
            painter.Transform(toLocal with { M12 = -toLocal.M12, M21 = -toLocal.M21, M32 = -toLocal.M32 });
        for (var i = 0; i < Count; i++)
        {
            ref readonly var particle = ref _particles[i];
            var age = particle.Age / particle.Lifetime;
            var size = particle.Size * (settings.SizeOverLifetime?.Evaluate(age) ?? 1);
            var color = settings.Colors[particle.ColorIndex];
            if (settings.EndColor is { } last)
                color = Color.Lerp(color, last, MathF.Round(age * ColorSteps) / ColorSteps);
            color *= Color;
            color = color.WithAlpha(color.A * (settings.AlphaOverLifetime?.Evaluate(age) ?? 1));
            var at = particle.Position with { Y = -particle.Position.Y };
            if (settings.Sprites.Count == 0)
            {
                painter.DrawBox(SkiaSharp.SKRect.Create(at.X - size / 2, at.Y - size / 2, size, size), color, size / 2);
                continue;
            }
            if (settings.Sprites[particle.SpriteIndex] is not { } sprite)
                continue;
            var rotation = particle.Rotation;
            if (settings.PointsForward)
                rotation += MathF.Atan2(particle.Velocity.Y, particle.Velocity.X) * 180 / MathF.PI;
            painter.DrawSprite(sprite, at, new Vector2(size * sprite.Source.Width / sprite.Source.Height, size), rotation, new Coloring(color));
        }
    }
}
