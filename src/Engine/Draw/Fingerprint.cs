using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>One number for all that was put in, in its order.</summary>
internal struct Fingerprint
{
    public ulong Value { get; private set; }

    /// <param name="value">Numbers, or some side by side: no gap may lie between them.</param>
    public void Add<T>(in T value) where T : unmanaged
    {
        foreach (var part in MemoryMarshal.Cast<T, uint>(new ReadOnlySpan<T>(in value)))
            Value = BitOperations.RotateLeft((Value ^ part) * 0x9E3779B97F4A7C15, 29);
    }

    public void Add<T>(in T? value) where T : unmanaged
    {
        Add(value.HasValue ? 1 : 0);
        Add(value.GetValueOrDefault());
    }

    /// <summary>Another thing counts as another one, even where both look the same.</summary>
    public void AddThing(object? thing) => Add(RuntimeHelpers.GetHashCode(thing));
}
