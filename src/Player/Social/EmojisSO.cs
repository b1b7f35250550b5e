using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The faces that can be sent in a chat. The names are those of their pictures.</summary>
public enum E_Emoji { none, glasses, sleepy, wink, smile, tongue, sweating, crying, surprised, whisper, angry }

/// <summary>Players write ":)", and see a face that was drawn for this game.</summary>
public static class EmojisSO
{
    /// <summary>The first of each kind is the one that is sent. They are replaced in this order.</summary>
    private static readonly (E_Emoji Kind, string[] Emoticons, string[] Characters)[] Kinds =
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

    /// <summary>What a face is sent as.</summary>
    public static string GetEmoticon(E_Emoji kind) => Array.Find(Kinds, entry => entry.Kind == kind).Emoticons?[0] ?? "";

    /// <summary>The face that a text is, if it is nothing else.</summary>
    public static E_Emoji GetEmoji(string text) => Array.Find(Kinds, entry => entry.Emoticons.Contains(text)).Kind;

    /// <summary>A message as a label shows it: with faces, and all else as it was written.</summary>
    public static string ReplaceEmoticonsBySprites(string message)
    {
        var text = Markup.Escape(message);
        foreach (var (kind, emoticons, _) in Kinds)
            foreach (var emoticon in emoticons)
                text = text.Replace(Markup.Escape(emoticon), $"<sprite name=\"{kind}\">", StringComparison.Ordinal);
        return text;
    }

    /// <summary>Turns the emoji of a keyboard into what is sent for them.</summary>
    public static string ReplaceAsciiByPermitedEmojis(string text)
    {
        foreach (var (_, emoticons, characters) in Kinds)
            foreach (var character in characters)
                text = text.Replace(character, emoticons[0], StringComparison.Ordinal);
        return text;
    }
}
