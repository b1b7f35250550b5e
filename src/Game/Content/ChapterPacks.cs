using Morvane.Landscapes;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Generates the levels and backgrounds of a chapter on the player's computer, so that no server has to store them.</summary>
/// <param name="content">Installed content. Backgrounds that are still up to date are copied from it.</param>
/// <param name="imageCache">Cache of painted backgrounds, shared by all games in this process.</param>
public sealed class ChapterPacks(Engine.Content content, SharedImageCache? imageCache = null) : IPackSource
{
    private const string PackNamePrefix = "Chapter_";

    /// <summary>Number of threads that generate a chapter. Kept low, because the player may be in a level at the same time.</summary>
    private static int ThreadCount => Math.Max(1, Environment.ProcessorCount / 4);

    public static string GetPackName(int chapter) => $"{PackNamePrefix}{chapter}";

    private static string LandscapesVersionSuffix => $", landscapes {Scenery.Version}";

    public string? GetVersion(string pack) => ParseChapter(pack) is null ? null : $"levels {LevelGenerator.Version}{LandscapesVersionSuffix}";

    /// <summary>Returns 0 for chapters, because nothing has to be downloaded. Null for other packs.</summary>
    public Task<long?> GetDownloadSize(string pack, CancellationToken cancellation) => Task.FromResult<long?>(ParseChapter(pack) is null ? null : 0);

    public async Task Download(string pack, string folder, Action<float> progress, CancellationToken cancellation)
    {
        var chapter = ParseChapter(pack)!.Value;
        foreach (var (address, text) in LevelGenerator.GenerateChapter(chapter, ThreadCount))
            await File.WriteAllTextAsync(CreateFilePath(folder, address), text, cancellation);

        // The levels count as one step of the progress, and each background as another.
        var stepCount = Scenery.GetSubchapterCount(chapter) + 1f;
        var completedStepCount = 1;
        progress(completedStepCount / stepCount);
        // Painting takes nearly all of the time. If only the levels have changed, copy the existing backgrounds.
        var canCopyBackgrounds = content.GetPackVersion(pack)?.EndsWith(LandscapesVersionSuffix, StringComparison.Ordinal) == true;
        var options = new ParallelOptions { MaxDegreeOfParallelism = ThreadCount, CancellationToken = cancellation };
        await Parallel.ForEachAsync(Background.CreateForChapter(chapter), options, async (background, token) =>
        {
            var path = CreateFilePath(folder, background.Address);
            var existingFile = canCopyBackgrounds ? content.FindFile(background.Address) : null;
            if (existingFile is not null)
                File.Copy(existingFile, path);
            else
                await File.WriteAllBytesAsync(path, GetOrPaint(background), token);
            progress(Interlocked.Increment(ref completedStepCount) / stepCount);
        });
    }

    /// <summary>Returns the path of a new file, and creates its folder.</summary>
    private static string CreateFilePath(string folder, string address)
    {
        var path = Path.Combine(folder, address);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        return path;
    }

    private byte[] GetOrPaint(Background background) =>
        imageCache is null ? PaintAsJpg(background) : imageCache.GetOrPaint(background.Name, () => PaintAsJpg(background));

    private static byte[] PaintAsJpg(Background background)
    {
        using var picture = Scenery.Paint(background.Name);
        return picture.ToJpg();
    }

    /// <summary>Returns the number of the chapter that a pack contains. Null for other packs.</summary>
    private static int? ParseChapter(string pack)
    {
        if (!pack.StartsWith(PackNamePrefix, StringComparison.Ordinal))
            return null;
        var isNumber = int.TryParse(pack.AsSpan(PackNamePrefix.Length), out var chapter);
        return isNumber && chapter is >= 1 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : null;
    }
}
