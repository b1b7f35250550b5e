using System.Collections.Concurrent;
using System.Security.Cryptography;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The decoded pages of atlases and what else takes long to paint, for programs that start again and again in one process, as tests
/// do: the first one works, all that follow have it at once. Stays whole for as long as anyone holds it.
/// </summary>
public sealed class SharedPages
{
    private readonly ConcurrentDictionary<string, Lazy<SKImage[]>> _pages = [];

    private readonly ConcurrentDictionary<string, Lazy<byte[]>> _files = [];

    /// <summary>The file of a picture that programs paint themselves: the first one does.</summary>
    public byte[] File(string name, Func<byte[]> paint) => _files.GetOrAdd(name, _ => new Lazy<byte[]>(paint)).Value;

    /// <summary>The copies of a page from the largest on, made by whoever asks for this file first.</summary>
    internal SKImage[] Get(byte[] file, Func<byte[], SKImage[]> decode) =>
        _pages.GetOrAdd(Convert.ToHexString(SHA256.HashData(file)), _ => new Lazy<SKImage[]>(() => decode(file))).Value;
}
