using System.Numerics;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Emitter of a particle effect, in the world or in the user interface.</summary>
public sealed class Particles : Visual, IUpdate
{
    private struct Particle
    {
        public Vector2 Position, Velocity;
        public float Age, Life, Size, Rotation, Spin;
        public short Sprite, Color;
    }

    private Particle[] _living = new Particle[16];
    private RandomSource _random = null!;
    private float _owed, _played;

    public Emission Emission { get; set; } = new();

    /// <summary>Additional velocity of all particles.</summary>
    public Vector2 Wind { get; set; }

    /// <summary>Whether new particles are emitted.</summary>
    public bool Playing { get; private set; }
    public int Count { get; private set; }

    public override Box Bounds => Object is UIRect rect ? rect.Bounds : Box.Around(Vector2.Zero, Emission.Area ?? Vector2.Zero);

    // Use a separate random source, otherwise effects would change the random numbers of the game.
    protected override void OnCreated() => _random = new RandomSource(Id);

    public void Play()
    {
        Playing = true;
        (_owed, _played) = (0, 0);
        Emit(Emission.Burst);
    }

    /// <summary>Stops emitting new particles. Existing ones stay until the end of their life.</summary>
    public void Stop() => Playing = false;

    public void Clear() => Count = 0;

    public void Emit(int count)
    {
        if (Count + count > _living.Length)
            Array.Resize(ref _living, Math.Max(Count + count, _living.Length * 2));
        for (; count > 0; count--)
            _living[Count++] = Make();
    }

    private Particle Make()
    {
        var emission = Emission;
        var bounds = Bounds;
        var middle = bounds.Centre;
        var from = Place(emission) * (emission.Area ?? bounds.Size) / 2;
        var degrees = Draw(emission.Direction);
        if (emission.Outwards && from != Vector2.Zero)
            degrees += MathF.Atan2(from.Y, from.X) * 180 / MathF.PI;
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        var particle = new Particle
        {
            Position = middle + from,
            Velocity = new Vector2(cos, sin) * Draw(emission.Speed),
            Life = MathF.Max(Draw(emission.Life), 0.001f),
            Size = Draw(emission.Size),
            Rotation = Draw(emission.Rotation),
            Spin = Draw(emission.Spin),
            Sprite = (short)_random.Range(0, emission.Sprites.Count),
            Color = (short)_random.Range(0, emission.Colors.Count),
        };
        if (!emission.StaysBehind)
            return particle;
        var toWorld = Object.ToWorld;
        particle.Position = Vector2.Transform(particle.Position, toWorld);
        particle.Velocity = Vector2.TransformNormal(particle.Velocity, toWorld);
        particle.Size *= Object.Scale.Y;
        return particle;
    }

    /// <summary>Random point in the emission area, with coordinates from -1 to 1.</summary>
    private Vector2 Place(Emission emission)
    {
        if (emission.Round)
        {
            var (sin, cos) = MathF.SinCos(_random.Value * MathF.Tau);
            return new Vector2(cos, sin) * (emission.FromEdge ? 1 : MathF.Sqrt(_random.Value));
        }
        var at = new Vector2(_random.Range(-1f, 1f), _random.Range(-1f, 1f));
        if (!emission.FromEdge)
            return at;
        var side = _random.Chance(0.5f) ? 1 : -1;
        return _random.Chance(0.5f) ? at with { X = side } : at with { Y = side };
    }

    private float Draw(Spread spread) => spread.From == spread.To ? spread.From : _random.Range(spread.From, spread.To);

    public void Update(float seconds)
    {
        var emission = Emission;
        var slowed = MathF.Exp(-emission.Drag * seconds);
        var kept = 0;
        for (var i = 0; i < Count; i++)
        {
            ref var particle = ref _living[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Life)
                continue;
            particle.Velocity = particle.Velocity * slowed + emission.Gravity * seconds;
            particle.Position += (particle.Velocity + Wind) * seconds;
            particle.Rotation += particle.Spin * seconds;
            _living[kept++] = particle;
        }
        Count = kept;
        if (!Playing)
            return;
        _played += seconds;
        _owed += emission.Rate * seconds;
        var due = (int)_owed;
        _owed -= due;
        Emit(due);
        if (emission.Duration > 0 && _played >= emission.Duration)
            Stop();
    }

    protected internal override void Draw(Painter painter)
    {
        if (Count == 0)
            return;
        var emission = Emission;
        if (emission.StaysBehind && Matrix3x2.Invert(Object.ToWorld, out var toLocal))
            painter.Transform(toLocal with { M12 = -toLocal.M12, M21 = -toLocal.M21, M32 = -toLocal.M32 });
        for (var i = 0; i < Count; i++)
        {
            ref readonly var particle = ref _living[i];
            var age = particle.Age / particle.Life;
            var size = particle.Size * (emission.Growth?.At(age) ?? 1);
            var color = emission.Colors[particle.Color];
            if (emission.LastColor is { } last)
                color = Color.Lerp(color, last, MathF.Round(age * Shades) / Shades);
            color *= Color;
            color = color.WithAlpha(color.A * (emission.Fade?.At(age) ?? 1));
            var at = particle.Position with { Y = -particle.Position.Y };
            if (emission.Sprites.Count == 0)
            {
                painter.DrawBox(SkiaSharp.SKRect.Create(at.X - size / 2, at.Y - size / 2, size, size), color, size / 2);
                continue;
            }
            if (emission.Sprites[particle.Sprite] is not { } sprite)
                continue;
            var rotation = particle.Rotation;
            if (emission.Heading)
                rotation += MathF.Atan2(particle.Velocity.Y, particle.Velocity.X) * 180 / MathF.PI;
            painter.DrawSprite(sprite, at, new Vector2(size * sprite.Source.Width / sprite.Source.Height, size), rotation, new Coloring(color));
        }
    }

    /// <summary>Number of colour steps in a particle's life. Each needs a colour filter of its own, so there can't be many.</summary>
    private const float Shades = 24;
}
