namespace Morvane.Game;

// Sounds that are played in a series or chosen at random.
public sealed partial class AudioManager
{
    public void PlayRandomThunderSound()
    {
        if (IsSFXAllowed)
            thunderSfxList[App.Random.Range(0, thunderSfxList.Count)].source.Play(0);
    }

    /// <summary>Plays the ticks of the rising wisdom counter, and the chime at its end.</summary>
    public void PlayWisdomIncreaseSound(int p_amountOfWisdom)
    {
        if (IsSFXAllowed)
            Run(C_PlayWisdomIncrease(Math.Clamp(p_amountOfWisdom - 1, 1, 7)));
    }

    private IEnumerator<Wait> C_PlayWisdomIncrease(int tickCount)
    {
        yield return Wait.Seconds(0.1f);
        var tick = Find(E_AudioClipType.sfx_wisdom_increase_begin);
        for (var i = 0; i < tickCount; i++)
        {
            tick?.source.Play(0);
            yield return Wait.Seconds(0.065f);
        }
        Find(E_AudioClipType.sfx_wisdom_increase_end)?.source.Play(0);
    }

    /// <summary>Plays one sound per layer while the tiles of a board appear layer by layer.</summary>
    public void PlayTileFadeSounds(int p_layersAmount, float p_layerAnimationDuration)
    {
        if (IsSFXAllowed && Find(E_AudioClipType.sfx_flyingStones_v2) is { } sound)
            Run(C_PlayLayers(sound.sources.Take(p_layersAmount), p_layerAnimationDuration));
    }

    private static IEnumerator<Wait> C_PlayLayers(IEnumerable<AudioSource> sources, float secondsPerLayer)
    {
        foreach (var layer in sources)
        {
            layer.Play(0);
            yield return Wait.Seconds(secondsPerLayer);
        }
    }

    /// <summary>Plays a single sound while the tiles of a board appear layer by layer.</summary>
    public void PlayTilesSoundAlt3(int p_layersAmount, float p_layerAnimationDuration)
    {
        if (!IsSFXAllowed || Find(E_AudioClipType.sfx_starting_tiles_sound_alt3) is not { } sound)
            return;
        sound.source.Play(0);
        App.Tasks.RunDelayed(p_layersAmount * p_layerAnimationDuration, sound.source.Stop, Object);
    }
}
