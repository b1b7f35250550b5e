using System.Collections.Concurrent;

namespace Morvane.Engine;

/// <summary>
/// Mixes all voices in small blocks of samples. Usually, this happens on the audio device's thread, which must never wait. So the mixer takes no locks,
/// and allocates memory only when more voices play at once than ever before. During a <see cref="Recording"/>, the main thread mixes the voices.
/// </summary>
internal sealed class Mixer
{
    public const int SampleRate = 48000;
    private const int FramesPerBlock = 128;

    private readonly ConcurrentQueue<Voice> _newVoices = new();
    private readonly List<Voice> _voices = new(64);
    private readonly Limiter _limiter = new(FramesPerBlock * 2);
    private readonly float[] _block = new float[FramesPerBlock * 2];
    private readonly float[] _scratch = new float[(FramesPerBlock * Voice.MaxClipFramesPerOutputFrame + 4) * 2];
    private int _blockPosition = FramesPerBlock * 2;
    private volatile bool _paused;
    private float _fadeGain = 1;

    /// <summary>Setting this to true fades out all voices within <see cref="FadeSeconds"/>, and then pauses them.</summary>
    public bool Paused { get => _paused; set => _paused = value; }
    public const float FadeSeconds = 0.02f;

    public void Add(Voice voice) => _newVoices.Enqueue(voice);

    /// <summary>Whether any voice is playing or about to start.</summary>
    public bool HasVoices => _voices.Count > 0 || !_newVoices.IsEmpty;

    /// <param name="output">Interleaved stereo samples.</param>
    /// <param name="decode">Called for each voice to decode the samples that it needs next. Null if other threads do that.</param>
    public void Mix(Span<float> output, Action<Voice>? decode = null)
    {
        while (output.Length > 0)
        {
            if (_blockPosition == _block.Length)
                MixBlock(decode);
            var count = Math.Min(output.Length, _block.Length - _blockPosition);
            _block.AsSpan(_blockPosition, count).CopyTo(output);
            _blockPosition += count;
            output = output[count..];
        }
    }

    private void MixBlock(Action<Voice>? decode)
    {
        _blockPosition = 0;
        Array.Clear(_block);
        if (_paused && _fadeGain == 0)
            return;
        AddNewVoices();
        foreach (var voice in _voices)
        {
            decode?.Invoke(voice);
            voice.Mix(_block, _scratch);
        }
        RemoveEndedVoices(mustDispose: decode is not null);
        _limiter.Apply(_block);
        if (_paused || _fadeGain < 1)
            Fade(_paused ? 0 : 1);
    }

    private void Fade(int targetGain)
    {
        const float Slope = 1 / (FadeSeconds * SampleRate * 2);
        for (var i = 0; i < _block.Length; i++)
        {
            _fadeGain = Math.Clamp(_fadeGain + (targetGain == 1 ? Slope : -Slope), 0, 1);
            _block[i] *= _fadeGain;
        }
    }

    /// <summary>Advances all voices without any output.</summary>
    public void Skip(int frameCount)
    {
        AddNewVoices();
        foreach (var voice in _voices)
            voice.Skip(frameCount);
        RemoveEndedVoices(mustDispose: true);
    }

    public void EndAllVoices()
    {
        AddNewVoices();
        foreach (var voice in _voices)
            voice.End();
        RemoveEndedVoices(mustDispose: true);
    }

    private void AddNewVoices()
    {
        while (_newVoices.TryDequeue(out var voice))
            _voices.Add(voice);
    }

    private void RemoveEndedVoices(bool mustDispose)
    {
        if (mustDispose)
            foreach (var voice in _voices)
                if (voice.HasEnded)
                    voice.Dispose();
        _voices.RemoveAll(static voice => voice.HasEnded);
    }
}
