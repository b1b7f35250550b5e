namespace Morvane.Engine;

/// <summary>Provides content packs for download. The methods can be called on any thread.</summary>
public interface IPackSource
{
    /// <summary>Returns the size of the download in bytes. Null if this source doesn't have the pack.</summary>
    Task<long?> FindSize(string pack, CancellationToken stop);

    /// <summary>Writes the files of a pack to an empty folder, and reports the progress from 0 to 1.</summary>
    Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop);

    /// <summary>
    /// Current version of a pack; null if the source has no versions. If an installed pack has another version, it should be downloaded again, but
    /// its files can still be used until then.
    /// </summary>
    string? VersionOf(string pack) => null;
}

/// <summary>Provides the subfolders of a folder as packs.</summary>
public sealed class FolderPacks(string root) : IPackSource
{
    /// <summary>Uses the total size of the files as the version, because a changed pack hardly ever has exactly the same size.</summary>
    public string? VersionOf(string pack) => SizeOf(pack) is { } size ? $"{size} bytes" : null;

    public Task<long?> FindSize(string pack, CancellationToken stop) => Task.FromResult(SizeOf(pack));

    private long? SizeOf(string pack) => Directory.Exists(Path.Combine(root, pack)) ? Files(pack).Sum(file => file.Length) : null;

    public async Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop)
    {
        var files = Files(pack);
        var all = Math.Max(files.Sum(file => file.Length), 1f);
        var copied = 0L;
        foreach (var file in files)
        {
            var target = Path.Combine(folder, Path.GetRelativePath(Path.Combine(root, pack), file.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(target)!);
            await using var from = file.OpenRead();
            await using var to = File.Create(target);
            await from.CopyToAsync(to, stop);
            copied += file.Length;
            progress(copied / all);
        }
    }

    private FileInfo[] Files(string pack) =>
        new DirectoryInfo(Path.Combine(root, pack)).GetFiles("*", SearchOption.AllDirectories);
}
