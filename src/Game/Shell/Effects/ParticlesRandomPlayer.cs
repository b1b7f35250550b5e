/*
 * Repeats a particle effect in one endless task, which TriggerParticles starts and disabling the
 * behaviour ends.
 */
namespace Morvane.Game;

/// <summary>Plays an effect for two seconds, again and again, with random pauses.</summary>
public sealed class ParticlesRandomPlayer(Particles vfxParticles) : Behaviour
{
    private TaskSlot _randomPlayerHandle = null!;

    protected override void OnCreated() => _randomPlayerHandle = new TaskSlot(App);

    protected override void OnDisabled()
    {
        _randomPlayerHandle.Kill();
        vfxParticles.Stop();
    }

    /// <summary>
    /// With Drop, a call while the loop is still running changes nothing, so repeated triggers
    /// can't start overlapping loops.
    /// </summary>
    public void TriggerParticles() => _randomPlayerHandle.Run(C_PlayAtRandomIntervals, OverlapMode.Drop, Object);

    private IEnumerator<Wait> C_PlayAtRandomIntervals()
    {
        while (true)
        {
            vfxParticles.Play();
            yield return Wait.Seconds(2);
            vfxParticles.Stop();
            yield return Wait.Seconds(App.Random.Range(8f, 15f));
        }
    }
}
