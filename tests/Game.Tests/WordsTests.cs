using System.Globalization;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Morvane.Base;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests;

/// <summary>Checks the tables of texts in assets/words against the English one, and against the space on the screens.</summary>
public partial class WordsTests
{
    private static readonly string _projectFolder = Path.GetFullPath(Path.Combine(GetSourcePath(), "../../.."));
    private static readonly Dictionary<string, string> _english = ReadTable("English");
    private static readonly Dictionary<string, string> _limits = ReadTable("limits");
    private static readonly Dictionary<string, string> _notes = ReadTable("notes");

    /// <summary>Keys of texts that are the same in English and some other languages.</summary>
    private static readonly string[] _keysSameAsEnglish =
        ["black_friday_upper", "cyber_monday_upper", "halloween_upper", "saint_patrick_upper"];

    /// <summary>Sample values for the placeholders in texts. They are as long as the real values usually get.</summary>
    private static readonly Dictionary<string, string> _sampleValues = new()
    {
        ["num"] = "20", ["number"] = "234", ["number2"] = "85", ["level"] = "1 234", ["level_value"] = "1 234",
        ["level_number"] = "18", ["remaining_levels"] = "12", ["range_vale"] = "1 234 - 1 250", ["subchapter_progress"] = "12/16",
        ["day_number"] = "28", ["start_day"] = "28", ["end_day"] = "28", ["year_number"] = "2026", ["time_value"] = "3h 20m",
        ["timer_value"] = "3h 20m", ["coins_amount"] = "500", ["coin_amount"] = "1 500", ["friends_amount"] = "12",
        ["pos_num"] = "12", ["participants_amount"] = "100", ["club_position"] = "12", ["clubs_amount"] = "50",
        ["num_of_members"] = "12/50", ["members_amount"] = "12", ["username"] = "Old Willow Tree", ["club_name"] = "The Quiet Garden",
        ["account_provider"] = "Facebook", ["provider_name"] = "Facebook", ["country_name"] = "{chapter_name_2}",
        ["month_name"] = "{september_upper}", ["month_year_date"] = "{september_capital} 2026",
        ["start_month"] = "{march_short_capital}", ["end_month"] = "{may_short_capital}", ["season_name"] = "{sakura_capital}",
        ["tileset_name"] = "{tileset_sealife_name}", ["booster_type"] = "{magic_wand_capital}",
    };

    public static TheoryData<E_GameLanguage> Languages => [.. Enum.GetValues<E_GameLanguage>()];

    [Theory]
    [MemberData(nameof(Languages))]
    public void Translations_are_complete_and_valid_and_fit_their_length_limits(E_GameLanguage language)
    {
        var texts = ReadTable(language.ToString());
        Assert.Equal(_english.Keys.Order(), texts.Keys.Order());
        Assert.Empty(from text in texts
                     let fault = FindFault(text.Key, text.Value, texts)
                     where fault is not null
                     select $"{text.Key}: {fault}: {text.Value}");
    }

    /// <summary>
    /// Finds texts that still have to be translated. A single English word is accepted, as many languages share it, except in Chinese and Hindi.
    /// </summary>
    [Fact]
    public void No_translation_is_still_in_English()
    {
        Assert.Empty(
            from language in Enum.GetValues<E_GameLanguage>()
            where language != E_GameLanguage.English
            let most = language is E_GameLanguage.Chinese or E_GameLanguage.Hindi ? 0 : 1
            from text in ReadTable(language.ToString())
            where text.Value == _english[text.Key] && WordPattern().Count(PlaceholderPattern().Replace(text.Value, "")) > most
            where !_keysSameAsEnglish.Contains(text.Key) && !text.Key.StartsWith("language_") && !_notes[text.Key].Contains("Do not translate")
                && !_notes[text.Key].Contains("Keep the English name")
            select $"{language} {text.Key}: {text.Value}");
    }

    [Fact]
    public void Every_text_has_a_note_and_a_length_limit_for_translators()
    {
        Assert.Equal(_english.Keys, _notes.Keys);
        Assert.Equal(_english.Keys, _limits.Keys);
    }

