namespace Morvane.Game;

/// <summary>Fades sounds in and out. Doesn't use tweens, because a restart of the game ends all tweens, but not the sounds.</summary>
internal sealed class SoundFades
{
    private sealed class Fade
    {
        public float From, To, Seconds, Delay, Passed;
    }

    private readonly Dictionary<SoundData, Fade> _running = [];

    /// <summary>
    /// Starts a fade. Replaces a fade of the same sound that is still running. After a fade to 0, the sound is stopped and its volume is reset.
    /// </summary>
    public void Start(SoundData sound, float to, float seconds, float delay = 0)
    {
        _running[sound] = new Fade { From = sound.source.Volume, To = to, Seconds = seconds, Delay = delay };
        if (seconds <= 0 && delay <= 0)
            Step(sound, _running[sound], 0);
    }

    public void Kill(SoundData sound) => _running.Remove(sound);

    public void Update(float seconds)
    {
        foreach (var (sound, fade) in _running)
            Step(sound, fade, seconds);
    }

    private void Step(SoundData sound, Fade fade, float seconds)
    {
        fade.Passed += seconds;
        if (fade.Passed < fade.Delay)
            return;
        var part = fade.Seconds > 0 ? Math.Min((fade.Passed - fade.Delay) / fade.Seconds, 1) : 1;
        sound.source.Volume = fade.From + part * (fade.To - fade.From);
        if (part < 1)
            return;
        _running.Remove(sound);
        if (fade.To > 0)
            return;
        sound.source.Stop();
        sound.source.Volume = sound.volume;
    }
}
