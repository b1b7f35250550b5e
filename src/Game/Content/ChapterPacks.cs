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
            await File.WriteAllTextAsync(GetFilePath(address), text, cancellation);
        // Painting takes nearly all of the time. If only the levels have changed, copy the existing backgrounds.
        var isPainted = content.GetPackVersion(pack)?.EndsWith(LandscapesVersionSuffix, StringComparison.Ordinal) == true;
        var steps = Scenery.GetSubchapterCount(chapter) + 1f;
        var done = 1;
        progress(done / steps);
        var options = new ParallelOptions { MaxDegreeOfParallelism = ThreadCount, CancellationToken = cancellation };
        await Parallel.ForEachAsync(Background.CreateForChapter(chapter), options, async (background, token) =>
        {
            if (isPainted && content.FindFile(background.Address) is { } painted)
                File.Copy(painted, GetFilePath(background.Address));
            else
            {
                var file = imageCache?.GetOrPaint(background.Name, () => PaintAsJpg(background)) ?? PaintAsJpg(background);
                await File.WriteAllBytesAsync(GetFilePath(background.Address), file, token);
            }
            progress(Interlocked.Increment(ref done) / steps);
        });

        string GetFilePath(string address)
        {
            var file = Path.Combine(folder, address);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            return file;
        }
    }

    private static byte[] PaintAsJpg(Background background)
    {
        using var picture = Scenery.Paint(background.Name);
        return picture.ToJpg();
    }

    private static int? ParseChapter(string pack) =>
        pack.StartsWith(PackNamePrefix, StringComparison.Ordinal) && int.TryParse(pack.AsSpan(PackNamePrefix.Length), out var chapter)
        && chapter is >= 1 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : null;
}
