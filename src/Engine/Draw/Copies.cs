using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>What is kept because it is drawn again and again. What was not drawn for a while goes by itself.</summary>
internal sealed class Copies<TKey, TMade> where TKey : struct where TMade : SKObject
{
    /// <summary>Frames after which nobody is expected to come back.</summary>
    private const int Patience = 120;

    private struct Entry
    {
        public TMade? Made;
        public long Frame;
        public int Pixels;
    }

    private readonly Dictionary<TKey, Entry> _entries = [];
    private long _frame, _tidied, _pixels;

    /// <summary>How many pixels all of them may have.</summary>
    public long Room { get; set; }

    /// <param name="pixels">How many it has.</param>
    /// <returns>None in the first frame that asks for it: most of what moves or changes never looks the same again.</returns>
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

    /// <param name="frame">Counts on; one frame can be drawn in several parts.</param>
    public void BeginFrame(long frame)
    {
        _frame = frame;
        if (frame < _tidied + Patience)
            return;
        _tidied = frame;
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
