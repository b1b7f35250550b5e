using System.Security.Cryptography;

namespace Morvane.Assets;

/// <summary>A file that is made from others.</summary>
/// <param name="File">Its path in the content's folder.</param>
/// <param name="Sources">All that decides what it becomes.</param>
internal sealed record Product(string File, IEnumerable<string> Sources, Action<Stream> Make)
{
    /// <summary>The same as long as no source changes, comes or goes.</summary>
    /// <param name="maker">Stands for the code that makes it.</param>
    public string Key(string root, byte[] maker)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(maker);
        foreach (var source in Sources.Order(StringComparer.Ordinal))
        {
            hash.AppendData(System.Text.Encoding.UTF8.GetBytes(Path.GetRelativePath(root, source).Replace('\\', '/')));
            hash.AppendData(SHA256.HashData(System.IO.File.ReadAllBytes(source)));
        }
        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
