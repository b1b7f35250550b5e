using Morvane.Engine;
using Morvane.Landscapes;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>The levels and backgrounds of a chapter, made on the spot: no server has to keep them.</summary>
public sealed class ChapterPacks : IPackSource
{
    private const string Prefix = "Chapter_";

    /// <summary>The player plays on meanwhile, and should not feel it.</summary>
    private static int Painters => Math.Max(1, Environment.ProcessorCount / 4);

    public static string NameOf(int chapter) => $"{Prefix}{chapter}";

    public string? VersionOf(string pack) => ChapterOf(pack) is null ? null : $"levels {LevelMaker.Version}, landscapes {Scenery.Version}";

    /// <summary>Nothing has to be fetched for it.</summary>
    public Task<long?> FindSize(string pack, CancellationToken stop) => Task.FromResult<long?>(ChapterOf(pack) is null ? null : 0);

    public async Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop)
    {
        var chapter = ChapterOf(pack)!.Value;
        foreach (var (address, text) in LevelMaker.MakeChapter(chapter))
            await File.WriteAllTextAsync(PlaceOf(address), text, stop);
        // Painting takes nearly all of the time.
        var (steps, done) = (Scenery.Subchapters(chapter) + 1f, 1);
        progress(done / steps);
        var options = new ParallelOptions { MaxDegreeOfParallelism = Painters, CancellationToken = stop };
        await Parallel.ForEachAsync(Background.OfChapter(chapter), options, async (background, token) =>
        {
            using var picture = Scenery.Paint(background.Name);
            await File.WriteAllBytesAsync(PlaceOf(background.Address), picture.ToJpg(), token);
            progress(Interlocked.Increment(ref done) / steps);
        });

        string PlaceOf(string address)
        {
            var file = Path.Combine(folder, address);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            return file;
        }
    }

    private static int? ChapterOf(string pack) =>
        pack.StartsWith(Prefix, StringComparison.Ordinal) && int.TryParse(pack.AsSpan(Prefix.Length), out var chapter)
        && chapter is >= 1 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : null;
}
