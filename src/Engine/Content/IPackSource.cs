namespace Morvane.Engine;

/// <summary>Provides content packs for download. The methods can be called on any thread.</summary>
public interface IPackSource
{
    /// <summary>Returns the size of the download in bytes. Null if this source doesn't have the pack.</summary>
    Task<long?> GetDownloadSize(string packName, CancellationToken cancellation);

    /// <summary>Writes the files of a pack to an empty folder, and reports the progress from 0 to 1.</summary>
    Task Download(string packName, string folder, Action<float> reportProgress, CancellationToken cancellation);

    /// <summary>
    /// Current version of a pack; null if the source has no versions. If an installed pack has another version, it should be downloaded again, but
    /// its files can still be used until then.
    /// </summary>
    string? GetVersion(string packName) => null;
}

/// <summary>Provides the subfolders of a folder as packs.</summary>
public sealed class FolderPackSource(string rootFolder) : IPackSource
{
    /// <summary>Uses the total size of the files as the version, because a changed pack hardly ever has exactly the same size.</summary>
    public string? GetVersion(string packName) => GetSize(packName) is { } size ? $"{size} bytes" : null;

    public Task<long?> GetDownloadSize(string packName, CancellationToken cancellation) => Task.FromResult(GetSize(packName));

    private long? GetSize(string packName) => Directory.Exists(Path.Combine(rootFolder, packName)) ? GetFiles(packName).Sum(file => file.Length) : null;

    public async Task Download(string packName, string folder, Action<float> reportProgress, CancellationToken cancellation)
    {
        var files = GetFiles(packName);
        var totalSize = Math.Max(files.Sum(file => file.Length), 1f);
        var copiedBytes = 0L;
        foreach (var file in files)
        {
            var target = Path.Combine(folder, Path.GetRelativePath(Path.Combine(rootFolder, packName), file.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            await using var from = file.OpenRead();
            await using var to = File.Create(target);
            await from.CopyToAsync(to, cancellation);
            copiedBytes += file.Length;
            reportProgress(copiedBytes / totalSize);
        }
    }

    private FileInfo[] GetFiles(string packName) =>
        new DirectoryInfo(Path.Combine(rootFolder, packName)).GetFiles("*", SearchOption.AllDirectories);
}
