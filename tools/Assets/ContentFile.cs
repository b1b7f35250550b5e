using System.Security.Cryptography;

namespace Morvane.Assets;

/// <summary>A content file that is built from source files.</summary>
/// <param name="OutputPath">Path in the output folder.</param>
/// <param name="SourceFiles">Paths of all files on which the content depends.</param>
/// <param name="Write">Creates the content, and writes it to the given stream.</param>
internal sealed record ContentFile(string OutputPath, IEnumerable<string> SourceFiles, Action<Stream> Write)
{
    /// <summary>Computes a hash that changes if a source file is changed, added or removed.</summary>
    /// <param name="sourceFolder">Folder of all sources. The hash contains paths relative to this folder, and so doesn't depend on its location.</param>
    /// <param name="codeHash">Hash of the code that builds the file.</param>
    public string ComputeHash(string sourceFolder, byte[] codeHash)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(codeHash);
        foreach (var source in SourceFiles.Order(StringComparer.Ordinal))
        {
            hash.AppendData(System.Text.Encoding.UTF8.GetBytes(Path.GetRelativePath(sourceFolder, source).Replace('\\', '/')));
            hash.AppendData(SHA256.HashData(System.IO.File.ReadAllBytes(source)));
        }
        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
