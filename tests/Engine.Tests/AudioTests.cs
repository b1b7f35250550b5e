using SDL;

namespace Morvane.Engine.Tests;

public class AudioTests
{
    private const int SampleRate = 48000;

    /// <summary>Creates a sine wave, in which jumps and wrong volumes can be measured.</summary>
    private static AudioClip CreateTone(float seconds, float amplitude = 1, int hertz = 440)
    {
        var samples = new float[(int)(seconds * SampleRate)];
        for (var i = 0; i < samples.Length; i++)
            samples[i] = amplitude * MathF.Sin(i * hertz * MathF.Tau / SampleRate);
        return new AudioClip("tone", samples);
    }

    private static AudioClip OpenTick(bool isStreamed = false) =>
        new("tick", () => File.OpenRead(Path.Combine(AppContext.BaseDirectory, "Audio/tick.ogg"))) { IsStreamed = isStreamed };

    private static AudioSource CreateSource(App app, AudioClip clip)
    {
        var source = app.Audio.CreateSource();
        source.Clip = clip;
        return source;
    }

    [Fact]
    public void Without_speakers_sounds_still_advance_and_end_on_time()
    {
        using var app = TestApp.Start();
        var source = CreateSource(app, CreateTone(1));
        source.Play();
        Assert.True(source.IsPlaying);
        app.Run(0.5f);
        Assert.Equal(0.5, source.PositionSeconds, 0.02);
        source.Group.Paused = true;
        app.Run(0.5f);
        source.Group.Paused = false;
        Assert.Equal(0.5, source.PositionSeconds, 0.02);
        source.Pitch = 2;
        app.Run(0.2f);
        Assert.True(source.IsPlaying);
        app.Run(0.1f);
        Assert.False(source.IsPlaying);
        Assert.Equal(0, source.PositionSeconds);

        source.IsLooping = true;
        source.Pitch = 1;
        source.Play(startPositionSeconds: 0.7);
        app.Run(1.5f);
        Assert.Equal(0.2, source.PositionSeconds, 0.02);
        source.IsLooping = false;
        source.PositionSeconds = 0.9;
        app.Run(0.15f);
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void One_shots_overlap_and_stop_with_their_source()
    {
        using var app = TestApp.Start();
        var source = app.Audio.CreateSource();
        using var recording = app.Audio.StartRecording();
        source.PlayOneShot(CreateTone(0.4f, 0.2f));
        app.Run(0.2f);
        source.PlayOneShot(CreateTone(0.4f, 0.2f, 1000));
        app.Run(0.3f);
        Assert.True(source.IsPlaying);
        source.Stop();
        Assert.False(source.IsPlaying);
        app.Run(0.1f);
        Assert.Equal(0.2 * Math.Sqrt(0.5), recording.GetLoudness(0.05, 0.15), 0.01);
        Assert.Equal(0.2, recording.GetLoudness(0.25, 0.35), 0.01);
        Assert.Equal(0, recording.GetLoudness(0.55, 0.6));
    }

    [Fact]
    public void Samples_beyond_full_scale_are_clipped_and_do_not_overflow()
    {
        using var app = TestApp.Start();
        var source = CreateSource(app, CreateTone(1, 1.5f));
        source.Volume = 0.5f;
        source.Play();
        using var recording = app.Audio.StartRecording();
        app.Run(0.2f);
        Assert.Equal(0.419, recording.GetLoudness(0.05, 0.15), 0.01);
    }

    [Fact]
    public void Volumes_of_source_group_and_master_are_multiplied()
    {
        using var app = TestApp.Start();
        var source = CreateSource(app, CreateTone(2));
        source.Volume = 0.5f;
        source.Group = app.Audio.GetGroup("music");
        app.Audio.GetGroup("music").Volume = 0.5f;
        app.Audio.MasterDecibels = -6.0206f;
        source.Play();
        using var recording = app.Audio.StartRecording();
        app.Run(0.2f);
        app.Audio.MasterDecibels = -80;
        app.Run(0.2f);
        Assert.Equal(0.125 * Math.Sqrt(0.5), recording.GetLoudness(0.05, 0.15), 0.001);
        Assert.Equal(0, recording.GetLoudness(0.25, 0.4));
        Assert.True(source.IsPlaying);
    }

    /// <summary>A click is a difference between samples that is larger than any within the tone itself.</summary>
    [Fact]
    public void Starting_stopping_seeking_and_volume_changes_cause_no_clicks()
    {
        using var app = TestApp.Start();
        var source = CreateSource(app, CreateTone(5, 0.5f));
        source.Play();
        using var recording = app.Audio.StartRecording();
        Action[] changes = [() => source.PositionSeconds = 1.2345, () => source.Volume = 0.2f, () => source.Volume = 1, source.Play, source.Stop];
        foreach (var change in changes)
        {
            // Make the change in the middle of a wave, not at a zero crossing.
            app.Step(0.0207f);
            change();
            app.Run(0.05f);
        }
        var maxDifference = 0f;
        for (var i = 2; i < recording.Samples.Length; i++)
            maxDifference = Math.Max(maxDifference, Math.Abs(recording.Samples[i] - recording.Samples[i - 2]));
        Assert.InRange(maxDifference, 0.02f, 0.06f);
    }

    [Fact]
    public void Many_simultaneous_sounds_are_limited_without_hard_clipping()
    {
        using var app = TestApp.Start();
        using var recording = app.Audio.StartRecording();
        for (var i = 0; i < 32; i++)
            app.Audio.CreateSource().PlayOneShot(CreateTone(0.5f, 0.5f, 300 + i * 37));
        app.Run(0.5f);
        var maxAmplitude = 0f;
        var clippedSampleCount = 0;
        foreach (var sample in recording.Samples)
        {
            maxAmplitude = Math.Max(maxAmplitude, Math.Abs(sample));
            clippedSampleCount += Math.Abs(sample) > 0.96f ? 1 : 0;
        }
        Assert.InRange(maxAmplitude, 0.5f, 0.9701f);
        Assert.InRange(clippedSampleCount, 0, 100);
    }

    [Fact]
    public void A_sound_file_plays_the_same_whether_streamed_or_kept_in_memory()
    {
        float[] Record(bool isStreamed)
        {
            using var app = TestApp.Start();
            var source = CreateSource(app, OpenTick(isStreamed));
            source.IsLooping = true;
            source.Play(startPositionSeconds: 0.03);
            using var recording = app.Audio.StartRecording();
            // Play for longer than a streamed sound is decoded in advance.
            app.Run(8);
            return recording.Samples.ToArray();
        }
        Assert.Equal(0.07f, OpenTick().DurationSeconds, 2);
        var streamed = Record(true);
        // Decoded samples are stored with 16 bits, so small differences are allowed.
        Assert.All(Record(false).Zip(streamed), both => Assert.Equal(both.First, both.Second, 0.0001f));
        Assert.Contains(streamed, sample => sample > 0.1f);
    }

    [Fact]
    public void Sounds_can_be_loaded_by_address_and_faded_out()
    {
        using var app = TestApp.Start();
        app.Content.Folders.Add(AppContext.BaseDirectory);
        var tick = app.Content.Load<AudioClip>("Audio/tick.ogg");
        app.Step(0.01f);
        var source = CreateSource(app, tick.Asset!);
        source.IsLooping = true;
        source.Play();
        source.FadeTo(0, 0.5f).SetEase(Ease.Linear);
        app.Run(0.25f);
        Assert.Equal(0.5f, source.Volume, 0.05f);
        app.Run(0.3f);
        Assert.Equal(0, source.Volume);
    }

    [Fact]
    public void Invalid_sound_files_are_rejected() =>
        Assert.Throws<InvalidDataException>(() => new AudioClip("text", () => new MemoryStream(new byte[100])));

    /// <summary>Games wait for the end of a sound, so a damaged or deleted file must not seem to play forever.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_sound_that_cannot_be_decoded_ends_and_is_reported(bool isStreamed)
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var bytes = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Audio/tick.ogg"));
        var source = CreateSource(app, new AudioClip("torn", () => new MemoryStream(bytes)) { IsStreamed = isStreamed });
        bytes.AsSpan(100, 3000).Clear();
        source.Play();
        using var recording = app.Audio.StartRecording();
        app.Run(0.05f);
        Assert.False(source.IsPlaying);
        Assert.Single(errors);
    }

