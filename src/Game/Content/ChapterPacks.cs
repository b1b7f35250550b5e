using System.Text;
using Morvane.Engine;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>The levels of a chapter, made on the spot: no server has to keep them.</summary>
public sealed class ChapterPacks : IPackSource
{
    private const string Prefix = "Chapter_";

    public Task<long?> FindSize(string pack, CancellationToken stop) =>
        Task.FromResult<long?>(ChapterOf(pack) is { } chapter ? LevelMaker.MakeChapter(chapter).Sum(level => Encoding.UTF8.GetByteCount(level.Text)) : null);

    public async Task Fetch(string pack, string folder, Action<float> progress, CancellationToken stop)
    {
        var levels = LevelMaker.MakeChapter(ChapterOf(pack)!.Value);
        foreach (var (index, (address, text)) in levels.Index())
        {
            var file = Path.Combine(folder, address);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            await File.WriteAllTextAsync(file, text, stop);
            progress((index + 1f) / levels.Count);
        }
    }

    private static int? ChapterOf(string pack) =>
        pack.StartsWith(Prefix, StringComparison.Ordinal) && int.TryParse(pack.AsSpan(Prefix.Length), out var chapter)
        && chapter is >= 1 and <= DataManager.MAX_GAME_CHAPTERS ? chapter : null;
}
