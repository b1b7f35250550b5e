using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The typefaces installed on this machine. Windows and macOS are asked for the right one; elsewhere the drawing library knows
/// of no installed fonts, so the usual folders are gone through, once, when a text first needs it.
/// </summary>
internal sealed class MachineFonts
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

    private readonly Dictionary<string, Font?> _found = [];
    private readonly Dictionary<string, Font> _families = [];
    private List<SKTypeface>? _installed;

    /// <summary>Off: as if there were none.</summary>
    public bool InUse { get; set; } = true;

    public IEnumerable<Font> Used
    {
        get
        {
            lock (_found)
                return [.. _families.Values];
        }
    }

    /// <summary>One that can show all of these signs. Callable from any thread.</summary>
    /// <param name="language">Which of several national forms is wanted.</param>
    public Font? Find(string signs, string language)
    {
        if (!InUse)
            return null;
        var key = $"{language} {signs}";
        lock (_found)
        {
            if (!_found.TryGetValue(key, out var font))
                _found[key] = font = OperatingSystem.IsLinux() ? FindInFolders(signs, language) : AskSystem(signs, language);
            return font;
        }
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
        // The best first, and no more than needed: a typeface that was asked for its signs keeps up to a megabyte of memory. Bold ones may lack some.
        var match = _installed.GroupBy(typeface => typeface.FamilyName).OrderBy(family => Rank(family.Key, colourful, language))
            .Select(family => family.MinBy(typeface => Math.Abs(typeface.FontWeight - (int)Weight.Regular))!)
            .FirstOrDefault(typeface => Covers(typeface, signs));
        return match is null ? null : Family(match.FamilyName, font =>
        {
            foreach (var typeface in _installed.Where(typeface => typeface.FamilyName == font.Name))
                font.With(typeface.FontWeight, () => typeface);
        });
    }

    private Font Family(string name, Action<Font> fill)
    {
        if (!_families.TryGetValue(name, out var font))
            fill(_families[name] = font = new Font(name));
        return font;
    }

    private static bool Covers(SKTypeface typeface, string signs)
    {
        using var font = new SKFont(typeface);
        return signs.EnumerateRunes().All(rune => Fonts.IsUnseen(rune) || font.ContainsGlyph(rune.Value));
    }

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

    private static List<SKTypeface> ReadFolders()
    {
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        return _folders.Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", everywhere))
            .Where(file => IsCollection(file) || Path.GetExtension(file).ToLowerInvariant() is ".ttf" or ".otf")
            .Distinct().Order(StringComparer.Ordinal)
            .AsParallel().AsOrdered()
            .SelectMany(ReadFile)
            .Where(typeface => typeface is { FontSlant: SKFontStyleSlant.Upright, FontWidth: 5 })
            .ToList();
    }

    private static IEnumerable<SKTypeface> ReadFile(string file)
    {
        // All typefaces of a collection share its memory.
        using var data = SKData.Create(file);
        for (var i = 0; data is not null && (i == 0 || IsCollection(file)) && SKTypeface.FromData(data, i) is { } typeface; i++)
            yield return typeface;
    }

    private static bool IsCollection(string file) => Path.GetExtension(file).ToLowerInvariant() is ".ttc" or ".otc";
}
