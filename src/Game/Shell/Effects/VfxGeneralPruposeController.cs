namespace Morvane.Game;

/// <summary>Two effects that any screen can have played on one of its parts, in front of all screens.</summary>
public sealed class VfxGeneralPruposeController : Behaviour
{
    private Particles _attractor = null!, _explosion = null!;

    /// <summary>The first one, as long as it lives.</summary>
    public static VfxGeneralPruposeController? Instance { get; private set; }

    protected override void OnCreated()
    {
        if (Instance.IsAlive() && Instance.App == App)
        {
            Object.Destroy();
            return;
        }
        Instance = this;
        _attractor = Rect.AddRect("Attractor").Add(new Particles { Emission = Emissions.Attractor });
        _explosion = Rect.AddRect("Explosion").Add(new Particles { Emission = Emissions.Explosion });
    }

    /// <summary>Sparks gather there.</summary>
    public void TriggerAttractorParticles(UIRect target) => Play(_attractor, target);

    /// <summary>Sparks and stars burst out of it.</summary>
    public void TriggerExplosionParticles(UIRect target) => Play(_explosion, target);

    private static void Play(Particles effect, UIRect target)
    {
        // In a screen that closes it has shrunk already, and they would burst over what comes.
        if (target.GetInParents<ScreenBase>() is { isScreenOpen: false })
            return;
        effect.Object.Position = target.WorldBounds.Centre;
        effect.Play();
    }
}
