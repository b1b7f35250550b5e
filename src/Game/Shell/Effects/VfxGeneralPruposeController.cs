namespace Morvane.Game;

/// <summary>Plays effects on elements of any screen. The effects are drawn in front of all screens.</summary>
public sealed class VfxGeneralPruposeController : Behaviour
{
    private Particles _gatheringSparks = null!, _explosion = null!;

    /// <summary>The only instance. Further instances destroy themselves.</summary>
    public static VfxGeneralPruposeController? Instance { get; private set; }

    protected override void OnCreated()
    {
        if (Instance.IsAlive() && Instance.App == App)
        {
            Object.Destroy();
            return;
        }
        Instance = this;
        _gatheringSparks = Rect.AddRect("Attractor").Add(new Particles { Settings = Emissions.GatheringSparks });
        _explosion = Rect.AddRect("Explosion").Add(new Particles { Settings = Emissions.Explosion });
    }

    /// <summary>Shows sparks that gather on an element.</summary>
    public void TriggerAttractorParticles(UIRect target) => Play(_gatheringSparks, target);

    /// <summary>Shows sparks and stars that burst out of an element.</summary>
    public void TriggerExplosionParticles(UIRect target) => Play(_explosion, target);

    private static void Play(Particles effect, UIRect target)
    {
        // Don't play the effect if the screen is closing, otherwise it would appear on the screen below.
        if (target.GetBehaviourInParents<ScreenBase>() is { isScreenOpen: false })
            return;
        effect.Object.Position = target.WorldBounds.Centre;
        effect.Play();
    }
}
