namespace Morvane.Game;

/// <summary>Fades sounds in and out. Doesn't use tweens, because a restart of the game ends all tweens but not the sounds.</summary>
internal sealed class SoundFades
{
    private sealed class Fade
    {
        public float StartVolume, TargetVolume, Duration, Delay, Elapsed;
    }

    private readonly Dictionary<SoundData, Fade> _activeFades = [];

    /// <summary>
    /// Starts a fade, which replaces any running fade of the same sound. After a fade to 0, the sound is stopped and its volume is reset.
    /// </summary>
    public void Start(SoundData sound, float targetVolume, float duration, float delay = 0)
    {
        _activeFades[sound] = new Fade { StartVolume = sound.source.Volume, TargetVolume = targetVolume, Duration = duration, Delay = delay };
        if (duration <= 0 && delay <= 0)
            UpdateFade(sound, _activeFades[sound], 0);
    }

    public void Kill(SoundData sound) => _activeFades.Remove(sound);

    public void Update(float seconds)
    {
        foreach (var (sound, fade) in _activeFades)
            UpdateFade(sound, fade, seconds);
    }

    private void UpdateFade(SoundData sound, Fade fade, float seconds)
    {
        fade.Elapsed += seconds;
        if (fade.Elapsed < fade.Delay)
            return;
        var part = fade.Duration > 0 ? Math.Min((fade.Elapsed - fade.Delay) / fade.Duration, 1) : 1;
        sound.source.Volume = fade.StartVolume + part * (fade.TargetVolume - fade.StartVolume);
        if (part < 1)
            return;
        _activeFades.Remove(sound);
        if (fade.TargetVolume > 0)
            return;
        sound.source.Stop();
        sound.source.Volume = sound.volume;
    }
}
