using SDL;

namespace Morvane.Engine.Tests;

public class AudioTests
{
    private const int Rate = 48000;

    /// <summary>A pure tone, which shows each jump and each wrong volume.</summary>
    private static AudioClip Tone(float seconds, float height = 1, int hertz = 440)
    {
        var samples = new float[(int)(seconds * Rate)];
        for (var i = 0; i < samples.Length; i++)
            samples[i] = height * MathF.Sin(i * hertz * MathF.Tau / Rate);
        return new AudioClip("tone", samples);
    }

    private static AudioClip Tick(bool streamed = false) =>
        new("tick", () => File.OpenRead(Path.Combine(AppContext.BaseDirectory, "Audio/tick.ogg"))) { Streamed = streamed };

    private static AudioSource Source(App app, AudioClip clip)
    {
        var source = app.Audio.AddSource();
        source.Clip = clip;
        return source;
    }

    [Fact]
    public void Unheard_sounds_take_their_time()
    {
        using var app = TestApp.Start();
        var source = Source(app, Tone(1));
        source.Play();
        Assert.True(source.Playing);
        app.Run(0.5f);
        Assert.Equal(0.5, source.Position, 0.02);
        source.Group.Rests = true;
        app.Run(0.5f);
        source.Group.Rests = false;
        Assert.Equal(0.5, source.Position, 0.02);
        source.Pitch = 2;
        app.Run(0.2f);
        Assert.True(source.Playing);
        app.Run(0.1f);
        Assert.False(source.Playing);
        Assert.Equal(0, source.Position);

        source.Loop = true;
        source.Pitch = 1;
        source.Play(from: 0.7);
        app.Run(1.5f);
        Assert.Equal(0.2, source.Position, 0.02);
        source.Loop = false;
        source.Position = 0.9;
        app.Run(0.15f);
        Assert.False(source.Playing);
    }

    [Fact]
    public void One_shots_overlap_and_stop_with_their_source()
    {
        using var app = TestApp.Start();
        var source = app.Audio.AddSource();
        using var recording = app.Audio.Record();
        source.PlayOneShot(Tone(0.4f, 0.2f));
        app.Run(0.2f);
        source.PlayOneShot(Tone(0.4f, 0.2f, 1000));
        app.Run(0.3f);
        Assert.True(source.Playing);
        source.Stop();
        Assert.False(source.Playing);
        app.Run(0.1f);
        Assert.Equal(0.2 * Math.Sqrt(0.5), recording.Loudness(0.05, 0.15), 0.01);
        Assert.Equal(0.2, recording.Loudness(0.25, 0.35), 0.01);
        Assert.Equal(0, recording.Loudness(0.55, 0.6));
    }

    [Fact]
    public void What_is_too_loud_is_cut_off_and_does_not_crack()
    {
        using var app = TestApp.Start();
        var source = Source(app, Tone(1, 1.5f));
        source.Volume = 0.5f;
        source.Play();
        using var recording = app.Audio.Record();
        app.Run(0.2f);
        Assert.Equal(0.419, recording.Loudness(0.05, 0.15), 0.01);
    }

    [Fact]
    public void All_volumes_multiply()
    {
        using var app = TestApp.Start();
        var source = Source(app, Tone(2));
        source.Volume = 0.5f;
        source.Group = app.Audio.Group("music");
        app.Audio.Group("music").Volume = 0.5f;
        app.Audio.MasterDecibels = -6.0206f;
        source.Play();
        using var recording = app.Audio.Record();
        app.Run(0.2f);
        app.Audio.MasterDecibels = -80;
        app.Run(0.2f);
        Assert.Equal(0.125 * Math.Sqrt(0.5), recording.Loudness(0.05, 0.15), 0.001);
        Assert.Equal(0, recording.Loudness(0.25, 0.4));
        Assert.True(source.Playing);
    }

    /// <summary>A click is a jump between two samples that the tone itself does not have.</summary>
    [Fact]
    public void Nothing_clicks()
    {
        using var app = TestApp.Start();
        var source = Source(app, Tone(5, 0.5f));
        source.Play();
        using var recording = app.Audio.Record();
        Action[] changes = [() => source.Position = 1.2345, () => source.Volume = 0.2f, () => source.Volume = 1, source.Play, source.Stop];
        foreach (var change in changes)
        {
            // Somewhere in a wave, not where it crosses zero.
            app.Step(0.0207f);
            change();
            app.Run(0.05f);
        }
        var steepest = 0f;
        for (var i = 2; i < recording.Samples.Length; i++)
            steepest = Math.Max(steepest, Math.Abs(recording.Samples[i] - recording.Samples[i - 2]));
        Assert.InRange(steepest, 0.02f, 0.06f);
    }

    [Fact]
    public void A_crowd_is_turned_down_but_not_cut_off()
    {
        using var app = TestApp.Start();
        using var recording = app.Audio.Record();
        for (var i = 0; i < 32; i++)
            app.Audio.AddSource().PlayOneShot(Tone(0.5f, 0.5f, 300 + i * 37));
        app.Run(0.5f);
        var (loudest, cut) = (0f, 0);
        foreach (var sample in recording.Samples)
        {
            loudest = Math.Max(loudest, Math.Abs(sample));
            cut += Math.Abs(sample) > 0.96f ? 1 : 0;
        }
        Assert.InRange(loudest, 0.5f, 0.9701f);
        Assert.InRange(cut, 0, 100);
    }

