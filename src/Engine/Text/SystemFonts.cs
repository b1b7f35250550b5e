using System.Collections.Concurrent;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The typefaces installed on this machine. On Windows and macOS, the system finds the typeface that contains a character. On Linux, Skia knows no
/// installed fonts, so the usual folders are searched once, when a text first needs them.
/// </summary>
internal sealed class SystemFonts : IDisposable
{
    private static readonly string[] _fontFolders =
    [
        "/usr/share/fonts", "/usr/local/share/fonts", "/run/host/fonts",
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "fonts"),
        Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), ".fonts"),
    ];

    /// <summary>Words in the names of typefaces that show the language for which they are made, such as JP in Noto Sans CJK JP.</summary>
    private static readonly Dictionary<string, string[]> _fontNameKeywordsByLanguage = new()
    {
        ["zh-Hans"] = ["SC", "CN"],
        ["zh-Hant"] = ["TC", "TW", "HK"],
        ["ja"] = ["JP"],
        ["ko"] = ["KR"],
    };

    private readonly ConcurrentDictionary<string, Font?> _foundFonts = [];
    private readonly Dictionary<string, Font> _fontsByFamily = [];
    private readonly Lock _lock = new();
    private List<InstalledTypeface>? _installedTypefaces;

    /// <summary>An installed typeface. A file may contain several typefaces.</summary>
    private sealed record InstalledTypeface(string File, int Index, string Family, int Weight)
    {
        private const int CharactersPerBlock = 1 << 12;

        /// <summary>Glyph ids, in blocks of 4096 consecutive characters. 0 means that the typeface lacks the character.</summary>
        private readonly Dictionary<int, ushort[]> _glyphsByBlock = [];

        public SKTypeface? LoadFromFile() => SKTypeface.FromFile(File, Index);

        /// <summary>Whether the typeface has a character. Doesn't keep the file open, as that takes up to a megabyte of memory.</summary>
        public bool HasGlyph(int character)
        {
            var block = character / CharactersPerBlock;
            if (!_glyphsByBlock.TryGetValue(block, out var glyphs))
            {
                _glyphsByBlock[block] = glyphs = new ushort[CharactersPerBlock];
                using var typeface = LoadFromFile();
                using var font = new SKFont(typeface);
                if (typeface is not null)
                    font.GetGlyphs([.. Enumerable.Range(block * CharactersPerBlock, CharactersPerBlock)], glyphs);
            }
            return glyphs[character % CharactersPerBlock] != 0;
        }
    }

    /// <summary>Whether to use installed typefaces. If false, none is found.</summary>
    public bool IsEnabled { get; set; } = true;

    /// <summary>Finds a typeface that has these characters. Windows and macOS check only the first character. Thread-safe.</summary>
    /// <param name="language">Language whose variants of Chinese characters are preferred.</param>
    public Font? Find(string characters, string language)
    {
        if (!IsEnabled)
            return null;
        var key = $"{language} {characters}";
        // Check without the lock first, so that a known result doesn't have to wait for another search.
        if (_foundFonts.TryGetValue(key, out var font))
            return font;
        lock (_lock)
            return _foundFonts.GetOrAdd(key, _ => OperatingSystem.IsLinux() ? FindInFolders(characters, language) : FindInSystem(characters, language));
    }

    private Font? FindInSystem(string characters, string language)
    {
        var manager = SKFontManager.Default;
        var match = manager.MatchCharacter(null, SKFontStyle.Normal, [language], characters.EnumerateRunes().First().Value);
        return match is null ? null : GetOrAddFamily(match.FamilyName, font =>
        {
            foreach (var weight in Enum.GetValues<FontWeight>())
                font.AddSource((int)weight, () => InWeight(weight));
        });

        // For hidden families such as ".PingFang SC", macOS finds nothing or another family. In this case, keep the first match.
        SKTypeface InWeight(FontWeight weight)
        {
            var found = manager.MatchFamily(match.FamilyName, new SKFontStyle((int)weight, 5, SKFontStyleSlant.Upright));
            return found?.FamilyName == match.FamilyName ? found : match;
        }
    }

    private Font? FindInFolders(string characters, string language)
    {
        _installedTypefaces ??= FindInstalledTypefaces();
        var isEmoji = characters.EnumerateRunes().Any(rune => rune.Value is >= 0x1F000 or 0xFE0F);
        // Check only the regular weight of each family, because bold weights may lack some characters.
        var match = _installedTypefaces.GroupBy(typeface => typeface.Family).OrderBy(family => GetFamilyRank(family.Key, isEmoji, language))
            .Select(family => family.MinBy(typeface => Math.Abs(typeface.Weight - (int)FontWeight.Regular))!)
            .FirstOrDefault(typeface => HasGlyphs(typeface, characters));
        return match is null ? null : GetOrAddFamily(match.Family, font =>
        {
            foreach (var typeface in _installedTypefaces.Where(typeface => typeface.Family == font.Name))
                font.AddSource(typeface.Weight, typeface.LoadFromFile);
        });
    }

    private Font GetOrAddFamily(string name, Action<Font> addSources)
    {
        if (!_fontsByFamily.TryGetValue(name, out var font))
            addSources(_fontsByFamily[name] = font = new Font(name));
        return font;
    }

    private static bool HasGlyphs(InstalledTypeface typeface, string characters) =>
        characters.EnumerateRunes().All(rune => Fonts.IsInvisible(rune) || typeface.HasGlyph(rune.Value));

    /// <summary>Rates a family (lower is better). Sans-serif families match Roboto best. Emoji typefaces are only preferred for emoji.</summary>
    private static int GetFamilyRank(string family, bool isEmoji, string language)
    {
        if (family.Contains("Emoji"))
            return isEmoji ? -2 : 9;
        return (family.Contains("Sans") ? 0 : 2) + (family.Contains("Mono") ? 4 : 0) + (family.Contains("Noto") ? 0 : 1) + GetLanguageRank(family, language);
    }

    /// <summary>Rates a family by the language in its name (lower is better), because many Chinese characters look different in each country.</summary>
    private static int GetLanguageRank(string family, string language)
    {
        if (!_fontNameKeywordsByLanguage.TryGetValue(language, out var own))
            return 0;
        var words = family.Split(' ');
        if (words.Any(own.Contains))
            return -1;
        var isForOtherLanguage = words.Any(word => _fontNameKeywordsByLanguage.Values.Any(keywords => keywords.Contains(word)));
        return isForOtherLanguage ? 10 : 0;
    }

    private static List<InstalledTypeface> FindInstalledTypefaces()
    {
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        return _fontFolders.Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", everywhere))
            .Where(file => IsFontCollection(file) || Path.GetExtension(file).ToLowerInvariant() is ".ttf" or ".otf")
            .Distinct().Order(StringComparer.Ordinal)
            .AsParallel().AsOrdered()
            .SelectMany(ReadTypefaces)
            .ToList();
    }

    private static IEnumerable<InstalledTypeface> ReadTypefaces(string file)
    {
        for (var i = 0; (i == 0 || IsFontCollection(file)) && SKTypeface.FromFile(file, i) is { } typeface; i++)
            using (typeface)
                if (typeface is { FontSlant: SKFontStyleSlant.Upright, FontWidth: 5 })
                    yield return new InstalledTypeface(file, i, typeface.FamilyName, typeface.FontWeight);
    }

    private static bool IsFontCollection(string file) => Path.GetExtension(file).ToLowerInvariant() is ".ttc" or ".otc";

    public void Dispose()
    {
        foreach (var font in _fontsByFamily.Values)
            font.Dispose();
    }
}
