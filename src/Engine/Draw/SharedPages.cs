using System.Collections.Concurrent;
using System.Security.Cryptography;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The decoded pages of atlases, for programs that start again and again in one process, as tests do: the first decodes, all
/// that follow have them at once. Stays whole for as long as anyone holds it.
/// </summary>
public sealed class SharedPages
{
    private readonly ConcurrentDictionary<string, Lazy<SKImage[]>> _pages = [];

    /// <summary>The copies of a page from the largest on, made by whoever asks for this file first.</summary>
    internal SKImage[] Get(byte[] file, Func<byte[], SKImage[]> decode) =>
        _pages.GetOrAdd(Convert.ToHexString(SHA256.HashData(file)), _ => new Lazy<SKImage[]>(() => decode(file))).Value;
}
