using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>One plucked note, played at five heights that always sound well together.</summary>
public sealed class StageChimes
{
    private const int Rate = 24000;
    private static readonly float[] Scale = [1, 9 / 8f, 5 / 4f, 3 / 2f, 5 / 3f];
    private readonly AudioSource[] _notes;

    public StageChimes(App app)
    {
        var samples = new float[Rate / 2];
        for (var i = 0; i < samples.Length; i++)
        {
            var (time, turn) = (i / (float)Rate, i * 587.33f * MathF.Tau / Rate);
            samples[i] = 0.25f * MathF.Exp(-9 * time) * (MathF.Sin(turn) + 0.4f * MathF.Exp(-20 * time) * MathF.Sin(3 * turn));
        }
        var pluck = new AudioClip("pluck", samples, rate: Rate);
        _notes = Array.ConvertAll(Scale, pitch =>
        {
            var note = app.Audio.AddSource();
            (note.Clip, note.Pitch) = (pluck, pitch);
            return note;
        });
    }

    public void Ring(int height) => _notes[height % _notes.Length].Play();
}
