using System.Collections.Concurrent;

namespace Morvane.Engine;

/// <summary>
/// Mixes all voices in small blocks of samples. This happens on the audio device's thread, which must never wait. So the mixer takes no locks, and
/// allocates memory only when more voices play at once than ever before.
/// </summary>
internal sealed class Mixer
{
    public const int Rate = 48000;
    private const int Piece = 128;

    private readonly ConcurrentQueue<Voice> _new = new();
    private readonly List<Voice> _voices = new(64);
    private readonly Limiter _limiter = new(Piece * 2);
    private readonly float[] _piece = new float[Piece * 2];
    private readonly float[] _scratch = new float[(Piece * Voice.MaxStep + 4) * 2];
    private int _used = Piece * 2;
    private volatile bool _hushed;
    private float _loudness = 1;

    /// <summary>If set to true, all voices fade out within <see cref="HushSeconds"/> and are then paused, until this is set to false.</summary>
    public bool Hushed { get => _hushed; set => _hushed = value; }
    public const float HushSeconds = 0.02f;

    public void Add(Voice voice) => _new.Enqueue(voice);

    /// <summary>Whether any voice is playing or about to start.</summary>
    public bool Busy => _voices.Count > 0 || !_new.IsEmpty;

    /// <param name="output">Interleaved stereo samples.</param>
    /// <param name="fetch">Called for each voice to decode the samples that it needs next. Null if other threads do that.</param>
    public void Mix(Span<float> output, Action<Voice>? fetch = null)
    {
        while (output.Length > 0)
        {
            if (_used == _piece.Length)
                MixPiece(fetch);
            var count = Math.Min(output.Length, _piece.Length - _used);
            _piece.AsSpan(_used, count).CopyTo(output);
            _used += count;
            output = output[count..];
        }
    }

    private void MixPiece(Action<Voice>? fetch)
    {
        _used = 0;
        Array.Clear(_piece);
        if (_hushed && _loudness == 0)
            return;
        Welcome();
        foreach (var voice in _voices)
        {
            fetch?.Invoke(voice);
            voice.Mix(_piece, _scratch);
        }
        Forget(dispose: fetch is not null);
        _limiter.Apply(_piece);
        if (_hushed || _loudness < 1)
            Fade(_hushed ? 0 : 1);
    }

    private void Fade(int to)
    {
        const float Slope = 1 / (HushSeconds * Rate * 2);
        for (var i = 0; i < _piece.Length; i++)
        {
            _loudness = Math.Clamp(_loudness + (to == 1 ? Slope : -Slope), 0, 1);
            _piece[i] *= _loudness;
        }
    }

    /// <summary>Advances all voices without any output.</summary>
    public void Skip(int frames)
    {
        Welcome();
        foreach (var voice in _voices)
            voice.Skip(frames);
        Forget(dispose: true);
    }

    public void Clear()
    {
        Welcome();
        foreach (var voice in _voices)
            voice.End();
        Forget(dispose: true);
    }

    private void Welcome()
    {
        while (_new.TryDequeue(out var voice))
            _voices.Add(voice);
    }

    private void Forget(bool dispose)
    {
        if (dispose)
            foreach (var voice in _voices)
                if (voice.Ended)
                    voice.Dispose();
        _voices.RemoveAll(static voice => voice.Ended);
    }
}
