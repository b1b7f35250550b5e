namespace Morvane.Engine;

/// <summary>A place that content packs come from. Called on other threads.</summary>
public interface IPackSource
{
    /// <summary>How many bytes are to be fetched; none if this source has no such pack.</summary>
    Task<long?> FindSize(string pack, CancellationToken stop);

    /// <summary>Puts the files of a pack into an empty folder and tells how far it has come, from 0 to 1.</summary>
    Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop);

    /// <summary>A pack that came as another version is not here any longer, though its files serve until it is fetched anew.</summary>
    string? VersionOf(string pack) => null;
}

/// <summary>Packs that lie ready as folders below one folder.</summary>
public sealed class FolderPacks(string root) : IPackSource
{
    /// <summary>Other pictures hardly ever take exactly as many bytes.</summary>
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
