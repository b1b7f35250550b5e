using SkiaSharp;

namespace Morvane.Engine;

/// <summary>What is kept because it is drawn again and again. What was not drawn for a while goes by itself.</summary>
internal sealed class Copies<TKey, TMade> where TKey : struct where TMade : SKObject
{
    /// <summary>Frames after which nobody is expected to come back.</summary>
    private const int Patience = 120;

    private sealed class Entry
    {
        public TMade? Made;
        public int Frame, Pixels;
    }

    private readonly Dictionary<TKey, Entry> _entries = [];
    private int _frame;
    private long _pixels;

    /// <summary>How many pixels all of them may have.</summary>
    public long Room { get; set; }

    /// <param name="pixels">How many it has.</param>
    /// <returns>None when it is asked for the first time: most of what moves or changes never looks the same again.</returns>
    public TMade? Get(in TKey key, int pixels, Func<TKey, TMade> make)
    {
        if (!_entries.TryGetValue(key, out var entry))
        {
            _entries[key] = new Entry { Frame = _frame };
            return null;
        }
        entry.Frame = _frame;
        if (entry.Made is not null)
            return entry.Made;
        if (_pixels + pixels > Room)
            Forget(1);
        if (_pixels + pixels > Room)
            return null;
        _pixels += entry.Pixels = pixels;
        return entry.Made = make(key);
    }

    public void BeginFrame()
    {
        if (++_frame % Patience == 0)
            Forget(Patience);
    }

    /// <summary>Lets go of what was not drawn in so many frames before this one.</summary>
    private void Forget(int frames)
    {
        foreach (var (key, entry) in _entries)
            if (_frame - entry.Frame > frames)
            {
                _entries.Remove(key);
                _pixels -= entry.Pixels;
                entry.Made?.Dispose();
            }
    }
}
