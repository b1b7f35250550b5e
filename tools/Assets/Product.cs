using System.Security.Cryptography;

namespace Morvane.Assets;

/// <summary>A file that is made from others.</summary>
/// <param name="File">Its path in the content's folder.</param>
/// <param name="Sources">All that decides what it becomes.</param>
internal sealed record Product(string File, IEnumerable<string> Sources, Action<Stream> Make)
{
    /// <summary>The same as long as no source changes, comes or goes, and this program is the same.</summary>
    public string Key(string root)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(typeof(Product).Module.ModuleVersionId.ToByteArray());
        foreach (var source in Sources.Order(StringComparer.Ordinal))
        {
            hash.AppendData(System.Text.Encoding.UTF8.GetBytes(Path.GetRelativePath(root, source).Replace('\\', '/')));
            hash.AppendData(SHA256.HashData(System.IO.File.ReadAllBytes(source)));
        }
        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
