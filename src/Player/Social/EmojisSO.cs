using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Emoji for the chat. Their names are also the names of their pictures.</summary>
public enum E_Emoji { none, glasses, sleepy, wink, smile, tongue, sweating, crying, surprised, whisper, angry }

/// <summary>Converts between emoticons such as ":)" and the game's own pictures.</summary>
public static class EmojisSO
{
    /// <summary>
    /// The emoticons and Unicode characters for each emoji. An emoji is sent as its first emoticon. In displayed messages, all emoticons are replaced with
    /// pictures in this order. As ":(" comes before ">:(", the latter is only recognised if it is the whole message.
    /// </summary>
    private static readonly (E_Emoji Kind, string[] Emoticons, string[] Characters)[] _emojis =
    [
        (E_Emoji.glasses, ["8)", "8-)", "B)", "B-)", "8|", "8-|", "B|", "B-|"], ["😎", "🕶"]),
        (E_Emoji.sleepy, ["I-|", "zzz"], ["😴", "💤", "🥱", "😪"]),
        (E_Emoji.wink, [";)", ";-)"], ["😉", "😜"]),
        (E_Emoji.smile, [":)", ":-)", ":D", ":-D"], ["😀", "😁", "😃", "😄", "😊", "\u263A", "🙂", "😆"]),
        (E_Emoji.tongue, [":P", ":p", ":-P", ":-p"], ["😋", "😛", "😝", "🤪"]),
        (E_Emoji.sweating, ["'^^"], ["😅"]),
        (E_Emoji.crying, [":'(", ":((", ":(", ":-("], ["😭", "😢", "😖", "🙁", "\u2639\uFE0F", "😩", "😞", "😔", "😥", "😿"]),
        (E_Emoji.surprised, [":o", ":O", ":0", ":-o", ":-O"], ["😮", "😯", "😲", "😦", "🙀", "😧", "😳", "😱", "🤯", "😨"]),
        (E_Emoji.whisper, [":#"], ["🤭"]),
        (E_Emoji.angry, [":@", ":-@", ">:(", ">:-("], ["😡", "😤", "💢", "🤬"]),
    ];

    /// <summary>Returns the emoticon that represents an emoji in messages.</summary>
    public static string GetEmoticon(E_Emoji kind) => Array.Find(_emojis, entry => entry.Kind == kind).Emoticons?[0] ?? "";

    /// <summary>Returns the emoji if the text consists of exactly one emoticon, otherwise <c>none</c>.</summary>
    public static E_Emoji GetEmoji(string text) => Array.Find(_emojis, entry => entry.Emoticons.Contains(text)).Kind;

    /// <summary>Converts a message to markup for a label: emoticons become pictures, everything else is escaped.</summary>
    public static string ReplaceEmoticonsBySprites(string message)
    {
        var text = Markup.Escape(message);
        foreach (var (kind, emoticons, _) in _emojis)
            foreach (var emoticon in emoticons)
                text = text.Replace(Markup.Escape(emoticon), $"<sprite name=\"{kind}\">", StringComparison.Ordinal);
        return text;
    }

    /// <summary>Replaces Unicode emoji in a typed text with the emoticons to send, although the name says the opposite.</summary>
    public static string ReplaceAsciiByPermitedEmojis(string text)
    {
        foreach (var (_, emoticons, characters) in _emojis)
            foreach (var character in characters)
                text = text.Replace(character, emoticons[0], StringComparison.Ordinal);
        return text;
    }
}
