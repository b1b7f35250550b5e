using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Cache for pictures and shaders that are drawn repeatedly. Entries that were not drawn for a while are evicted.</summary>
internal sealed class DrawCache<TKey, TValue> where TKey : struct where TValue : SKObject
{
    /// <summary>Minimum number of frames for which an unused entry is kept, unless the cache is full.</summary>
    private const int EvictAfterFrames = 120;

    private struct Entry
    {
        public TValue? Value;
        public long LastUsedFrame;
        public int PixelCount;
    }

    private readonly Dictionary<TKey, Entry> _entries = [];
    private long _currentFrame, _lastEvictionFrame, _pixelCount;

    /// <summary>Maximum number of pixels in all entries together.</summary>
    public long MaxPixels { get; set; }

    /// <param name="pixelCount">Size of the entry in pixels.</param>
    /// <returns>
    /// Null if the cache is full, or if no earlier frame has requested this key. Moving pictures have a new key in each frame, so it would
    /// be a waste to cache them.
    /// </returns>
    public TValue? GetOrCreate(in TKey key, int pixelCount, Func<TKey, TValue> create)
    {
        ref var entry = ref CollectionsMarshal.GetValueRefOrAddDefault(_entries, key, out var known);
        var isNew = !known || entry.Value is null && entry.LastUsedFrame == _currentFrame;
        entry.LastUsedFrame = _currentFrame;
        if (entry.Value is not null || isNew)
            return entry.Value;
        if (_pixelCount + pixelCount > MaxPixels)
            EvictUnused(1);
        if (_pixelCount + pixelCount > MaxPixels)
            return null;
        _pixelCount += entry.PixelCount = pixelCount;
        return entry.Value = create(key);
    }

    /// <param name="frameNumber">Number of the frame. Must be the same for all parts of a frame that are drawn separately.</param>
    public void BeginFrame(long frameNumber)
    {
        _currentFrame = frameNumber;
        if (frameNumber < _lastEvictionFrame + EvictAfterFrames)
            return;
        _lastEvictionFrame = frameNumber;
        EvictUnused(EvictAfterFrames);
    }

    /// <summary>Evicts entries that were last used more than <paramref name="unusedFrameCount"/> frames ago.</summary>
    private void EvictUnused(int unusedFrameCount)
    {
        foreach (var (key, entry) in _entries)
            if (_currentFrame - entry.LastUsedFrame > unusedFrameCount)
            {
                _entries.Remove(key);
                _pixelCount -= entry.PixelCount;
                entry.Value?.Dispose();
            }
    }
}
