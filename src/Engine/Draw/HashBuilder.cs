using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvane.Engine;

/// <summary>Hash of a series of values. The same values in another order have a different hash.</summary>
internal struct HashBuilder
{
    public ulong Value { get; private set; }

    /// <param name="value">
    /// A value whose fields are all 32 or 64 bits wide. Narrower fields may be ignored, or be followed by undefined padding.
    /// </param>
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

    /// <summary>Adds the identity of an object, not its content. Two objects with equal content produce different hashes.</summary>
    public void AddIdentity(object? instance) => Add(RuntimeHelpers.GetHashCode(instance));
}