    private static string? FindFault(string key, string text, Dictionary<string, string> texts)
    {
        if (string.IsNullOrWhiteSpace(text))
            return "empty";
        if (!GetPlaceholderNames(text).Order().SequenceEqual(GetPlaceholderNames(_english[key]).Order()))
            return "other placeholders than in English";
        if (PlaceholderPattern().Replace(text, "").AsSpan().IndexOfAny("{}<>") >= 0)
            return "a loose brace or tag";
        var tags = string.Concat(GetPlaceholderNames(text).Select(name => name.Contains("open") ? "(" : name.Contains("close") ? ")" : ""));
        if (tags.Replace("()", "").Length > 0)
            return "a colour tag that isn't closed";
        var length = new StringInfo(Expand(text, texts)).LengthInTextElements;
        return int.TryParse(_limits.GetValueOrDefault(key), out var limit) && length > limit ? $"{length} characters, but the limit is {limit}" : null;
    }

    private static string Expand(string text, Dictionary<string, string> texts) => PlaceholderPattern().Replace(text, match =>
        _sampleValues.TryGetValue(match.Groups[1].Value, out var sample) ? Expand(sample, texts) : texts.GetValueOrDefault(match.Groups[1].Value, ""));

    [Fact]
    public void The_bundled_font_has_every_character_of_the_languages_that_use_it()
    {
        using var face = SKTypeface.FromFile(Path.Combine(AppContext.BaseDirectory, "fonts", "Roboto-Black.ttf"));
        using var font = new SKFont(face);
        var missing =
            from language in Enum.GetValues<E_GameLanguage>()
            where language is not (E_GameLanguage.Chinese or E_GameLanguage.Japanese or E_GameLanguage.Korean or E_GameLanguage.Hindi)
            from text in ReadTable(language.ToString())
            where !text.Key.StartsWith("language_") // the languages' own names are in their own scripts
            from rune in text.Value.EnumerateRunes()
            where rune.Value != '\n' && !font.ContainsGlyph(rune.Value)
            select $"{language} {text.Key}: {rune}";
        Assert.Empty(missing);
    }

    /// <summary>For keys that are composed at runtime, it is enough if any key matches the pattern.</summary>
    [Fact]
    public void Every_text_key_used_in_the_code_exists()
    {
        var keys = _english.Keys.Append("subchapter_name_1_1").ToList();
        var unknown =
            from layer in (string[])["Player", "Game"]
            from file in Directory.EnumerateFiles(Path.Combine(_projectFolder, "src", layer), "*.cs", SearchOption.AllDirectories)
            from match in UsedKeyPattern().Matches(File.ReadAllText(file))
            let key = match.Groups["key"].Value
            let pattern = $"^{string.Join(".+", PlaceholderPattern().Split(key).Where((_, i) => i % 2 == 0).Select(Regex.Escape))}$"
            where !keys.Exists(known => Regex.IsMatch(known, pattern))
            select $"{Path.GetFileName(file)}: {key}";
        Assert.Empty(unknown);
    }

    private static IEnumerable<string> GetPlaceholderNames(string text) => PlaceholderPattern().Matches(text).Select(match => match.Groups[1].Value);

    private static Dictionary<string, string> ReadTable(string name)
    {
        Assert.True(JsonData.TryParse(File.ReadAllText(Path.Combine(_projectFolder, "assets", "words", $"{name}.json")), out var data));
        return data.Members.ToDictionary(member => member.Name, member => member.Value.Text);
    }

    private static string GetSourcePath([CallerFilePath] string path = "") => path;

    [GeneratedRegex(@"\{([^{}]*)\}")]
    private static partial Regex PlaceholderPattern();

    [GeneratedRegex(@"\p{L}{2,}")]
    private static partial Regex WordPattern();

    /// <summary>Matches keys that are looked up or set on a label, and all strings with an ending that only keys have.</summary>
    [GeneratedRegex("""\b(?:Text|Localize)\(\$?"(?<key>[^"(]+)"|"(?<key>[a-z0-9]+(?:_[a-z0-9]+)*_(?:upper|capital|exclamation)\b)""")]
    private static partial Regex UsedKeyPattern();
}
