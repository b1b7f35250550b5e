using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Cache for pictures and shaders that are drawn repeatedly. Entries that were not drawn for a while are evicted.</summary>
internal sealed class Copies<TKey, TMade> where TKey : struct where TMade : SKObject
{
    /// <summary>Frames after which an unused entry is evicted.</summary>
    private const int Patience = 120;

    private struct Entry
    {
        public TMade? Made;
        public long Frame;
        public int Pixels;
    }

    private readonly Dictionary<TKey, Entry> _entries = [];
    private long _frame, _tidied, _pixels;

    /// <summary>Maximum number of pixels in all entries together.</summary>
    public long Room { get; set; }

    /// <param name="pixels">Size of the entry in pixels.</param>
    /// <returns>
    /// Null if there is no room, and in the first frame that requests a key. Moving things look different in each frame,
    /// so caching them at once would be a waste.
    /// </returns>
    public TMade? Get(in TKey key, int pixels, Func<TKey, TMade> make)
    {
        ref var entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_entries, key, out var known);
        var isNew = !known || entry.Made is null && entry.Frame == _frame;
        entry.Frame = _frame;
        if (entry.Made is not null || isNew)
            return entry.Made;
        if (_pixels + pixels > Room)
            Forget(1);
        if (_pixels + pixels > Room)
            return null;
        _pixels += entry.Pixels = pixels;
        return entry.Made = make(key);
    }

    /// <param name="frame">Frame number. If a frame is drawn in several parts, each of them passes the same number.</param>
    public void BeginFrame(long frame)
    {
        _frame = frame;
        if (frame < _tidied + Patience)
            return;
        _tidied = frame;
        Forget(Patience);
    }

    /// <summary>Evicts entries that were drawn neither in this frame nor in the <paramref name="frames"/> before it.</summary>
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