    [Fact]
    public void A_file_sounds_the_same_streamed_or_kept()
    {
        float[] Hear(bool streamed)
        {
            using var app = TestApp.Start();
            var source = Source(app, Tick(streamed));
            source.Loop = true;
            source.Play(from: 0.03);
            using var recording = app.Audio.Record();
            // Longer than what is kept ahead.
            app.Run(8);
            return recording.Samples.ToArray();
        }
        Assert.Equal(0.07f, Tick().Length, 2);
        var streamed = Hear(true);
        // It is kept in sixteen bits.
        Assert.All(Hear(false).Zip(streamed), both => Assert.Equal(both.First, both.Second, 0.0001f));
        Assert.Contains(streamed, sample => sample > 0.1f);
    }

    [Fact]
    public void Sounds_load_by_address_and_fade()
    {
        using var app = TestApp.Start();
        app.Content.Folders.Add(AppContext.BaseDirectory);
        var tick = app.Content.Load<AudioClip>("Audio/tick.ogg");
        app.Step(0.01f);
        var source = Source(app, tick.Asset!);
        source.Loop = true;
        source.Play();
        source.FadeTo(0, 0.5f).Ease(Ease.Linear);
        app.Run(0.25f);
        Assert.Equal(0.5f, source.Volume, 0.05f);
        app.Run(0.3f);
        Assert.Equal(0, source.Volume);
    }

    [Fact]
    public void What_is_no_sound_is_refused() =>
        Assert.Throws<InvalidDataException>(() => new AudioClip("text", () => new MemoryStream(new byte[100])));

    /// <summary>A file that is damaged, or gone by now, must not keep a game waiting for its end.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_can_not_be_decoded_ends(bool streamed)
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var bytes = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Audio/tick.ogg"));
        var source = Source(app, new AudioClip("torn", () => new MemoryStream(bytes)) { Streamed = streamed });
        bytes.AsSpan(100, 3000).Clear();
        source.Play();
        using var recording = app.Audio.Record();
        app.Run(0.05f);
        Assert.False(source.Playing);
        Assert.Single(errors);
    }

    [Fact]
    public void Mixing_allocates_nothing()
    {
        using var app = TestApp.Start();
        var mixer = new Mixer();
        var source = app.Audio.AddSource();
        source.Loop = true;
        for (var i = 0; i < 32; i++)
            mixer.Add(new Voice(source, Tone(0.1f), 0.1f, 0));
        var output = new float[2000];
        TestApp.AllocatesNothing(() =>
        {
            for (var i = 0; i < 50; i++)
                mixer.Mix(output);
        });
    }

    /// <summary>With and without a device a sound ends when it should: one that plays to nobody stands in for the real one.</summary>
    [Theory]
    [InlineData("dummy")]
    [InlineData("none")]
    public void Sounds_end_with_any_device_or_none(string driver)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, driver);
        using var app = TestApp.Start();
        app.Audio.UseSpeakers = true;
        var source = Source(app, Tick());
        source.Play();
        var (watch, steps) = (System.Diagnostics.Stopwatch.StartNew(), 0);
        while (source.Playing && steps < 3000)
        {
            Thread.Sleep(5);
            app.Step(0.005f);
            steps++;
        }
        // On a busy machine a device asks for more late, piece after piece; after a second of silence the sound goes on without it.
        Assert.InRange(steps * 0.005f, 0, 10);
        Assert.InRange(watch.ElapsedMilliseconds, 60, long.MaxValue);
    }

    /// <summary>
    /// A file stands in for the device: one that can't be opened, as if another program had it, and one that is lost with the first sound. It grows
    /// as long as it is in use.
    /// </summary>
    [Theory]
    [InlineData("/missing/device")]
    [InlineData("/dev/full")]
    public void A_device_is_found_that_comes_later_and_given_back_in_the_background(string first)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, first);
        using var app = TestApp.Start();
        app.Audio.UseSpeakers = true;
        var source = Source(app, Tick());
        source.Loop = true;
        source.Play();
        var second = new FileInfo(Path.Combine(app.Storage.Home, "device"));
        for (var steps = 0; steps < 3000 && second is not { Exists: true, Length: > 0 }; steps++)
        {
            if (steps == 100)
                SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, second.FullName);
            Thread.Sleep(5);
            app.Step(0.02f);
            second.Refresh();
        }
        Assert.True(second is { Exists: true, Length: > 0 });
        app.SetBackground(true);
        Assert.True(SpinWait.SpinUntil(() => !Grows(), 20_000));
        app.SetBackground(false);
        Assert.True(SpinWait.SpinUntil(Grows, 20_000));

        bool Grows()
        {
            app.Step(0.02f);
            second.Refresh();
            var before = second.Length;
            Thread.Sleep(100);
            second.Refresh();
            return second.Length != before;
        }
    }

    /// <summary>A pipe stands in for a sound server that is busy: it opens as soon as somebody reads from it.</summary>
    [Fact]
    public async Task A_device_that_takes_long_to_open_is_kept()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "There are no such pipes");
        using var app = TestApp.Start();
        var pipe = Path.Combine(Directory.CreateDirectory(app.Storage.Home).FullName, "device");
        System.Diagnostics.Process.Start("mkfifo", [pipe]).WaitForExit();
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, pipe);
        app.Audio.UseSpeakers = true;
        var source = Source(app, Tick());
        source.Loop = true;
        source.Play();
        app.Run(8);
        var hearing = Task.Run(() =>
        {
            using var device = File.OpenRead(pipe);
            return device.ReadAtLeast(new byte[200_000], 200_000, throwOnEndOfStream: false);
        });
        Assert.True(SpinWait.SpinUntil(() =>
        {
            Thread.Sleep(5);
            app.Step(0.005f);
            return hearing.IsCompleted;
        }, 20_000));
        Assert.Equal(200_000, await hearing);
    }
}
