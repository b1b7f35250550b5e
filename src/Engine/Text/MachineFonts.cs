using System.Collections.Concurrent;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The typefaces installed on this machine. Windows and macOS are asked for the right one; elsewhere the drawing library knows
/// of no installed fonts, so the usual folders are gone through, once, when a text first needs it.
/// </summary>
internal sealed class MachineFonts : IDisposable
{
    private static readonly string[] _folders =
    [
        "/usr/share/fonts", "/usr/local/share/fonts", "/run/host/fonts",
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "fonts"),
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".fonts"),
    ];

    private static readonly Dictionary<string, string[]> _lands = new()
    {
        ["zh-Hans"] = ["SC", "CN"],
        ["zh-Hant"] = ["TC", "TW", "HK"],
        ["ja"] = ["JP"],
        ["ko"] = ["KR"],
    };

    private readonly ConcurrentDictionary<string, Font?> _found = [];
    private readonly Dictionary<string, Font> _families = [];
    private readonly Lock _searching = new();
    private List<Installed>? _installed;

    /// <summary>A typeface in a file.</summary>
    private sealed record Installed(string File, int Index, string Family, int Weight)
    {
        private const int Page = 1 << 12;

        /// <summary>Which glyphs stand for the signs of a page; 0 for none.</summary>
        private readonly Dictionary<int, ushort[]> _glyphs = [];

        public SKTypeface? Open() => SKTypeface.FromFile(File, Index);

        /// <summary>It is asked for many signs at once, and closed: open, each typeface would keep up to a megabyte of memory.</summary>
        public bool Has(int sign)
        {
            var page = sign / Page;
            if (!_glyphs.TryGetValue(page, out var glyphs))
            {
                _glyphs[page] = glyphs = new ushort[Page];
                using var typeface = Open();
                using var font = new SKFont(typeface);
                if (typeface is not null)
                    font.GetGlyphs([.. Enumerable.Range(page * Page, Page)], glyphs);
            }
            return glyphs[sign % Page] != 0;
        }
    }

    /// <summary>Off: as if there were none.</summary>
    public bool InUse { get; set; } = true;

    /// <summary>One that can show all of these signs. Callable from any thread.</summary>
    /// <param name="language">Which of several national forms is wanted.</param>
    public Font? Find(string signs, string language)
    {
        if (!InUse)
            return null;
        var key = $"{language} {signs}";
        // Who knows the answer doesn't wait for another one's search.
        if (_found.TryGetValue(key, out var font))
            return font;
        lock (_searching)
            return _found.GetOrAdd(key, _ => OperatingSystem.IsLinux() ? FindInFolders(signs, language) : AskSystem(signs, language));
    }

    private Font? AskSystem(string signs, string language)
    {
        var manager = SKFontManager.Default;
        var match = manager.MatchCharacter(null, SKFontStyle.Normal, [language], signs.EnumerateRunes().First().Value);
        return match is null ? null : Family(match.FamilyName, font =>
        {
            foreach (var weight in Enum.GetValues<Weight>())
                font.With((int)weight, () => InWeight(weight));
        });

        // A Mac answers a question for one of its hidden families, such as ".PingFang SC", with nothing or with another one.
        SKTypeface InWeight(Weight weight)
        {
            var found = manager.MatchFamily(match.FamilyName, new SKFontStyle((int)weight, 5, SKFontStyleSlant.Upright));
            return found?.FamilyName == match.FamilyName ? found : match;
        }
    }

    private Font? FindInFolders(string signs, string language)
    {
        _installed ??= ReadFolders();
        var colourful = signs.EnumerateRunes().Any(rune => rune.Value is >= 0x1F000 or 0xFE0F);
        // Bold ones may lack some signs.
        var match = _installed.GroupBy(typeface => typeface.Family).OrderBy(family => Rank(family.Key, colourful, language))
            .Select(family => family.MinBy(typeface => Math.Abs(typeface.Weight - (int)Weight.Regular))!)
            .FirstOrDefault(typeface => Covers(typeface, signs));
        return match is null ? null : Family(match.Family, font =>
        {
            foreach (var typeface in _installed.Where(typeface => typeface.Family == font.Name))
                font.With(typeface.Weight, typeface.Open);
        });
    }

    private Font Family(string name, Action<Font> fill)
    {
        if (!_families.TryGetValue(name, out var font))
            fill(_families[name] = font = new Font(name));
        return font;
    }

    private static bool Covers(Installed typeface, string signs) =>
        signs.EnumerateRunes().All(rune => Fonts.IsUnseen(rune) || typeface.Has(rune.Value));

    /// <summary>Lower is better: plain letters beside Roboto, colour only for emoji.</summary>
    private static int Rank(string family, bool colourful, string language)
    {
        if (family.Contains("Emoji"))
            return colourful ? -2 : 9;
        return (family.Contains("Sans") ? 0 : 2) + (family.Contains("Mono") ? 4 : 0) + (family.Contains("Noto") ? 0 : 1) + Foreignness(family, language);
    }

    /// <summary>Many Chinese signs are written otherwise in each land. Typefaces that come for several have its name in theirs.</summary>
    private static int Foreignness(string family, string language)
    {
        if (!_lands.TryGetValue(language, out var own))
            return 0;
        var words = family.Split(' ');
        return words.Any(own.Contains) ? -1 : words.Any(word => _lands.Values.Any(land => land.Contains(word))) ? 10 : 0;
    }

    private static List<Installed> ReadFolders()
    {
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        return _folders.Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", everywhere))
            .Where(file => IsCollection(file) || Path.GetExtension(file).ToLowerInvariant() is ".ttf" or ".otf")
            .Distinct().Order(StringComparer.Ordinal)
            .AsParallel().AsOrdered()
            .SelectMany(ReadFile)
            .ToList();
    }

    private static IEnumerable<Installed> ReadFile(string file)
    {
        for (var i = 0; (i == 0 || IsCollection(file)) && SKTypeface.FromFile(file, i) is { } typeface; i++)
            using (typeface)
                if (typeface is { FontSlant: SKFontStyleSlant.Upright, FontWidth: 5 })
                    yield return new Installed(file, i, typeface.FamilyName, typeface.FontWeight);
    }

    private static bool IsCollection(string file) => Path.GetExtension(file).ToLowerInvariant() is ".ttc" or ".otc";

    public void Dispose()
    {
        foreach (var font in _families.Values)
            font.Dispose();
    }
}
