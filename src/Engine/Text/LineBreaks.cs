namespace Morvane.Engine;

/// <summary>Rules for line breaks: after spaces and hyphens, and between Chinese or Japanese characters.</summary>
internal static class LineBreaks
{
    /// <summary>Closing punctuation and small kana, which must not begin a line.</summary>
    private const string CharsForbiddenAtLineStart =
        "!%),.:;?]}¢°’”‰′″℃、。々〉》」』】〕〗〙〛〜〞〟ぁぃぅぇぉっゃゅょゎゕゖ゛゜ゝゞァィゥェォッャュョヮヵヶ・ーヽヾ！％），．：；？］｝～｡｣､･ｰ…‥—";

    /// <summary>Opening punctuation and currency signs, which must not end a line.</summary>
    private const string CharsForbiddenAtLineEnd = "$([{£¥‘“〈《「『【〔〖〘〚〝＄（［｛｢￡￥";

    /// <summary>Last characters of Japanese phrases: particles and word endings.</summary>
    private const string PhraseEndChars = "はがをにでとものへやからねよてただなばるすうくつむぶ、。！？」』）";

    /// <summary>Full stop in Japanese and Chinese.</summary>
    public const char IdeographicFullStop = '。';

    public static bool IsBlank(char c) => c is ' ' or '\u200B' or '\u3000' or (>= '\u2000' and <= '\u2006') or (>= '\u2008' and <= '\u200A');

    /// <param name="before">Last character before the line break.</param>
    /// <param name="after">First character after the line break.</param>
    public static bool CanBreakBetween(char before, char after)
    {
        if (IsBlank(after))
            return false;
        if (IsBlank(before))
            return true;
        if (before is '-' or '\u2010' or '\u2013' or '\u00AD')
            return char.IsLetter(after);
        return (IsChineseOrJapanese(before) || IsChineseOrJapanese(after))
            && !CharsForbiddenAtLineStart.Contains(after) && !CharsForbiddenAtLineEnd.Contains(before) && before != '\u00A0' && after != '\u00A0';
    }

    /// <summary>Whether a text is Japanese. Lines may break nearly anywhere in Japanese, but the text reads better if phrases stay whole.</summary>
    public static bool IsJapanese(ReadOnlySpan<char> text) => text.ContainsAnyInRange('ぁ', 'ゖ');

    /// <summary>Whether a possible line break in a Japanese text is at the end of a phrase.</summary>
    /// <param name="index">Index at which the next line begins.</param>
    public static bool EndsPhrase(ReadOnlySpan<char> text, int index)
    {
        var before = text[index - 1];
        var after = text[index];
        // もう looks like the end of a phrase, but belongs to the next word, as in もう一度 (once more). 手に can be the start of 手に入れる (to get).
        var isWithinPhrase = text[..index].EndsWith("もう") || text[..index].EndsWith("手に") && after == '入';
        return IsHiragana(before) && after is >= 'ァ' and <= 'ヺ'
            || PhraseEndChars.Contains(before) && (!(IsHiragana(before) && IsHiragana(after)) || BeginsWord(text[index..])) && !isWithinPhrase;
    }

    /// <summary>Whether a Japanese word starts here: a polite prefix before a kanji, as in お試し, or もう before a kanji, as in もう一度.</summary>
    private static bool BeginsWord(ReadOnlySpan<char> text) => text is ['お' or 'ご', >= '一' and <= '龠', ..] or ['も', 'う', >= '一' and <= '龠', ..];

    /// <summary>
    /// Whether a sentence ends before a line break. Punctuation after only one or two letters doesn't count, because it may mark an abbreviation.
    /// Punctuation after a digit always counts.
    /// </summary>
    /// <param name="index">Index at which the next line begins.</param>
    public static bool EndsSentence(ReadOnlySpan<char> text, int index) => text[..index] is [.., IdeographicFullStop]
        || (char.IsLetter(text[index]) && !char.IsLower(text[index]) || text[index] is '¿' or '¡')
            && text[..index] is [.., var a, var b, var c, '.' or '!' or '?' or ';', ' ']
            && (char.IsAsciiDigit(c) || char.IsLetterOrDigit(a) && char.IsLetterOrDigit(b) && char.IsLetterOrDigit(c));

    private static bool IsHiragana(char c) => c is >= 'ぁ' and <= 'ゖ';

    /// <summary>Whether a line break would split a number like 10 000.</summary>
    /// <param name="index">Index at which the next line begins.</param>
    public static bool SplitsNumber(ReadOnlySpan<char> text, int index) => index > 1 && text[index - 1] == ' ' && char.IsAsciiDigit(text[index - 2])
        && text[index..] is [>= '0' and <= '9', >= '0' and <= '9', >= '0' and <= '9', ..];

    /// <summary>Whether a character is Chinese or Japanese. Not Korean, which has spaces and reads better if words stay whole.</summary>
    private static bool IsChineseOrJapanese(char c) =>
        c is (>= '\u2E80' and <= '\u312F') or (>= '\u3190' and <= '\u9FFF') or (>= '\uF900' and <= '\uFAFF') or (>= '\uFF00' and <= '\uFFEF')
            or (>= '\uD840' and <= '\uD87F');
}
