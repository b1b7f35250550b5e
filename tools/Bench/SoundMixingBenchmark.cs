using Morvane.Engine;

namespace Morvane.Bench;

/// <summary>Measures how long it takes to mix sounds. In a player's game, sounds are mixed on the sound device's thread.</summary>
internal static class SoundMixingBenchmark
{
    public static void MeasureMixingTime()
    {
        using var app = new App(new AppOptions { Name = "Bench", SimulatedStartTime = DateTime.UnixEpoch });
        var noise = new float[44100 * 2];
        for (var i = 0; i < noise.Length; i++)
            noise[i] = app.Random.Range(-0.1f, 0.1f);
        for (var i = 0; i < 32; i++)
        {
            var source = app.Audio.CreateSource();
            source.Clip = new AudioClip("noise", noise, 2, 44100);
            source.IsLooping = true;
            source.Play();
        }
        using var recording = app.Audio.StartRecording();
        List<double> mixingTimes = [];
        for (var i = 0; i < 15; i++)
            mixingTimes.Add(Report.MeasureMilliseconds(() => app.Step(1)));
        Report.WriteLine("mixing 32 sounds for a second", $"{Report.GetMedian(mixingTimes):0.00} ms", remark: "on the sound device's thread");
    }
}
