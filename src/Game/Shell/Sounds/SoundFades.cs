namespace Morvane.Game;

/// <summary>Fades sounds in and out. Doesn't use tweens, because a restart of the game ends all tweens but not the sounds.</summary>
public sealed class SoundFades
{
    /// <summary>Volume factor for all music, which should be quieter than the sound effects.</summary>
    private const float MusicVolumeFactor = 0.25f;

    /// <summary>A change of a sound's volume. If the target is 0, the sound stops at the end.</summary>
    private sealed class Fade
    {
        public float StartVolume, TargetVolume, DurationSeconds, DelaySeconds, ElapsedSeconds;
    }

    private readonly Dictionary<SoundData, Fade> _activeFades = [];

    /// <summary>Plays a track from its beginning, and raises its volume from 0 to the usual one for music.</summary>
    public void PlayMusic(SoundData track, float fadeInSeconds) => PlayFadingIn(track, MusicVolumeFactor * track.volume, fadeInSeconds);

    /// <summary>Plays a sound from its beginning, and raises its volume from 0 to the given value.</summary>
    public void PlayFadingIn(SoundData sound, float volume, float seconds)
    {
        CancelFade(sound);
        sound.source.Volume = 0;
        sound.source.Play(0);
        StartFade(sound, volume, seconds);
    }

    /// <summary>Fades out a sound if it is playing, and then stops it. With 0 seconds, it stops immediately.</summary>
    public void FadeOut(SoundData sound, float seconds)
    {
        if (sound.source.IsPlaying)
            StartFade(sound, 0, seconds);
    }

    /// <summary>
    /// Starts a fade, which replaces any running fade of the same sound. After a fade to 0, the sound is stopped and its volume is reset.
    /// </summary>
    public void StartFade(SoundData sound, float targetVolume, float durationSeconds, float delaySeconds = 0)
    {
        var fade = new Fade
        {
            StartVolume = sound.source.Volume, TargetVolume = targetVolume, DurationSeconds = durationSeconds, DelaySeconds = delaySeconds,
        };
        _activeFades[sound] = fade;
        var isImmediate = durationSeconds <= 0 && delaySeconds <= 0;
        if (isImmediate)
            UpdateFade(sound, fade, 0);
    }

    public void CancelFade(SoundData sound) => _activeFades.Remove(sound);

    public void Update(float seconds)
    {
        // UpdateFade removes completed fades. Dictionaries allow this during an enumeration.
        foreach (var (sound, fade) in _activeFades)
            UpdateFade(sound, fade, seconds);
    }

    private void UpdateFade(SoundData sound, Fade fade, float seconds)
    {
        fade.ElapsedSeconds += seconds;
        if (fade.ElapsedSeconds < fade.DelaySeconds)
            return;
        var secondsSinceStart = fade.ElapsedSeconds - fade.DelaySeconds;
        var progress = fade.DurationSeconds > 0 ? Math.Min(secondsSinceStart / fade.DurationSeconds, 1) : 1;
        sound.source.Volume = fade.StartVolume + progress * (fade.TargetVolume - fade.StartVolume);
        if (progress < 1)
            return;
        _activeFades.Remove(sound);
        if (fade.TargetVolume > 0)
            return;
        sound.source.Stop();
        sound.source.Volume = sound.volume;
    }
}
