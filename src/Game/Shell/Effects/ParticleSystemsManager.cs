namespace Morvane.Game;

/// <summary>The effects that tiles take while they need them.</summary>
public sealed class ParticleSystemsManager : Behaviour
{
    /// <summary>None outside of a level.</summary>
    public static ParticleSystemsManager? Instance { get; private set; }

    /// <summary>Round a tile that is held.</summary>
    public ParticleSystemPool selectedParticlesPool { get; private set; } = null!;

    /// <summary>When a question mark turns out to be a tile.</summary>
    public ParticleSystemPool questionMarkExplotionPool { get; private set; } = null!;

    public QuestionMarkRevealVFXPool questionMarkRevealVFXPool { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        questionMarkRevealVFXPool = Object.AddChild("Pool").Add(new QuestionMarkRevealVFXPool(place =>
        {
            place.Add(InFront);
            return place.Add<QuestionMarkRevealEffect>();
        }));
        selectedParticlesPool = AddPool(Emissions.SelectedTile);
        questionMarkExplotionPool = AddPool(Emissions.QuestionMarkBurst);
    }

    private ParticleSystemPool AddPool(Emission emission) => Object.AddChild("Pool").Add(new ParticleSystemPool(place =>
    {
        place.Add(InFront);
        return place.Add(new Particles { Emission = emission });
    }));

    /// <summary>A group of its own: it may be hung on a tile that stands in a group itself.</summary>
    private static SortingGroup InFront => new() { Layer = "UI", Order = 20 };

    /// <summary>Some hang on tiles, which outlive the level.</summary>
    protected override void OnDisabled()
    {
        selectedParticlesPool.ClearPool();
        questionMarkExplotionPool.ClearPool();
        questionMarkRevealVFXPool.ClearPool();
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }
}
