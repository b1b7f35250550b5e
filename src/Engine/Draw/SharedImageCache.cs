using System.Collections.Concurrent;
using System.Security.Cryptography;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Cache of decoded atlas pages and generated pictures, for processes that run many instances of the app, such as tests. Only the first instance has
/// to decode or paint them. Nothing is ever evicted.
/// </summary>
public sealed class SharedImageCache
{
    private readonly ConcurrentDictionary<string, Lazy<SKImage[]>> _decodedPagesByHash = [];

    private readonly ConcurrentDictionary<string, Lazy<byte[]>> _generatedFilesByName = [];

    /// <summary>Returns the encoded file of a generated picture. The picture is only painted for the first request with this name.</summary>
    public byte[] GetOrPaint(string name, Func<byte[]> paint) => _generatedFilesByName.GetOrAdd(name, _ => new Lazy<byte[]>(paint)).Value;

    /// <summary>Returns an atlas page in several sizes, largest first. Each file is decoded only once.</summary>
    internal SKImage[] GetOrDecode(byte[] file, Func<byte[], SKImage[]> decode) =>
        _decodedPagesByHash.GetOrAdd(Convert.ToHexString(SHA256.HashData(file)), _ => new Lazy<SKImage[]>(() => decode(file))).Value;
}
