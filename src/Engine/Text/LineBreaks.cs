namespace Morvane.Engine;

/// <summary>Where a line may end: after spaces and hyphens, and between the signs of scripts that are written without spaces.</summary>
internal static class LineBreaks
{
    /// <summary>Closing marks and small letters that may not begin a line.</summary>
    private const string NeverFirst =
        "!%),.:;?]}¢°’”‰′″℃、。々〉》」』】〕〗〙〛〜〞〟ぁぃぅぇぉっゃゅょゎゕゖ゛゜ゝゞァィゥェォッャュョヮヵヶ・ーヽヾ！％），．：；？］｝～｡｣､･ｰ…‥—";

    /// <summary>Opening marks, which may not end one.</summary>
    private const string NeverLast = "$([{£¥‘“〈《「『【〔〖〘〚〝＄（［｛｢￡￥";

    /// <summary>After particles, and after forms that end a word.</summary>
    private const string PhraseEnds = "はがをにでとものへやからねよてただなばるすうくつむぶ、。！？」』）";

    /// <summary>Stays with what follows: もう一度, once more.</summary>
    private const string More = "もう";

    /// <summary>Of 手に入れる, to get.</summary>
    private const string ToHand = "手に";

    /// <summary>What ends a Japanese or Chinese sentence.</summary>
    public const char Stop = '。';

    public static bool IsBlank(char c) => c is ' ' or '\u200B' or '\u3000' or (>= '\u2000' and <= '\u2006') or (>= '\u2008' and <= '\u200A');

    /// <param name="before">The last character of what stands before.</param>
    /// <param name="after">The first one of what follows.</param>
    public static bool Allowed(char before, char after)
    {
        if (IsBlank(after))
            return false;
        if (IsBlank(before))
            return true;
        if (before is '-' or '\u2010' or '\u2013' or '\u00AD')
            return char.IsLetter(after);
        return (IsDense(before) || IsDense(after)) && !NeverFirst.Contains(after) && !NeverLast.Contains(before)
            && before != '\u00A0' && after != '\u00A0';
    }

    /// <summary>Japanese may be broken nearly everywhere, but is read by phrases.</summary>
    public static bool HasPhrases(ReadOnlySpan<char> text) => text.ContainsAnyInRange('ぁ', 'ゖ');

    /// <summary>Whether of all places where a Japanese line may end this is a good one.</summary>
    /// <param name="at">What would begin the next line.</param>
    public static bool EndsPhrase(ReadOnlySpan<char> text, int at)
    {
        var (before, after) = (text[at - 1], text[at]);
        return IsHiragana(before) && after is >= 'ァ' and <= 'ヺ'
            || PhraseEnds.Contains(before) && (!(IsHiragana(before) && IsHiragana(after)) || BeginsWord(text[at..]))
                && !text[..at].EndsWith(More) && !(text[..at].EndsWith(ToHand) && after == '入');
    }

    /// <summary>A word with its polite beginning, such as お試し, or もう一度.</summary>
    private static bool BeginsWord(ReadOnlySpan<char> text) => text is ['お' or 'ご', >= '一' and <= '龠', ..] or ['も', 'う', >= '一' and <= '龠', ..];

    /// <summary>Whether a line that ends here ends with a sentence. A short word before a stop may be an abbreviation; a number is none.</summary>
    /// <param name="at">What would begin the next line.</param>
    public static bool EndsSentence(ReadOnlySpan<char> text, int at) => text[..at] is [.., Stop]
        || (char.IsLetter(text[at]) && !char.IsLower(text[at]) || text[at] is '¿' or '¡')
            && text[..at] is [.., var a, var b, var c, '.' or '!' or '?' or ';', ' ']
            && (char.IsAsciiDigit(c) || char.IsLetterOrDigit(a) && char.IsLetterOrDigit(b) && char.IsLetterOrDigit(c));

    private static bool IsHiragana(char c) => c is >= 'ぁ' and <= 'ゖ';

    /// <summary>Figures in groups are one number: 10 000.</summary>
    /// <param name="at">What would begin the next line.</param>
    public static bool PartsNumber(ReadOnlySpan<char> text, int at) => at > 1 && text[at - 1] == ' ' && char.IsAsciiDigit(text[at - 2])
        && text[at..] is [>= '0' and <= '9', >= '0' and <= '9', >= '0' and <= '9', ..];

    /// <summary>Chinese and Japanese. Korean has spaces, and reads better when its words stay whole.</summary>
    private static bool IsDense(char c) =>
        c is (>= '\u2E80' and <= '\u312F') or (>= '\u3190' and <= '\u9FFF') or (>= '\uF900' and <= '\uFAFF') or (>= '\uFF00' and <= '\uFFEF')
            or (>= '\uD840' and <= '\uD87F');
}
