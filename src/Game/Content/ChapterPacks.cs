using Morvane.Landscapes;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Generates the levels and backgrounds of a chapter on the player's computer, so that no server has to store them.</summary>
/// <param name="content">Installed content, from which backgrounds that are still up to date are copied.</param>
/// <param name="shared">Cache of painted backgrounds, shared by all games that run in this process.</param>
public sealed class ChapterPacks(Engine.Content content, SharedPages? shared = null) : IPackSource
{
    private const string Prefix = "Chapter_";

    /// <summary>Number of threads that generate a chapter. Low, because the player may be playing at the same time.</summary>
    private static int Helpers => Math.Max(1, Environment.ProcessorCount / 4);

    public static string NameOf(int chapter) => $"{Prefix}{chapter}";

    private static string Landscapes => $", landscapes {Scenery.Version}";

    public string? VersionOf(string pack) => ChapterOf(pack) is null ? null : $"levels {LevelMaker.Version}{Landscapes}";

    /// <summary>Returns 0 for chapters, because nothing has to be downloaded. Null for other packs.</summary>
    public Task<long?> FindSize(string pack, CancellationToken stop) => Task.FromResult<long?>(ChapterOf(pack) is null ? null : 0);

    public async Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop)
    {
        var chapter = ChapterOf(pack)!.Value;
        foreach (var (address, text) in LevelMaker.MakeChapter(chapter, Helpers))
            await File.WriteAllTextAsync(PlaceOf(address), text, stop);
        // Painting takes nearly all of the time. If only the levels have changed, copy the existing backgrounds.
        var isPainted = content.VersionOf(pack)?.EndsWith(Landscapes, StringComparison.Ordinal) == true;
        var (steps, done) = (Scenery.Subchapters(chapter) + 1f, 1);
        progress(done / steps);
        var options = new ParallelOptions { MaxDegreeOfParallelism = Helpers, CancellationToken = stop };
        await Parallel.ForEachAsync(Background.OfChapter(chapter), options, async (background, token) =>
        {
            if (isPainted && content.Find(background.Address) is { } painted)
                File.Copy(painted, PlaceOf(background.Address));
            else
            {
                var file = shared?.File(background.Name, () => Paint(background)) ?? Paint(background);
                await File.WriteAllBytesAsync(PlaceOf(background.Address), file, token);
            }
            progress(Interlocked.Increment(ref done) / steps);
        });

        string PlaceOf(string address)
        {
            var file = Path.Combine(folder, address);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            return file;
        }
    }

    private static byte[] Paint(Background background)
    {
        using var picture = Scenery.Paint(background.Name);
        return picture.ToJpg();
    }

    private static int? ChapterOf(string pack) =>
        pack.StartsWith(Prefix, StringComparison.Ordinal) && int.TryParse(pack.AsSpan(Prefix.Length), out var chapter)
        && chapter is >= 1 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : null;
}