    [Fact]
    public void Mixing_allocates_nothing()
    {
        using var app = TestApp.Start();
        var mixer = new Mixer();
        var source = app.Audio.CreateSource();
        source.IsLooping = true;
        for (var i = 0; i < 32; i++)
            mixer.Add(new Voice(source, CreateTone(0.1f), 0.1f, 0));
        var output = new float[2000];
        TestApp.AssertAllocatesNothing(() =>
        {
            for (var i = 0; i < 50; i++)
                mixer.Mix(output);
        });
    }

    /// <summary>SDL's dummy driver stands in for a real device. With the driver "none" there is no device.</summary>
    [Theory]
    [InlineData("dummy")]
    [InlineData("none")]
    public void Sounds_end_with_and_without_an_audio_device(string driver)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, driver);
        using var app = TestApp.Start();
        app.Audio.UsesAudioDevice = true;
        var source = CreateSource(app, OpenTick());
        source.Play();
        var watch = System.Diagnostics.Stopwatch.StartNew();
        var steps = 0;
        while (source.IsPlaying && steps < 3000)
        {
            Thread.Sleep(5);
            app.Step(0.005f);
            steps++;
        }
        // On a busy machine the device may request each piece late. After a second without a request, the sound advances without the device.
        Assert.InRange(steps * 0.005f, 0, 10);
        Assert.InRange(watch.ElapsedMilliseconds, 60, long.MaxValue);
    }

    /// <summary>
    /// SDL's disk driver writes to a file instead of a device. The first file simulates a device that fails: it can't be opened, like a device that
    /// another program uses, or can't be written, like a device that was unplugged. The second file works, and grows as long as it is in use.
    /// </summary>
    [Theory]
    [InlineData("/missing/device")]
    [InlineData("/dev/full")]
    public void An_audio_device_is_opened_when_it_appears_and_released_in_the_background(string firstFile)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, firstFile);
        using var app = TestApp.Start();
        app.Audio.UsesAudioDevice = true;
        var source = CreateSource(app, OpenTick());
        source.IsLooping = true;
        source.Play();
        var secondFile = new FileInfo(Path.Combine(app.Storage.Home, "device"));
        for (var steps = 0; steps < 3000 && secondFile is not { Exists: true, Length: > 0 }; steps++)
        {
            if (steps == 100)
                SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, secondFile.FullName);
            Thread.Sleep(5);
            app.Step(0.02f);
            secondFile.Refresh();
        }
        Assert.True(secondFile is { Exists: true, Length: > 0 });
        app.SetBackground(true);
        Assert.True(SpinWait.SpinUntil(() => !IsGrowing(), 20_000));
        app.SetBackground(false);
        Assert.True(SpinWait.SpinUntil(IsGrowing, 20_000));

        bool IsGrowing()
        {
            app.Step(0.02f);
            secondFile.Refresh();
            var before = secondFile.Length;
            Thread.Sleep(100);
            secondFile.Refresh();
            return secondFile.Length != before;
        }
    }

    /// <summary>A named pipe stands in for a busy sound server: opening it blocks until the test reads from it.</summary>
    [Fact]
    public async Task An_audio_device_that_takes_long_to_open_is_kept()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows has no named pipes in the file system");
        using var app = TestApp.Start();
        var pipe = Path.Combine(Directory.CreateDirectory(app.Storage.Home).FullName, "device");
        System.Diagnostics.Process.Start("mkfifo", [pipe]).WaitForExit();
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DRIVER, "disk");
        SDL3.SDL_SetHint(SDL3.SDL_HINT_AUDIO_DISK_OUTPUT_FILE, pipe);
        app.Audio.UsesAudioDevice = true;
        var source = CreateSource(app, OpenTick());
        source.IsLooping = true;
        source.Play();
        app.Run(8);
        var readTask = Task.Run(() =>
        {
            using var device = File.OpenRead(pipe);
            return device.ReadAtLeast(new byte[200_000], 200_000, throwOnEndOfStream: false);
        });
        Assert.True(SpinWait.SpinUntil(() =>
        {
            Thread.Sleep(5);
            app.Step(0.005f);
            return readTask.IsCompleted;
        }, 20_000));
        Assert.Equal(200_000, await readTask);
    }
}
