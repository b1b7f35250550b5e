namespace Morvane.Game;

/// <summary>Pools of effects that are played on tiles.</summary>
public sealed class ParticleSystemsManager : Behaviour
{
    /// <summary>Null outside of a level.</summary>
    public static ParticleSystemsManager? Instance { get; private set; }

    public ParticleSystemPool selectedParticlesPool { get; private set; } = null!;

    /// <summary>Effect that is played when a hidden tile is revealed and its question mark bursts.</summary>
    public ParticleSystemPool questionMarkExplotionPool { get; private set; } = null!;

    public QuestionMarkRevealVFXPool questionMarkRevealVFXPool { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        questionMarkRevealVFXPool = Object.AddChild("Pool").Add(new QuestionMarkRevealVFXPool(sceneObject =>
        {
            sceneObject.Add(FrontSortingGroup);
            return sceneObject.Add<QuestionMarkRevealEffect>();
        }));
        selectedParticlesPool = AddPool(BoardEmissions.SelectedTileSparks);
        questionMarkExplotionPool = AddPool(BoardEmissions.QuestionMarkBurst);
    }

    private ParticleSystemPool AddPool(ParticleSettings emission) => Object.AddChild("Pool").Add(new ParticleSystemPool(sceneObject =>
    {
        sceneObject.Add(FrontSortingGroup);
        return sceneObject.Add(new Particles { Settings = emission });
    }));

    /// <summary>
    /// Sorting group that draws an effect in front of the tiles. The effect may be attached to a tile, and would otherwise be sorted within the
    /// tile's group.
    /// </summary>
    private static SortingGroup FrontSortingGroup => new() { SortingLayer = "UI", SortingOrder = 20 };

    /// <summary>Removes effects from tiles. Tiles aren't destroyed with the level, so effects would otherwise stay attached to them.</summary>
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
